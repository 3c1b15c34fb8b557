import * as v from 'valibot';
import { anyRecord, ifSound, readSound, soundEntries, soundValues, usually } from '#shared/utils/stored.ts';
import type { SpokenDub } from '#shared/wire/dub-events.ts';
import * as taskRoutes from '#shared/wire/routes/tasks.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { consumeTaskStream, type TaskEvent } from '#page/lib/tasks/event-stream.ts';
import { dubSession, patch } from '../dub-session.ts';
import type { DubSession } from '../session-fields.ts';
import { NO_SPEECH } from '../findings.ts';
import { type DubLine, withWords, wordsIn } from '../line.ts';
import { taskEvent } from './run.ts';

/** In the order of the lines: whatever is odd keeps its place. */
const inOrder = <const One extends v.GenericSchema>(one: One) => usually(v.array(ifSound(one)), []);

const spoken = v.object({
  language_code: usually(v.string(), ''),
  tracks: soundEntries(v.string()),
  sync_scores: inOrder(v.number()),
  fit_status: inOrder(
    v.object({
      status: ifSound(v.string()),
      overflow_s: ifSound(v.number()),
      natural_s: ifSound(v.number()),
      spoken_s: ifSound(v.number()),
    }),
  ),
  seg_hashes: ifSound(v.pipe(anyRecord, soundValues(v.string()))),
} satisfies { [Name in keyof SpokenDub]?: v.GenericSchema });

/** What a render was asked for. One that was taken up again doesn't know. */
interface Asked {
  code: string;
  /** Lines that were to sound otherwise than before, whether or not anything about them had changed. */
  anew: readonly string[];
}

/** The session with what a finished render tells of its lines, in their order. */
function rendered(
  event: v.InferOutput<typeof spoken>,
  taskId: string,
  asked: Asked | undefined,
  session: DubSession,
): Partial<DubSession> {
  const { language_code: language, seg_hashes: fingerprints } = event;
  const code = asked?.code ?? (language || translationTargetCode(session.target));
  const timing = session.pendingTiming ?? 'strict_slot';
  const before = session.fingerprintsByLang[code ?? ''];
  /** What a check has found in a line still holds where it sounds as it did. */
  const isSame = ({ id }: DubLine) =>
    before?.[id] !== undefined && before[id] === fingerprints?.[id] && asked?.anew.includes(id) === false;
  return {
    tracks: event.tracks,
    generatedTiming: timing,
    ...(code && { timingByLang: { ...session.timingByLang, [code]: timing } }),
    segments: session.segments.map((line, position) =>
      withWords(line, code, {
        ...wordsIn(line, code),
        ...(!isSame(line) && NO_SPEECH),
        sync_ratio: event.sync_scores[position],
        fit_status: event.fit_status[position],
      }),
    ),
    ...(language && {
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

/**
 * Follows a render to its end. One that was taken up again tells its language itself. The scores tell how long each
 * line came out, as a share of its time.
 */
export async function watchGeneration(
  taskId: string,
  signal: AbortSignal,
  asked?: Asked,
  segmentIds: readonly string[] = dubSession.getState().segments.map(({ id }) => id),
): Promise<{ syncScores: number[] }> {
  let scores: (number | undefined)[] = [];
  await consumeTaskStream(taskRoutes.follow, { path: { id: taskId }, signal }, (event) => {
    if (event.type === 'done') {
      const told = readSound(spoken, event);
      scores = told.sync_scores;
      patch(rendered(told, taskId, asked, dubSession.getState()));
    }
    return taskEvent(withLine(event, segmentIds), 'done');
  });
  patch({ taskId: null });
  return {
    syncScores: segmentIds.map((_, position) => scores[position] ?? 1),
  };
}
