/*
 * Turns the timed tokens of a transducer model into words, and these into lines. The recogniser is
 * opened once and shared by later calls of `listen`.
 */
import { linesOfWords } from './lines-of-words.ts';
import type { Listener, Open, Said } from './ports.ts';
import { openRecogniser } from './sherpa.ts';

export const open: Open<Listener> = async ({ encoder, decoder, joiner, tokens }, numThreads) => {
  const recognise = await openRecogniser({
    transducer: { encoder, decoder, joiner },
    modelType: 'nemo_transducer',
    tokens,
    numThreads,
  });
  return {
    async listen(sound) {
      const heard = await recognise(sound);
      const words: Said[] = [];
      // " hel" at 1.0 for 0.2 and "lo" at 1.2 for 0.3 become "hello" from 1.0 to 1.5.
      for (const [i, token] of heard.tokens.entries()) {
        const start = heard.timestamps[i] ?? 0;
        const end = start + (heard.durations[i] ?? 0);
        const last = words.at(-1);
        // A word begins with a space, and may go on in further tokens.
        if (last && !token.startsWith(' ')) Object.assign(last, { end, text: last.text + token });
        else words.push({ start, end, text: token.trim() });
      }
      return { lines: linesOfWords(words) };
    },
  };
};
