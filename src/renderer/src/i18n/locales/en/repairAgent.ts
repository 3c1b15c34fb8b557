export default {
  chooseFailed: 'Choose failed',
  complete: 'Complete',
  contextNotice: 'Context notice',
  fix: 'Fix',
  noSource: 'No source',
  notInstalled: 'Not installed',
  ready: 'Ready',
  sourceRejected: {
    installed_app: 'Installed app',
    not_git: 'Not git',
    not_ondrelle: 'Not ondrelle',
    read_only: 'Read only',
  },
  title: 'Title',
} as const;
