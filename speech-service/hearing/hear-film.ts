import { cutSpeech } from './cut-speech.ts';
import { type Stretch, TURN_PAUSE_S } from './detector.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { describeSpeaker } from '../speech/speaker.ts';
import { tellSpeakersApart } from './speakers.ts';
import type { SpokenLine } from './spread-text.ts';
import { clonedVoice, writeVoice } from '../speech/voice.ts';
import { cutAtTurns, numberInOrder, speakerIn, type Turn } from './who-speaks.ts';

/** With the times of its words, where they are known. */
export interface TimedLine extends SpokenLine {
  words?: readonly SpokenLine[] | undefined;
}

export interface FilmQuestion {
  path: string;
  /** What is said, with empty lines where that is unknown. */
  words: readonly TimedLine[];
  /** So many people speak. */
  speakers?: number | undefined;
  /** Who speaks when, where an engine has told them apart. */
  toldApart?: readonly Turn[] | undefined;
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

/** Who says what in a film or conversation, line by line, and in which voices. */
export const hearFilm = ({ path, words, speakers, toldApart = [] }: FilmQuestion) =>
  SoundFile.open(path, (sound) => {
    const turns = words.flatMap((line, of) => turnsIn(sound, line, toldApart).map((turn) => ({ ...turn, of })));
    const numbers =
      toldApart.length > 0
        ? numberInOrder(turns.map((turn) => speakerIn(toldApart, turn)))
        : tellSpeakersApart(sound, turns, speakers);
    const lines = joinTurns(turns.map((turn, i) => ({ ...turn, speaker: numbers[i]! })));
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

/** What one person says at most. */
function turnsIn(
  sound: SoundFile,
  { start, end, text, words = [] }: TimedLine,
  toldApart: readonly Turn[],
): SpokenLine[] {
  if (!text)
    return cutAtTurns(toldApart, { start, end })
      .flatMap((turn) => cutSpeech(sound, turn, LONGEST_S))
      .map((part) => ({ ...part, text }));
  const turns: (SpokenLine & { speaker: number })[] = [];
  for (const word of words) {
    const last = turns.at(-1);
    const speaker = speakerIn(toldApart, word);
    if (last?.speaker === speaker && word.start - last.end < TURN_PAUSE_S)
      Object.assign(last, { end: word.end, text: `${last.text} ${word.text}` });
    else turns.push({ start: word.start, end: word.end, text: word.text, speaker });
  }
  return turns.length > 1
    ? turns.map((turn) => ({ start: turn.start, end: turn.end, text: turn.text }))
    : [{ start, end, text }];
}

/** Of one line all is joined again that one person has said. */
function joinTurns(turns: readonly (HeardLine & { of: number })[]): HeardLine[] {
  const joined: (HeardLine & { of: number })[] = [];
  for (const turn of turns) {
    const last = joined.at(-1);
    if (last?.text && last.of === turn.of && last.speaker === turn.speaker)
      Object.assign(last, { end: turn.end, text: `${last.text} ${turn.text}` });
    else joined.push({ ...turn });
  }
  return joined.map(({ start, end, text, speaker }) => ({ start, end, text, speaker }));
}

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
