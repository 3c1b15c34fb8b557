/**
 * Explains why the microphone and accessibility permissions are wanted and names their states.
 * status_prompt means that nobody has been asked yet, unlike status_denied, which is a refusal;
 * status_missing says that nothing was found to give access to.
 */
export default {
  accessibility: 'Accessibility',
  accessibility_why: 'Lets dictation write into other applications.',
  desc: 'These permissions are for the features named here, and for nothing else.',
  microphone: 'Microphone',
  microphone_why:
    'For dictation and for recording voices. The sound stays on this computer unless you use an engine elsewhere.',
  open_settings: 'Open system settings',
  status_denied: 'Not allowed',
  status_granted: 'Allowed',
  status_missing: 'None found',
  status_prompt: 'Not asked yet',
  status_unknown: 'Unknown',
  title: 'Permissions',
  web_note: 'This can only be seen in Ondrelle itself. In a browser, the browser manages access to the microphone.',
} as const;
