import { findSpeech, isSpoken, type Stretch } from './detector.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { describeSpeaker, type Speaker } from '../speech/speaker.ts';
import { isWhole, TEXT_NOTE, VOICE_NOTE } from '../sound/take-notes.ts';
import { readVoice, type Voice } from '../speech/voice.ts';

/** What a recording says about itself and its speaker. */
export interface Recording {
  seconds: number;
  speaker: Speaker | undefined;
  /** The voice of a take of this service. */
  voice: Voice | undefined;
  stretches: Stretch[];
  /** What a take of this service says, as it tells itself. */
  text: string | undefined;
}

/** So much of a recording tells who speaks. */
const SAMPLE_S = 20;
const MOST_SAMPLES = 5;
/** Too little to tell speech from noise by. */
const FEW_WORDS_S = 1.5;

export const listen = (path: string): Promise<Recording | undefined> =>
  SoundFile.open(path, async (sound) => {
    const { seconds, notes, sampleRate } = sound;
    const stretches = await findSpeech(sound);
    const voice = readVoice(notes[VOICE_NOTE] ?? '');
    const sample = sampleOf(sound, stretches);
    return {
      seconds,
      stretches,
      voice,
      speaker: sample && describeSpeaker(sample, sampleRate),
      // Other programs write their remarks into the same note.
      text: (voice && isWhole(notes, seconds) && notes[TEXT_NOTE]) || undefined,
    };
  });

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
