import { clamp } from '#shared/utils/clamp.ts';
import type { LanguageCode } from '../speech/languages.ts';
import { edgesOf } from './measure-speech.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { speakStretch } from '../speech/speak-stretch.ts';
import { splitScript } from '../speech/script.ts';
import type { Voice } from '../speech/voice.ts';

/** What somebody says in a recording, and how long that takes without the pauses. */
export interface Said {
  words: string;
  language: LanguageCode;
  seconds: number;
  /** One that is like the speaker's. */
  voice: Voice;
}

/** Nobody speaks so slowly or so fast: those are not the words of the recording, or not all of them. */
const POSSIBLE = { slowest: 0.5, fastest: 1.7 };
/** Beyond these a whole book in the voice would be hard to listen to. */
const PLEASANT = { slowest: 0.65, fastest: 1.4 };

/** The rate at which a voice says some words in the time that their speaker took; 1 where they don't tell it. */
export async function findPace({ words, language, seconds, voice }: Said): Promise<number> {
  const pieces = splitScript(words, []).flatMap((stretch) => stretch.words || []);
  const [first] = pieces;
  if (!first || seconds <= 0) return 1;
  const { samples } = await speakStretch({
    text: first,
    language,
    voice: { ...voice, rate: 1 },
    speed: 1,
    recorded: true,
  });
  const { start, end } = edgesOf(samples, OUTPUT_RATE);
  // The first sentences tell enough: speaking a whole chapter would take long.
  const pace = ((end - start) * (pieces.join('').length / first.length)) / seconds;
  if (pace < POSSIBLE.slowest || pace > POSSIBLE.fastest) return 1;
  return Number(clamp(pace, PLEASANT.slowest, PLEASANT.fastest).toFixed(2));
}
