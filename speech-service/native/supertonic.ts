/*
 * Turns utterances into calls of one loaded model, and measures its voices by letting each say the
 * same sentence.
 */
import { clamp } from '#shared/utils/clamp.ts';
import { pitchOf } from '../sound/sound.ts';
import type { Open, Speaker, Utterance } from './ports.ts';
import { openSpeaker } from './sherpa.ts';

/** Fewer steps sound rough, and more change nothing. */
const STEPS = { least: 5, most: 12 };
/** Tells how high a voice speaks. */
const GREETING = 'Hello, how are you today?';

export const open: Open<Speaker> = async (files, numThreads) => {
  const { voices, speak: synthesize } = await openSpeaker({ supertonic: files, numThreads });
  // 3 steps become 5, 40 become 12, and none given means 12. The language reaches the engine only
  // as `lang`.
  const speak = ({ voice: sid, steps = STEPS.most, language: lang, ...line }: Utterance) =>
    synthesize({ ...line, language: lang }, { sid, numSteps: clamp(steps, STEPS.least, STEPS.most) }, { lang });
  return {
    speak,
    async pitches() {
      const pitches: number[] = [];
      for (let voice = 0; voice < voices; voice++) {
        // In order of their numbers, so that a pitch's index is its voice.
        const said = await speak({ text: GREETING, language: 'en', voice, speed: 1, seed: 0, steps: STEPS.least });
        pitches.push(pitchOf(said.samples, said.sampleRate));
      }
      return pitches;
    },
  };
};
