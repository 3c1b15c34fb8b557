/*
 * Fills the session with a film's lines, either recognised by the backend or taken from downloaded
 * captions. `transcribeJob` surrounds `readTranscript` with the activity, the breadcrumbs and the
 * way back after a failure. In between, a task stream is read: warnings become notices, the
 * `final` event replaces the lines, and `taskEvent` decides whether the stream has ended. Both
 * sources clear the edit history before they replace the lines, and leave it to their caller to
 * deal with what they throw.
 */
import { joinList } from '#page/i18n/joined.ts';
import * as v from 'valibot';
import { anyRecord, ifSound, readSound, soundEntries, usually } from '#shared/utils/stored.ts';
import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { recordActionBreadcrumb } from '#page/lib/diagnostics/breadcrumbs.ts';
import { consumeTaskStream } from '#page/lib/tasks/event-stream.ts';
import { toast } from '#page/lib/toast.ts';
import type { Transcript, TranscriptWarning } from '#shared/wire/dub-events.ts';
import type { CaptionAnswer } from '#shared/wire/dubbing.ts';
import * as intakeRoutes from '#shared/wire/routes/dub/intake.ts';
import * as lineRoutes from '#shared/wire/routes/dub/lines.ts';
import { applySpeakerCloneDefaults } from '../cast.ts';
import { dubSession, patch } from '../dub-session.ts';
import { clearDubEditHistory } from '../edit-history.ts';
import { recognisedLines } from './incoming-lines.ts';
import { taskEvent } from './run.ts';

const text = usually(v.string(), '');
const warning = v.object({ detail: text, fallback_speakers: soundEntries(v.string()) });
/**
 * Entries stay unchecked at this point: `recognisedLines` makes lines of them, for transcript and
 * captions alike.
 */
const lines = usually(v.array(v.unknown()), []);
const captions = v.object({
  segments: lines,
  source_lang: text,
  caption_lang: text,
} satisfies { [Name in keyof CaptionAnswer]?: v.GenericSchema });
const transcript = v.object({
  segments: lines,
  cast_sources: ifSound(anyRecord),
  speaker_clones: ifSound(anyRecord),
  source_lang: text,
  rough: ifSound(v.boolean()),
} satisfies { [Name in keyof Transcript]?: v.GenericSchema });

/** Says something of the lines that were just recognised, for as long as they are there. */
function warnOfLines(text: string): void {
  const notice = toast.warning(text);
  // The subscription ends itself together with the notice. Patches that leave the job and the
  // import alone, as that of `takeTranscript` does, keep it on show.
  const stop = dubSession.subscribe(({ jobId, subtitleImport }, before) => {
    if (jobId === before.jobId && subtitleImport === before.subtitleImport) return;
    stop();
    toast.dismiss(notice);
  });
}

function announceTranscriptWarning(event: TranscriptWarning): void {
  const { fallback_speakers: speakers, detail } = readSound(warning, event);
  if (speakers.length > 0) warnOfLines(tr('dub.voice_fallback_default', { speakers: joinList(speakers) }));
  else if (detail.trim()) warnOfLines(detail);
}

function takeTranscript(event: Transcript): void {
  const { segments, cast_sources, speaker_clones, source_lang, rough } = readSound(transcript, event);
  clearDubEditHistory();
  patch({
    segments: applySpeakerCloneDefaults(recognisedLines(segments), cast_sources ?? speaker_clones ?? {}),
    sourceLang: source_lang,
    rough,
  });
}

export async function readTranscript(jobId: string, signal: AbortSignal): Promise<void> {
  // With `taskId` empty, `cancelDub` aborts the job alone, and `interrupted` tells a recognition
  // by its phase.
  patch({ phase: 'transcribing', taskId: null });
  const { numSpeakers } = dubSession.getState();
  // Only `final` brings lines, while `done` ends the stream. Without this flag, a stream that went
  // straight to `done` would pass off the lines from before as its result.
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
    // This has to come after `taskEvent`, which clears `recovery` on an error event, and before
    // the rethrow, since `landing` keeps the `recovery` that it finds for this phase. After a
    // cancellation, `cancelDub` decides about it instead.
    if (!signal.aborted) patch({ recovery: 'transcribing' });
    throw error;
  } finally {
    release();
  }
}

/** The captions that came with a link, in place of a transcript. */
export async function takeDownloadedCaptions(jobId: string, signal: AbortSignal): Promise<void> {
  // Nothing in the session changes until the answer has proved to hold lines: one without any
  // leaves the lines and their history as they were.
  const answer = await apiJson(lineRoutes.takeCaptions, { path: { id: jobId }, signal });
  const { source_lang, caption_lang, ...told } = readSound(captions, answer);
  const segments = recognisedLines(told.segments);
  if (segments.length === 0) throw new Error('The captions hold no lines');
  clearDubEditHistory();
  patch({
    segments,
    sourceLang: source_lang,
    rough: undefined,
    phase: 'editing',
    taskId: null,
    recovery: null,
    event: { type: 'captions', language: caption_lang },
  });
}
