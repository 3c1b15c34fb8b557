export default {
  body: 'You can share anonymous figures: which engine is used, how long generating takes, and which kinds of errors occur. Never your text, audio or files, nor anything that shows who you are. Nothing is sent unless you say yes, and you can change your mind at any time under Settings → Privacy.',
  dismiss: 'Close (nothing is shared)',
  learn_more: 'What exactly is sent?',
  no: 'No thanks',
  setup_note: 'This includes setup steps and error codes, which show why installations fail.',
  title: 'Help improve Ondrelle?',
  yes: 'Share anonymous figures',
} as const;
