export default {
  calls: {
    remote_control: 'Remote control',
    remote_control_hint: 'Remote control hint',
  },
  errors: {
    file: 'File',
    invalid_response: 'Invalid response',
  },
  handoff: {
    export: 'Export',
    hint: 'Hint',
    import: 'Import',
    imported: 'Imported',
    inbox: 'Inbox',
    invalid: 'Invalid',
    permission: 'Permission',
    title: 'Title',
  },
} as const;
