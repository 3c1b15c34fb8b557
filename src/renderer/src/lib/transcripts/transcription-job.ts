import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import * as refinementRoutes from '#shared/wire/routes/refinement.ts';
import * as transcribeRoutes from '#shared/wire/routes/transcribe.ts';
import type { TranscriptionAnswer, TranscriptionResult } from '#shared/wire/transcripts.ts';
import { announce } from '../announce.ts';
import { ApiError, describeError } from '../api/api-error.ts';
import { apiJson } from '../api/client.ts';
import { LostFileError } from '../api/lost-file.ts';
import { beginAppActivity } from '../backend/activities.ts';
import { recordActionBreadcrumb } from '../diagnostics/breadcrumbs.ts';
import { runRendererTask } from '../diagnostics/error-recovery.ts';
import { addTranscription } from '../dictation/transcription-history.ts';
import { failureTopicOf, type FailureTopic } from '../failure/catalogue.ts';
import { apiFailureGuidance } from '../failure/public-failure.ts';
import type { WorkspaceAddress } from '../pages/addresses.ts';
import { waitingSpeech } from '../recording/waiting-sounds.ts';
import { toast } from '../toast.ts';
import { askReadiness } from './readiness.ts';
import { preferredTranscript } from './transcript-text.ts';

export type TranscriptionMode = 'fast' | 'accurate';
export type TranscriptionOutcome = 'busy' | 'not-ready' | 'cancelled' | 'saved' | 'failed';

export interface TranscriptionFailure {
  detail?: string;
  /** What to do about it, where that is known. */
  guidance?: string | undefined;
  topic?: FailureTopic | undefined;
  /** Somebody speaks, and the model made no words of it. */
  wordless?: boolean;
  /** No speech-to-text model was there. */
  rough?: boolean | undefined;
  /** The recording has gone or changed since it was chosen. */
  lost?: boolean;
  /** The backend went away meanwhile, as it does in a quit. */
  interrupted?: boolean;
}

export interface UnsavedTranscript extends TranscriptionResult {
  /** It waits until its text is safe. */
  recording: File;
}

export interface TranscriptionJob {
  running: boolean;
  /** By it the backend is asked how far the work is. */
  name: string;
  /** Of the last job: it can be heard and tried again. */
  file: File | null;
  /** It has become a text. One that was cancelled can still be told to. */
  heard: boolean;
  error: TranscriptionFailure | null;
  /** The history entry that the last job has made. */
  savedId: number | null;
  /** Finished transcripts for which the history had no room. */
  unsaved: readonly UnsavedTranscript[];
}

/** One recording is written down at a time, whatever page shows. */
export const transcriptionJob = createStore<TranscriptionJob>(() => ({
  running: false,
  name: '',
  file: null,
  heard: false,
  error: null,
  savedId: null,
  unsaved: [],
}));

export const useTranscriptionJob = (): TranscriptionJob => useStore(transcriptionJob);

let handle: AbortController | undefined;
/** The page of the transcripts is on the screen and shows by itself what became of a job. */
let viewing = false;

export function setTranscriptionsViewing(shown: boolean): void {
  viewing = shown;
}

export const openTranscriptions = (): void =>
  runRendererTask('Navigate to transcriptions', () => {
    location.hash = '/transcriptions' satisfies WorkspaceAddress;
  });

/** For a notice on another page. */
export const leadingToTranscriptions = () => ({ action: { label: tr('common.open'), onClick: openTranscriptions } });

export const transcriptionFailureFrom = (error: unknown): TranscriptionFailure =>
  error instanceof LostFileError
    ? { lost: true }
    : { detail: describeError(error), guidance: apiFailureGuidance(error), topic: failureTopicOf(error) };

interface TranscriptionOptions {
  /** Also tells who speaks; only the accurate mode can. */
  diarize?: boolean;
}

