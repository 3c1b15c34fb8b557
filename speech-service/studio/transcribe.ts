import { joinDictationText } from '#shared/utils/capture-protocol.ts';
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import { listening, type Listening } from '../engines/availability.ts';
import type { HeardPiece } from '../native/hear-recording.ts';
import type { Said } from '../native/ports.ts';
import type { Service } from '../service.ts';
import { commonCode } from '../speech/languages.ts';
import { readableSound, unreadable } from '../sound/readable-sound.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { hearWords, type Notes } from './hear-words.ts';

/** A recording that lies on disk, and who waits for what is heard in it. */
export interface Recording {
  path: string;
  signal: AbortSignal;
  notes?: Notes | undefined;
}

/** What a recording tells without its words being understood. */
export async function examine(service: Service, { path, signal }: Recording) {
  const readable = await readableSound(path, signal);
  const heard = await service.workshop.run('listen', readable, signal);
  if (!heard) throw unreadable();
  return heard;
}

type Line = Said & { words?: Said[] };

type HeardWords = Required<Pick<TranscriptionResult, 'text' | 'duration_s'>> &
  Pick<TranscriptionResult, 'language' | 'rough'> & { lines: Line[] };

/** As others get it. */
export const plain = ({ lines, ...heard }: HeardWords) => ({
  ...heard,
  segments: lines.map(({ start, end, text }) => ({ start, end, text })),
});

/** Where somebody speaks is known also where the words are not. */
export function linesOf(pieces: readonly Pick<HeardPiece, 'lines' | 'missed'>[], { rough }: Listening): Line[] {
  const lines = pieces
    .flatMap((piece) => [...piece.lines, ...piece.missed.map((stretch) => ({ ...stretch, text: '' }))])
    .sort((one, other) => one.start - other.start);
  return rough && isByChance(lines) ? lines.map(({ start, end }) => ({ start, end, text: '' })) : lines;
}

/** Of another language, of verses and of noise some pieces sound like English words, but never most. */
function isByChance(lines: readonly Line[]) {
  const seconds = (some: readonly Line[]) => some.reduce((sum, { start, end }) => sum + end - start, 0);
  return seconds(lines.filter(({ text }) => text)) < seconds(lines) / 2;
}

/** What is said in a recording of any length. `spoken`: the language, where somebody has told it. */
export async function transcribe(
  service: Service,
  { path, signal, notes }: Recording,
  spoken?: string,
  ears = listening(service, spoken && commonCode(spoken)),
): Promise<HeardWords> {
  const readable = await readableSound(path, signal);
  const language = spoken && commonCode(spoken);
  if (ears.engine === OUTSIDE_ASR_ENGINE) {
    const { segments, ...heard } = await service.transcriptionServer.transcribe(readable, signal, { language });
    return { ...heard, lines: segments };
  }
  const speech = (await service.workshop.run('findPauses', { path: readable }, signal)) ?? [];
  const pieces = await hearWords(service, ears, { path: readable, speech, language, signal }, notes);
  const lines = linesOf(pieces, ears);
  const text = joinDictationText(lines.map((line) => line.text));
  return {
    text,
    language: text && (commonCode(languageIn(pieces), text) ?? ''),
    duration_s: (await SoundFile.open(readable, ({ seconds }) => seconds)) ?? 0,
    lines,
    ...(lines.length > 0 && ears.rough && { rough: true }),
  };
}

/** What most of the pieces are in: a short one is easily taken for another language. */
export function languageIn(pieces: readonly Pick<HeardPiece, 'language' | 'lines'>[]): string | undefined {
  const letters = new Map<string, number>();
  for (const { language, lines } of pieces)
    if (language)
      letters.set(language, (letters.get(language) ?? 0) + lines.reduce((sum, { text }) => sum + text.length, 0));
  return [...letters].toSorted(([, one], [, other]) => other - one)[0]?.[0];
}
