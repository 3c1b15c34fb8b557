import { cutSpeech } from './cut-speech.ts';
import type { Stretch } from './detector.ts';
import { SoundFile } from './sound-file.ts';
import { describeSpeaker } from './speaker.ts';
import { tellSpeakersApart } from './speakers.ts';
import type { SpokenLine } from './spread-text.ts';
import { clonedVoice, writeVoice } from './voice.ts';

export interface FilmQuestion {
  path: string;
  /** What is said, with empty lines where that is unknown. */
  words: readonly SpokenLine[];
  /** So many people speak. */
  speakers?: number | undefined;
}

export interface HeardLine extends SpokenLine {
  speaker: number;
}

/** One who speaks on is cut into lines of this length at most, in seconds. */
const LONGEST_S = 8;
/** A breath within what one person says. */
const BREATH_S = 0.6;
/** So much of somebody's speech tells how the voice sounds. */
const SAMPLE_S = 12;

/** Who says what in a film, line by line, and in which voices. */
export const hearFilm = ({ path, words, speakers }: FilmQuestion) =>
  SoundFile.open(path, (sound) => {
    const heard = words.flatMap((line) =>
      line.text ? [line] : cutSpeech(sound, line, LONGEST_S).map((part) => ({ ...part, text: '' })),
    );
    const numbers = tellSpeakersApart(sound, heard, speakers);
    const lines = heard.map(({ start, end, text }, i): HeardLine => ({ start, end, text, speaker: numbers[i]! }));
    const voices = [...new Set(numbers)]
      .toSorted((one, other) => one - other)
      .map((number) =>
        voiceOf(
          sound,
          lines.filter(({ speaker }) => speaker === number),
        ),
      );
    return { lines: joinBreaths(lines), voices };
  });

function voiceOf(sound: SoundFile, lines: readonly Stretch[]) {
  const longest = lines.toSorted((a, b) => b.end - b.start - (a.end - a.start))[0]!;
  const sample = sound.read(longest.start, Math.min(longest.end, longest.start + SAMPLE_S));
  return writeVoice(clonedVoice(describeSpeaker(sample, sound.sampleRate)));
}

/** What one person says in a breath is one line; lines with words are as long as they should be already. */
function joinBreaths(lines: readonly HeardLine[]): HeardLine[] {
  const joined: HeardLine[] = [];
  for (const line of lines) {
    const last = joined.at(-1);
    const goesOn =
      last &&
      !last.text &&
      !line.text &&
      last.speaker === line.speaker &&
      line.start - last.end < BREATH_S &&
      line.end - last.start <= LONGEST_S;
    if (goesOn) last.end = line.end;
    else joined.push({ ...line });
  }
  return joined;
}
