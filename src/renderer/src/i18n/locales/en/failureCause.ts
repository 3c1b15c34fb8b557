/**
 * Explains common failures in plain words, with a title and two fixes for each cause. The fixes
 * are ordered: under model_missing the second begins with "Then" and makes sense only after the
 * first. details and fixes are headings on the same level as the causes, so not every top-level
 * key is a cause.
 */
export default {
  bad_response: {
    fix1: 'Check the backend under Settings → Logs',
    fix2: 'Restart Ondrelle and try again',
    title: 'Ondrelle did not understand the backend’s answer.',
  },
  busy: {
    fix1: 'Wait for the current job to finish',
    fix2: 'Try again in a moment',
    title: 'The engine is busy.',
  },
  details: 'Original message',
  fixes: 'What you can do',
  model_missing: {
    fix1: 'Download it under Settings → Models',
    fix2: 'Then try again',
    title: 'The model is not downloaded.',
  },
  timeout: {
    fix1: 'Try a shorter text',
    fix2: 'Raise the time-out of your proxy',
    title: 'This took too long and was stopped.',
  },
  vram: {
    fix1: 'Close other programs that use the graphics card',
    fix2: 'Choose the processor or a smaller engine',
    title: 'The graphics card ran out of memory.',
  },
} as const;
