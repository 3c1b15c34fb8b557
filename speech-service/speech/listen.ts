import { findSpeech, isSpoken, type Stretch } from './detector.ts';
import { type Known, SAME } from './find-takes.ts';
import { courseOf, likeness, STEPS_PER_SECOND } from './likeness.ts';
import { SoundFile } from './sound-file.ts';
import { describeSpeaker, type Speaker } from './speaker.ts';
import { readVoice, TEXT_NOTE, type Voice, VOICE_NOTE } from './voice.ts';

/** What a recording says about itself and its speaker. */
export interface Recording {
  seconds: number;
  speaker: Speaker | undefined;
  /** The voice of a take of this service. */
  voice: Voice | undefined;
  stretches: Stretch[];
  /** What is said, when the service knows the sound. */
  text: string | undefined;
}

/** So much of a recording tells who speaks. */
const SAMPLE_S = 20;
const MOST_SAMPLES = 5;
/** Too little to tell speech from noise by. */
const FEW_WORDS_S = 1.5;
/** Longer recordings are not compared with takes. */
const COMPARED_S = 600;

export function listen({
  path,
  known = [],
}: {
  path: string;
  known?: readonly Known[];
}): Promise<Recording | undefined> {
  return SoundFile.open(path, async (sound) => {
    const { seconds, notes, sampleRate } = sound;
    const stretches = await findSpeech(sound);
    const voice = readVoice(notes[VOICE_NOTE] ?? '');
    const sample = sampleOf(sound, stretches);
    // Other programs write their remarks into the same note.
    const noted = voice && notes[TEXT_NOTE];
    return {
      seconds,
      stretches,
      voice,
      speaker: sample && describeSpeaker(sample, sampleRate),
      text: noted || (stretches.length > 0 && seconds <= COMPARED_S ? await recognise(sound, known) : undefined),
    };
  });
}

/** The longest stretch tells most, unless it is noise that is as loud as speech. */
function sampleOf(sound: SoundFile, stretches: readonly Stretch[]) {
  const longest = stretches.toSorted((a, b) => b.end - b.start - (a.end - a.start)).slice(0, MOST_SAMPLES);
  const isShort = longest.every(({ start, end }) => end - start < FEW_WORDS_S);
  for (const { start } of longest) {
    const sample = sound.read(Math.max(0, start - 0.3), start + SAMPLE_S);
    if (isShort ? sample.every(Number.isFinite) : isSpoken(sample, sound.sampleRate)) return sample;
  }
  return undefined;
}

/** A take played through a loudspeaker, cut or saved again has lost its notes, but not its course. */
async function recognise(sound: SoundFile, known: readonly Known[]) {
  const heard = courseOf(sound.read(), sound.sampleRate);
  const seconds = heard.loud.length / STEPS_PER_SECOND;
  let best: { text: string | undefined; score: number } = { text: undefined, score: SAME };
  for (const { path, text, seconds: length } of known) {
    if (length < seconds * 0.9 || length > seconds * 1.3 + 1) continue;
    const score = await SoundFile.open(path, (take) => likeness(heard, courseOf(take.read(), take.sampleRate))).catch(
      () => 0,
    );
    if (score && score > best.score) best = { text, score };
  }
  return best.text;
}
