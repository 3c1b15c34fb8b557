export default {
  body: 'You can share anonymous figures: which engine is used, how long takes need, and which kinds of errors happen. Never your text, audio or files, nor anything that tells who you are. Nothing is sent unless you say yes, and you can change your mind at any time under Settings → Privacy.',
  dismiss: 'Close (nothing is shared)',
  learn_more: 'What exactly is sent?',
  no: 'No thanks',
  setup_note: 'This includes setup steps and error codes, which show why installations fail.',
  title: 'Help improve Ondrelle?',
  yes: 'Share anonymous figures',
} as const;
