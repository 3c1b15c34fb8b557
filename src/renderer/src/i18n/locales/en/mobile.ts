/**
 * Covers use from other devices: remote calls, file errors and moving a project as a bundle.
 * remote_control_hint spells out what others may then do, because the switch affects real phone
 * calls. left_voices lists voices that were not imported and says that another one speaks until
 * they are chosen.
 */
export default {
  calls: {
    remote_control: 'Allow calls from other devices',
    remote_control_hint: 'Whoever you share the studio with can then phone people, speak on your calls and hang up.',
  },
  errors: {
    file: 'This file cannot be used: it is too large, or the project no longer exists.',
    invalid_response: 'Ondrelle did not understand the backend’s answer. Try again.',
  },
  handoff: {
    choose: 'To save a project as a bundle, press “Save bundle” in its row.',
    export: 'Save bundle',
    hint: 'Pack a project into one file, or open one that comes from another device.',
    import: 'Import bundle',
    imported: 'Imported',
    inbox: 'Received',
    invalid: 'This bundle contains no valid project. Save it again on the other device.',
    left_voices: 'Not imported: {{names}}. Until you choose voices for them, another one speaks.',
    permission: 'Import the voices too: I have permission to use them',
    title: 'Continue on another device',
  },
} as const;
