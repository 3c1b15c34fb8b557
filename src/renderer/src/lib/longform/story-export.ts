/*
 * Turns story lines into WAV recordings, either one for the whole or one per character. Lines are
 * first flattened into a plan of chapter marks and spans, then spans with text are fetched,
 * decoded and appended as samples, with any silence behind them. The running sample count is the
 * clock from which chapter times and the duration come. Stems take the same path with one
 * character's lines at a time.
 */
import { chapterTitle, isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import type { RenderSpan } from '#shared/utils/manuscript/spans.ts';
import { writeWav } from '../audio/write-wav.ts';
import { speakerOf } from './cast.ts';
import type { ChapterCue } from './cue-sheet.ts';
import type { StoryTrack } from './draft.ts';
import { lineSpans, type LineOptions } from './story-spans.ts';

type ResolveLine = (line: StoryTrack) => LineOptions | undefined;
/** One stretch of speech as a recording. */
type FetchChunk = (
  text: string,
  profileId: string | null,
  speed: number | null,
  ...emotion: [] | [string]
) => Promise<Blob>;
type OnProgress = (done: number, total: number) => void;

export interface StoryAudioExport {
  blob: Blob;
  chapters: ChapterCue[];
  durationSec: number;
}

export interface Stem {
  /** The id of a member of the cast, or "narrator". */
  character: string;
  blob: Blob;
}

/**
 * `length` must cover the sum of the pieces, or `set` throws a RangeError.
 */
function joined(pieces: readonly Float32Array[], length: number): Float32Array {
  const all = new Float32Array(length);
  let at = 0;
  for (const piece of pieces) {
    all.set(piece, at);
    at += piece.length;
  }
  return all;
}

/** Speaks the lines one after the other, each take once the one before is there, into one recording. */
export async function exportStoryAudio(
  lines: readonly StoryTrack[],
  resolve: ResolveLine,
  fetchChunk: FetchChunk,
  onProgress?: OnProgress,
): Promise<StoryAudioExport> {
  const plan = lines.flatMap((line): (RenderSpan | { chapter: string })[] =>
    isChapterLine(line.text) ? [{ chapter: chapterTitle(line.text) }] : lineSpans(line.text, resolve(line) ?? {}),
  );
  // Silences and chapter marks need no take, so they don't count as progress.
  const total = plan.filter((step) => 'text' in step && step.text).length;
  const context = new AudioContext();
  const { sampleRate } = context;
  const pieces: Float32Array[] = [];
  const chapters: ChapterCue[] = [];
  let length = 0;
  let done = 0;
  const append = (samples: Float32Array) => {
    pieces.push(samples);
    length += samples.length;
  };
  try {
    for (const step of plan) {
      if ('chapter' in step) {
        // With 96000 samples so far at 48000 Hz, the chapter starts at 2 seconds.
        chapters.push({ title: step.chapter, time: length / sampleRate });
        continue;
      }
      if (step.text) {
        const emotion: [] | [string] = step.emotion ? [step.emotion] : [];
        const take = await fetchChunk(step.text, step.voice_id, step.speed, ...emotion);
        // Decoding resamples to the context's rate, so takes of different rates can be joined.
        // Only the first channel is kept.
        append((await context.decodeAudioData(await take.arrayBuffer())).getChannelData(0));
        onProgress?.(++done, total);
      }
      // 250 ms at 48000 Hz become 12000 zeros, which are silence.
      if (step.pause_ms_after) append(new Float32Array(Math.round((step.pause_ms_after / 1000) * sampleRate)));
    }
  } finally {
    // Also runs when a take fails; otherwise contexts would pile up, as stems open one per
    // character.
    await context.close();
  }
  return { blob: writeWav(joined(pieces, length), sampleRate), chapters, durationSec: length / sampleRate };
}

/** A recording for each character with all that they say, in the order in which they first speak. */
export async function exportStems(
  lines: readonly StoryTrack[],
  resolve: ResolveLine,
  fetchChunk: FetchChunk,
  onProgress?: OnProgress,
): Promise<Stem[]> {
  // Groups keep the order in which their keys first appear.
  const spoken = Map.groupBy(
    lines.filter(({ text }) => !isChapterLine(text)),
    speakerOf,
  );
  const stems: Stem[] = [];
  for (const [character, own] of spoken) {
    // Takes `onProgress` no further, as progress here counts characters, not takes.
    stems.push({ character, blob: (await exportStoryAudio(own, resolve, fetchChunk)).blob });
    onProgress?.(stems.length, spoken.size);
  }
  return stems;
}
