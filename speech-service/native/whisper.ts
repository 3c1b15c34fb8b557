import { phrase } from '../texts.ts';
import type { Listener, Open } from './ports.ts';
import { openRecogniser } from './sherpa.ts';

/** Usually 6, of which fast speech needs more in some languages: the rest of its words would be missing. */
const TOKENS_PER_SECOND = '16';

export const open: Open<Listener> = async ({ encoder, decoder, tokens }, numThreads) => {
  const recognise = await openRecogniser({
    whisper: { encoder, decoder, task: 'transcribe', enableSegmentTimestamps: 1 },
    tokens,
    numThreads,
  });
  return {
    async listen(sound, { language = '' }) {
      const heard = await recognise(sound, { language, max_tokens_per_second: TOKENS_PER_SECOND });
      // What breaks the model is only told on standard error, and looks like silence.
      if (!heard.lang) throw new Error(phrase('The model could not be run'));
      const { segment_texts = [], segment_timestamps = [], segment_durations = [] } = heard;
      const lines = segment_texts.map((text, i) => {
        const start = segment_timestamps[i] ?? 0;
        return { start, end: start + (segment_durations[i] ?? 0), text: text.trim() };
      });
      return { language: heard.lang, lines: lines.filter(({ text }) => text) };
    },
  };
};
