/**
 * Words the hand-over of a problem to an agent that can change the source code. sourceRejected
 * holds a text for each reason to refuse a folder, reached by a dotted key such as
 * sourceRejected.not_git. contextNotice lists what the agent receives, so it has to grow when more
 * is sent.
 */
export default {
  chooseFailed: 'This folder could not be used. Try again, or choose another one.',
  complete: 'Done',
  contextNotice:
    'The agent that you choose gets this report, the current screen, the latest logs of Ondrelle and of the backend, and facts about your system.',
  fix: 'Fix with agent',
  noSource:
    'To change the code, choose a copy of Ondrelle that was made with git clone. The installed application cannot be changed.',
  notInstalled: 'Not installed',
  ready: 'Ready',
  sourceRejected: {
    installed_app: 'This is the installed application. Choose a copy that was made with git clone.',
    not_git: 'This folder was not made with git clone. A downloaded ZIP does not work.',
    not_ondrelle: 'There is no copy of Ondrelle in this folder. Choose another one.',
    read_only: 'Ondrelle cannot write to this folder. Choose one of your own.',
  },
  title: 'Ondrelle Agent',
} as const;
