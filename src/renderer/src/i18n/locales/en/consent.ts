/**
 * Asks for consent to share anonymous usage figures. The body is a promise about what is sent, so
 * it has to change whenever the collected data does; closing the question is worded as sharing
 * nothing.
 */
export default {
  body: 'You can share anonymous figures about how you use Ondrelle, such as the pages you open, the engine, the language, the length of texts and the kinds of errors. Never your text, audio or files, nor anything that shows who you are. Nothing is sent unless you say yes, and you can change your mind at any time under Settings → Privacy.',
  dismiss: 'Close (nothing is shared)',
  learn_more: 'What exactly is sent?',
  no: 'No thanks',
  setup_note: 'This includes setup steps and error codes, which show why installations fail.',
  title: 'Help improve Ondrelle?',
  yes: 'Share anonymous figures',
} as const;
