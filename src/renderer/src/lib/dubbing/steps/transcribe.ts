import { isRecord } from '#shared/utils/parse-record.ts';
import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { recordActionBreadcrumb } from '#page/lib/diagnostics/breadcrumbs.ts';
import { consumeTaskStream } from '#page/lib/tasks/event-stream.ts';
import { toast } from '#page/lib/toast.ts';
import type { Transcript, TranscriptWarning } from '#shared/wire/dub-events.ts';
import * as intakeRoutes from '#shared/wire/routes/dub/intake.ts';
import * as lineRoutes from '#shared/wire/routes/dub/lines.ts';
import { applySpeakerCloneDefaults } from '../cast.ts';
import { dubSession, patch } from '../dub-session.ts';
import { clearDubEditHistory } from '../edit-history.ts';
import { recognisedLines } from './incoming-lines.ts';
import { taskEvent } from './run.ts';

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

export function announceTranscriptWarning({ fallback_speakers: speakers, detail }: TranscriptWarning): void {
  const labels = Array.isArray(speakers) ? speakers.filter((label) => typeof label === 'string') : [];
  if (labels.length > 0) toast.warning(tr('dub.voice_fallback_default', { speakers: labels.join(', ') }));
  else if (textOf(detail).trim()) toast.warning(textOf(detail));
}

function takeTranscript(event: Transcript): void {
  const clones = event.cast_sources ?? event.speaker_clones;
  clearDubEditHistory();
  patch({
    segments: applySpeakerCloneDefaults(recognisedLines(event.segments), isRecord(clones) ? clones : {}),
    sourceLang: textOf(event.source_lang),
  });
}

export async function readTranscript(jobId: string, signal: AbortSignal): Promise<void> {
  patch({ phase: 'transcribing', taskId: null });
  const { numSpeakers } = dubSession.getState();
  let arrived = false;
  const asked = { path: { id: jobId }, query: { num_speakers: numSpeakers }, signal };
  await consumeTaskStream(intakeRoutes.transcribe, asked, (event) => {
    if (event.type === 'warning') announceTranscriptWarning(event);
    if (event.type === 'final') {
      arrived = true;
      takeTranscript(event);
    }
    return taskEvent(event, 'done');
  });
  if (!arrived) throw new Error('Transcription ended without its result');
  // A film without a word: there is nothing to edit, and another source can be chosen at once.
  if (dubSession.getState().segments.length === 0) patch({ phase: 'idle', error: tr('dub.no_speech') });
  else patch({ phase: 'editing' });
}

export async function transcribeJob(jobId: string, signal: AbortSignal): Promise<void> {
  const release = beginAppActivity('transcription');
  recordActionBreadcrumb('dub:transcribe:start');
  try {
    await readTranscript(jobId, signal);
    patch({ recovery: null });
    recordActionBreadcrumb('dub:transcribe:complete');
  } catch (error) {
    recordActionBreadcrumb(signal.aborted ? 'dub:transcribe:cancel' : 'dub:transcribe:error');
    if (!signal.aborted) patch({ recovery: 'transcribing' });
    throw error;
  } finally {
    release();
  }
}

/** The captions that came with a link, in place of a transcript. */
export async function takeDownloadedCaptions(jobId: string, signal: AbortSignal): Promise<void> {
  const answer = await apiJson(lineRoutes.takeCaptions, { path: { id: jobId }, signal });
  const segments = recognisedLines(answer?.segments);
  if (segments.length === 0) throw new Error('The captions hold no lines');
  clearDubEditHistory();
  patch({
    segments,
    sourceLang: textOf(answer?.source_lang),
    phase: 'editing',
    taskId: null,
    recovery: null,
    event: { type: 'captions', language: textOf(answer?.caption_lang) },
  });
}