/** Never rejects: what went wrong is in the job's state. */
export async function startTranscription(
  audio: File,
  mode: TranscriptionMode,
  { diarize = false }: TranscriptionOptions = {},
): Promise<TranscriptionOutcome> {
  if (handle) return 'busy';
  const { signal } = (handle = new AbortController());
  recordActionBreadcrumb(`transcribe:${mode}:start`);
  const name = crypto.randomUUID();
  transcriptionJob.setState({ running: true, name, file: audio, heard: false, error: null, savedId: null });
  const endActivity = beginAppActivity(mode === 'accurate' ? 'transcription' : 'dictation');
  let outcome: TranscriptionOutcome = 'failed';
  try {
    const answer = await requestTranscript(
      { audio, mode, name, ...(diarize && mode === 'accurate' && { diarize }) },
      signal,
    );
    outcome = answer ? keep(answer, audio) : 'not-ready';
  } catch (error) {
    if (signal.aborted) outcome = 'cancelled';
    else fail({ ...transcriptionFailureFrom(error), interrupted: error instanceof ApiError && error.status === 0 });
  } finally {
    const moment = outcome === 'saved' ? 'complete' : outcome === 'cancelled' ? 'cancel' : 'error';
    recordActionBreadcrumb(`transcribe:${mode}:${moment}`);
    endActivity();
    handle = undefined;
    transcriptionJob.setState({ running: false });
  }
  return outcome;
}

/** Nothing when no model is ready for it. */
async function requestTranscript(
  wish: { audio: File; mode: TranscriptionMode; name: string; diarize?: boolean },
  signal: AbortSignal,
) {
  const { ready } = await askReadiness(wish.mode, signal);
  if (ready !== true) return undefined;
  const refine = String(await isRefined(signal));
  const transcript = await apiJson(transcribeRoutes.write, { form: { ...wish, refine }, signal });
  signal.throwIfAborted();
  return transcript;
}

async function isRefined(signal: AbortSignal): Promise<boolean> {
  const settings = await apiJson(refinementRoutes.read, { signal }).catch(() => null);
  signal.throwIfAborted();
  return settings?.auto === true;
}

function keep(answer: TranscriptionAnswer, recording: File): TranscriptionOutcome {
  if (answer.model_silent && !preferredTranscript(answer).trim()) {
    const { rough } = answer;
    fail({ guidance: tr(rough ? 'transcriptions.english_only' : 'capture.not_understood'), wordless: true, rough });
    return 'failed';
  }
  transcriptionJob.setState({ heard: true });
  if (answer.diarization_error) toast.warning(tr('transcriptions.speakers_unavailable'));
  try {
    transcriptionJob.setState({ savedId: addTranscription(answer).id });
    waitingSpeech.letGo(recording);
  } catch {
    // Hours of work may be in it: it stays at hand until there is room or somebody has copied it.
    transcriptionJob.setState(({ unsaved }) => ({ unsaved: [...unsaved, { ...answer, recording }] }));
    if (!viewing) toast.error(tr('transcriptions.not_saved'), leadingToTranscriptions());
    return 'failed';
  }
  if (viewing) announce(tr('checkpoint.asr_title'));
  else toast.success(tr('transcriptions.title'), { description: recording.name, ...leadingToTranscriptions() });
  return 'saved';
}

export function transcriptionFailureTitle({ wordless, lost }: TranscriptionFailure): string {
  if (lost) return tr('tts_errors.file_lost');
  return tr(wordless ? 'transcriptions.words_unknown' : 'transcriptions.failed');
}

function fail(error: TranscriptionFailure): void {
  transcriptionJob.setState({ error });
  if (!viewing)
    toast.error(transcriptionFailureTitle(error), {
      description: error.guidance ?? error.detail,
      ...leadingToTranscriptions(),
    });
}

export const cancelTranscription = (): void => handle?.abort();

export const clearTranscriptionFailure = (): void => transcriptionJob.setState({ error: null });

/** Tries again to put finished transcripts into the history, the oldest first. */
export function saveUnsaved(): void {
  for (const transcript of transcriptionJob.getState().unsaved) {
    try {
      const { id } = addTranscription(transcript);
      transcriptionJob.setState(({ unsaved }) => ({ savedId: id, unsaved: unsaved.slice(1) }));
      waitingSpeech.letGo(transcript.recording);
    } catch {
      return;
    }
  }
}

export const dropUnsaved = (): void => transcriptionJob.setState({ unsaved: [] });

/** Nobody wants a text of it any more. */
export function dropRecording(recording: File): void {
  waitingSpeech.letGo(recording);
  if (transcriptionJob.getState().file === recording) transcriptionJob.setState({ file: null, error: null });
}
