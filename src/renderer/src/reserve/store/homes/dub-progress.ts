/*
 * Translates between the last event of a dub session and the separate progress fields of this
 * store, in both directions.
 */
import * as v from 'valibot';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { readSound, usually } from '#shared/utils/stored.ts';

const amount = usually(v.nullable(v.number()), null);

/** What the last event of a step may tell of how far it is. */
const lastEvent = v.object({
  type: usually(v.string(), 'progress'),
  segment_id: usually(v.nullable(v.string()), null),
  current: usually(v.number(), 0),
  total: usually(v.number(), 0),
  text: usually(v.string(), ''),
  percent: amount,
  speedBps: amount,
  etaS: amount,
  stageStartedAt: amount,
});

export function progressOf({ phase, event }: Pick<DubSession, 'phase' | 'event'>) {
  // What remains in `preparation` is percent, speedBps, etaS and stageStartedAt.
  const { type, segment_id: line, current, total, text, ...preparation } = readSound(lastEvent, event);
  return {
    dubPrepStage: phase === 'preparing' && type !== 'progress' ? type : null,
    dubPrepProgress: preparation,
    dubProgress: { current, total, text },
    dubCurrentSegId: line,
  };
}
type Progress = ReturnType<typeof progressOf>;

/**
 * A field left out keeps what the event says, while null clears the stage or the line: a stage of
 * null becomes type 'progress', which progressOf reads as no stage again. The patch is spread
 * after the event, so it wins.
 */
export const withProgress = (
  event: DubSession['event'],
  { dubPrepStage: stage, dubPrepProgress, dubProgress, dubCurrentSegId: line }: Partial<Progress>,
): DubSession['event'] => ({
  type: 'progress',
  ...event,
  ...dubPrepProgress,
  ...dubProgress,
  ...(stage !== undefined && { type: stage ?? 'progress' }),
  ...(line !== undefined && { segment_id: line }),
});
