import { cutSpeech } from './cut-speech.ts';
import type { Stretch } from './detector.ts';
import { findTakes, type Known } from './find-takes.ts';
import { SoundFile } from './sound-file.ts';
import { describeSpeaker } from './speaker.ts';
import { tellSpeakersApart } from './speakers.ts';
import { type SpokenLine, spreadText } from './spread-text.ts';
import { clonedVoice, codeAtAnyPace, writeVoice } from './voice.ts';

export interface KnownVoice extends Known {
  /** Its code. */
  voice: string;
  /** By its name. */
  language: string;
}

export interface FilmQuestion {
  path: string;
  /** Where somebody speaks. */
  speech: readonly Stretch[];
  known: readonly KnownVoice[];
  /** The words, if somebody else has written them down. */
  words?: readonly SpokenLine[] | undefined;
  /** So many people speak. */
  speakers?: number | undefined;
}

export interface HeardLine extends SpokenLine {
  speaker: number;
}

interface Heard extends SpokenLine {
  voice?: string;
}

/** One who speaks on is cut into lines of this length at most, in seconds. */
const LONGEST_S = 8;
/** A breath within what one person says. */
const BREATH_S = 0.6;
/** The last sound of a take fades for longer than it is compared. */
const FADING_S = 0.6;
/** So much of somebody's speech tells how the voice sounds. */
const SAMPLE_S = 12;

/** Who says what in a film, line by line, and in which voices. Words that nobody knows stay open. */
export const hearFilm = ({ path, speech, known, words, speakers }: FilmQuestion) =>
  SoundFile.open(path, async (sound) => {
    const heard: Heard[] = words ? [...words] : await recognise(sound, speech, known);
    const numbers = tellSpeakersApart(sound, heard, speakers);
    const names = nameSpeakers(heard, numbers);
    const lines = heard.map(({ start, end, text }, i): HeardLine => ({ start, end, text, speaker: names[i]! }));
    const voices: string[] = [];
    for (const [i, { speaker }] of lines.entries())
      voices[speaker] ??=
        heard[i]?.voice ??
        voiceOf(
          sound,
          lines.filter((line) => line.speaker === speaker),
        );
    return { lines: joinBreaths(lines), voices };
  });

async function recognise(sound: SoundFile, speech: readonly Stretch[], known: readonly KnownVoice[]): Promise<Heard[]> {
  const takes = await findTakes(sound, speech, known);
  const spoken = takes.flatMap(({ take, ...span }): Heard[] => {
    const { text, voice } = known[take]!;
    return spreadText(text, span, speech).map((line) => ({ ...line, voice }));
  });
  const rest = speech
    .flatMap((stretch) => without(stretch, takes))
    .flatMap((stretch) => cutSpeech(sound, stretch, LONGEST_S));
  return [...spoken, ...rest.map((stretch) => ({ ...stretch, text: '' }))].sort((a, b) => a.start - b.start);
}

/** What of a stretch lies outside of others. */
function without(stretch: Stretch, others: readonly Stretch[]): Stretch[] {
  let left = [stretch];
  for (const { start, end } of others)
    left = left.flatMap((part) =>
      part.end <= start || part.start >= end
        ? [part]
        : [
            { start: part.start, end: start },
            { start: end, end: part.end },
          ].filter((one) => one.end - one.start >= FADING_S),
    );
  return left;
}

/** A known voice is one person, however alike another one sounds. */
function nameSpeakers(heard: readonly Heard[], numbers: readonly number[]): number[] {
  const speakers = new Map<string | number, number>();
  return heard.map(({ voice }, i) => {
    const number = numbers[i]!;
    const alike = heard.findIndex((other, j) => other.voice !== undefined && numbers[j] === number);
    const known = voice ?? heard[alike]?.voice;
    const key = known === undefined ? number : codeAtAnyPace(known);
    if (!speakers.has(key)) speakers.set(key, speakers.size);
    return speakers.get(key)!;
  });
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
