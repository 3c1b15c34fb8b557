import { atPace } from '../sound/slow-down.ts';
import type { Open, Speaker } from './ports.ts';
import { openSpeaker } from './sherpa.ts';

/** So many voices are known again without listening to their recordings. */
const KNOWN_VOICES = 50;
/** More of a recording takes longer, and makes the voice no more alike. */
const LONGEST_S = 12;

export const open: Open<Speaker> = async (files, numThreads) => {
  const model = { pocket: { ...files, voiceEmbeddingCacheCapacity: KNOWN_VOICES }, numThreads };
  const { speak } = await openSpeaker(model);
  return {
    async speak({ voice, speed, ...line }) {
      if (typeof voice === 'number') throw new Error('This engine has no voices of its own');
      const said = await speak(
        { ...line, speed: 1 },
        { numSteps: 5, referenceAudio: voice.samples, referenceSampleRate: voice.sampleRate },
        { max_reference_audio_len: LONGEST_S },
      );
      // It knows but one pace, that of the recording.
      return { ...said, samples: atPace(said, speed) };
    },
  };
};
