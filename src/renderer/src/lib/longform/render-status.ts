/*
 * Reads progress events into checked numbers, and works out percent, time left and silence from
 * the session's state. The backend's own figures come first; without them the estimates rest on
 * how many chapters are finished. Nothing is stored here: the caller hands in the current time, so
 * the figures move on with each call.
 */
import type { BookProgress } from '#shared/wire/narration.ts';
import type { Unchecked } from '#shared/wire/unchecked.ts';
import type { LongformSessionState, RenderProgress } from './longform-session.ts';

const DEFAULT_STALL_S = 600;
const SHORTEST_STALL_S = 120;

/**
 * Number() would make 0 of null and of an empty string, so both are turned away first. Numbers
 * written as text are taken.
 */
const numberIn = (value: unknown): number | null =>
  value === null || value === undefined || value === '' || !Number.isFinite(Number(value)) ? null : Number(value);

/** What an event tells of a render's progress, if it tells any. */
export function parseProgressEvent(event: Unchecked<BookProgress>, now: number): RenderProgress | null {
  const fraction = numberIn(event.fraction);
  if (fraction === null) return null;
  // A figure out of its range becomes null by itself and leaves the rest of the event in use.
  const above = (field: keyof BookProgress, least: (value: number) => boolean) => {
    const value = numberIn(event[field]);
    return value !== null && least(value) ? value : null;
  };
  return {
    fraction: Math.min(1, Math.max(0, fraction)),
    etaS: above('eta_s', (value) => value >= 0),
    rtf: above('rtf', (value) => value > 0),
    chunkS: above('chunk_s', (value) => value > 0),
    receivedAt: now,
  };
}

interface RenderStatus {
  percent: number;
  elapsedS: number;
  /** null while nobody knows. */
  etaS: number | null;
  rtf: number | null;
  /** How long the backend has been silent, once that is odd. */
  stalledForS: number | null;
}

/** The figures of a render at this moment. */
export function renderStatus({
  stage,
  chapters,
  progress,
  startedAt,
  lastActivityAt,
  now,
}: Pick<LongformSessionState, 'stage' | 'chapters' | 'progress' | 'startedAt' | 'lastActivityAt'> & {
  now: number;
}): RenderStatus {
  // Never below 0, even if the clock has been set back.
  const since = (time: number | null) => (time === null ? 0 : Math.max(0, (now - time) / 1000));
  const elapsedS = since(startedAt);
  const count = (...among: string[]) => chapters.filter(({ status }) => among.includes(status)).length;
  const finished = count('done', 'cached', 'failed');

  const percent = progress ? progress.fraction * 100 : chapters.length ? (finished / chapters.length) * 100 : 0;
  let etaS: number | null = null;
  if (progress) {
    // Counts down between events: 90 s told 20 s ago are 70 s now.
    if (progress.etaS !== null) etaS = Math.max(0, progress.etaS - since(progress.receivedAt));
  } else {
    // What came from an earlier render says nothing of the speed.
    const spoken = count('done');
    const left = chapters.length - finished;
    // With 10 chapters, 2 cached and 2 done after 60 s, 6 are left at 30 s each: 180 s.
    if (spoken && left) etaS = (elapsedS / spoken) * left;
  }

  const silent = since(lastActivityAt);
  // Chunks of 30 s allow 180 s of silence; chunks of 10 s would allow 60 s and are raised to 120
  // s.
  const patience = progress?.chunkS ? Math.max(SHORTEST_STALL_S, 6 * progress.chunkS) : DEFAULT_STALL_S;
  // A render that has sent no progress yet is not reported as stalled.
  const isStalled = stage === 'rendering' && progress && silent > patience;
  return {
    percent: Math.min(100, Math.max(0, percent)),
    elapsedS,
    etaS,
    rtf: progress?.rtf ?? null,
    stalledForS: isStalled ? silent : null,
  };
}
