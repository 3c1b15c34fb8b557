import * as v from 'valibot';
import { apiJson } from '#page/lib/api/client.ts';
import { tr } from '#page/i18n/index.ts';
import { readSound, soundValues } from '#shared/utils/stored.ts';
import * as lineRoutes from '#shared/wire/routes/dub/lines.ts';
import { dubLocked } from '../dub-lock.ts';
import { dubSession, patch } from '../dub-session.ts';
import type { DubPhase, DubSession } from '../session-fields.ts';
import { commitSegmentEdit, commitStep, editingAllowed, madeOfLines } from '../edit-history.ts';
import { patchLine } from '../line-changes.ts';
import { sentLines } from '../sent-lines.ts';
import { returnToPhase } from '../session-settings.ts';
import { incomingLines } from './incoming-lines.ts';
import { type FilmStepEnd, run, runOnFilm, type StepEnd } from './run.ts';

/** Steps that work on the lines that are there. */
type InPlace = Extract<DubPhase, 'cleaning' | 'mirroring'>;

const counts = soundValues(v.number());

/** Takes a subtitle file for the lines. Those that were there, with what was `made` of them, can be had back. */
export async function takeSubtitles(jobId: string, file: File, signal: AbortSignal, made = madeOfLines()) {
  patch({ phase: 'importing', taskId: null });
  const answer = await apiJson(lineRoutes.importSubtitles, { path: { id: jobId }, form: { file }, signal });
  signal.throwIfAborted();
  const segments = incomingLines(answer?.segments);
  if (segments.length === 0) throw new Error(tr('dub.import_empty', { file: file.name }));
  const stats = readSound(counts, answer?.stats);
  const taken: Partial<DubSession> = {
    segments,
    phase: 'editing',
    tracks: [],
    fingerprintsByLang: {},
    ...(answer?.source_lang && { sourceLang: answer.source_lang }),
    subtitles: undefined,
    subtitleImport: { file: file.name, stats },
  };
  if (dubSession.getState().segments.length > 0) commitStep(taken, undefined, made);
  else patch(taken);
}

export async function importDubSubtitles(subtitles: File): Promise<FilmStepEnd> {
  const { jobId } = dubSession.getState();
  if (!jobId || dubLocked()) return 'cancelled';
  const made = madeOfLines();
  patch({ subtitles });
  return runOnFilm('importing', (signal) => takeSubtitles(jobId, subtitles, signal, made));
}

type Unfinished = Exclude<StepEnd, 'complete'>;

/**
 * Sends the lines somewhere and gives the answer, or how it came to none. Another source that has come meanwhile cancels.
 * The session is left in the phase it was in, since a finished dub stays finished.
 */
async function askInPlace<Answer extends object>(
  phase: InPlace,
  ask: (path: { id: string }, session: DubSession, signal: AbortSignal) => Promise<Answer | null>,
): Promise<Answer | Unfinished> {
  const session = dubSession.getState();
  const { jobId, phase: origin } = session;
  if (!jobId || session.segments.length === 0 || !editingAllowed()) return 'cancelled';
  let answer: Answer | null = null;
  const moved = () => dubSession.getState().jobId !== jobId;
  const end = await run(phase, async (signal) => {
    const given = await ask({ id: jobId }, session, signal);
    signal.throwIfAborted();
    if (moved()) return;
    patch({ phase: origin });
    answer = given;
  });
  if (end !== 'complete') returnToPhase(jobId, origin);
  if (moved()) return 'cancelled';
  return end === 'complete' ? ((answer as Answer | null) ?? 'failed') : end;
}

/** Gives how many lines are gone. */
export async function cleanupDubSegments(): Promise<number | Unfinished> {
  const before = dubSession.getState().segments.length;
  const answer = await askInPlace('cleaning', (path, session, signal) =>
    apiJson(lineRoutes.clean, { path, json: { segments: sentLines(session) }, signal }),
  );
  if (typeof answer === 'string') return answer;
  const kept = incomingLines(answer.segments);
  if (kept.length === 0 || !commitSegmentEdit(kept)) return 'failed';
  return Math.max(0, before - kept.length);
}

/** Has each line spoken the way it is spoken in the source; what somebody has written for a line stays. */
export async function mirrorDubSourceDelivery() {
  const answer = await askInPlace('mirroring', (path, session, signal) => {
    const segments = session.segments.map(({ id, start, end, speaker_id = '' }) => ({ id, start, end, speaker_id }));
    return apiJson(lineRoutes.mirror, { path, json: { segments }, signal });
  });
  if (typeof answer === 'string') return answer;
  const measured = (answer.segments ?? []).filter((row) => row.measured);
  const directions = new Map(measured.map(({ id, direction }) => [String(id), direction?.trim()]));
  let applied = 0;
  const next = dubSession.getState().segments.map((line) => {
    const direction = directions.get(line.id);
    if (!direction || line.direction?.trim()) return line;
    applied += 1;
    return patchLine(line, { direction });
  });
  if (applied > 0 && !commitSegmentEdit(next)) applied = 0;
  return { applied, measured: measured.length, source: answer.source };
}
