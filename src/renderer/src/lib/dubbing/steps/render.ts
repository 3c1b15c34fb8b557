import { isRecord } from '#shared/utils/parse-record.ts';
import type { SpokenDub } from '#shared/wire/dub-events.ts';
import * as taskRoutes from '#shared/wire/routes/tasks.ts';
import { consumeTaskStream, type TaskEvent } from '#page/lib/tasks/event-stream.ts';
import { dubSession, patch } from '../dub-session.ts';
import type { DubSession } from '../session-fields.ts';
import { withFields } from '../line-fields.ts';
import { invalidateQc } from '../patch-segment.ts';
import { taskEvent } from './run.ts';

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const isText = (value: unknown): value is string => typeof value === 'string';

function textsByLine(value: unknown): Record<string, string> | null {
  if (!isRecord(value)) return null;
  return Object.fromEntries(Object.entries(value).filter((entry): entry is [string, string] => isText(entry[1])));
}

/** The session with what a finished render tells of its lines, in their order. */
function rendered(event: SpokenDub, taskId: string, session: DubSession): Partial<DubSession> {
  const scores = listOf(event.sync_scores);
  const fits = listOf(event.fit_status);
  const { language_code: language, seg_hashes: hashes } = event;
  const fingerprints = textsByLine(hashes);
  return {
    tracks: listOf(event.tracks).filter(isText),
    generatedTiming: session.pendingTiming ?? 'strict_slot',
    segments: session.segments.map((line, position) => {
      const score = scores[position];
      const fit = fits[position];
      return withFields(invalidateQc(line), {
        sync_ratio: typeof score === 'number' ? score : undefined,
        fit_status: isRecord(fit) ? fit : undefined,
      });
    }),
    ...(isText(language) &&
      language && {
        rendersByLang: { ...session.rendersByLang, [language]: taskId },
        ...(fingerprints && { fingerprintsByLang: { ...session.fingerprintsByLang, [language]: fingerprints } }),
      }),
  };
}

/** A render names a line without speech by its place: the lines may have others by the time that somebody looks. */
function withLine(event: TaskEvent, ids: readonly string[]): TaskEvent {
  const { error_code: code, segment_id: known, segment } = event;
  const id = Number.isInteger(segment) ? ids[segment as number] : undefined;
  return event.type === 'error' && code === 'dub_speech_missing' && !known && id ? { ...event, segment_id: id } : event;
}

/** Follows a render to its end. The scores tell how long each line came out, as a share of its time. */
export async function watchGeneration(
  taskId: string,
  signal: AbortSignal,
  segmentIds: readonly string[] = dubSession.getState().segments.map(({ id }) => id),
): Promise<{ syncScores: number[] }> {
  let scores: unknown[] = [];
  await consumeTaskStream(taskRoutes.follow, { path: { id: taskId }, signal }, (event) => {
    if (event.type === 'done') {
      scores = listOf(event.sync_scores);
      patch(rendered(event, taskId, dubSession.getState()));
    }
    return taskEvent(withLine(event, segmentIds), 'done');
  });
  patch({ taskId: null });
  return {
    syncScores: segmentIds.map((_, position) => (Number.isFinite(scores[position]) ? Number(scores[position]) : 1)),
  };
}
