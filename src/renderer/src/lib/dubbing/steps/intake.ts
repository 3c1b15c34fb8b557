/*
 * Brings a new source into a dub, from a file or a link, and carries it through to lines. Both
 * entries start a fresh session, send the source to the backend inside `run`, and follow the
 * preparation task until it is ready. The lines then come from the user's subtitle file, else from
 * downloaded captions, else from transcription. The session carries the subtitle file and job id
 * between these stages, so it must begin before the request is made.
 */
import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { getBackendStatusSnapshot } from '#page/lib/backend/status.ts';
import { recordActionBreadcrumb } from '#page/lib/diagnostics/breadcrumbs.ts';
import { consumeTaskStream, type EventOf } from '#page/lib/tasks/event-stream.ts';
import { toast } from '#page/lib/toast.ts';
import type { DubIntake } from '#shared/wire/dubbing.ts';
import * as intakeRoutes from '#shared/wire/routes/dub/intake.ts';
import * as taskRoutes from '#shared/wire/routes/tasks.ts';
import { dubLocked } from '../dub-lock.ts';
import { dubSession, patch } from '../dub-session.ts';
import type { DubSession } from '../session-fields.ts';
import { clearDubEditHistory } from '../edit-history.ts';
import { _cookieTransportAllowed, MAX_COOKIE_EXPORT_BYTES } from '../cookie-files.ts';
import { beginSession } from '../new-session.ts';
import { takeSubtitles } from './in-place.ts';
import { run, taskEvent } from './run.ts';
import { takeDownloadedCaptions, transcribeJob } from './transcribe.ts';

export function isDubUrl(value: string): boolean {
  // `URL.parse` gives null for text that is no address, where the constructor would throw; the
  // result is then false.
  const protocol = URL.parse(value.trim())?.protocol;
  return protocol === 'http:' || protocol === 'https:';
}

/**
 * The file's ending counts too, since a browser may leave the type empty. Whatever matches neither
 * is taken for video.
 */
const isSound = ({ name, type }: File) => type.startsWith('audio/') || /\.(?:wav|mp3|m4a|flac|ogg|aac)$/i.test(name);

/** What the media preparation tells beside its progress. */
function noteSource(event: EventOf<typeof taskRoutes.follow>): void {
  if ('duration' in event && typeof event.duration === 'number' && event.duration > 0)
    patch({ duration: event.duration });
  if (event.type === 'ready' && 'full_duration' in event && typeof event.full_duration === 'number')
    patch({ fullDuration: event.full_duration });
  // Only an explicit false warns: an event that lacks `has_bg` says nothing about the separation.
  if ((event.type === 'demucs_done' || event.type === 'cached') && event.has_bg === false)
    toast.warning(tr('dub.bg_separation_failed'));
}

/** Follows the preparation of the source to its end, and then makes lines of it. */
export async function finishPreparation(jobId: string, taskId: string, signal: AbortSignal): Promise<void> {
  let hasCaptions = false;
  await consumeTaskStream(taskRoutes.follow, { path: { id: taskId }, signal }, (event) => {
    noteSource(event);
    // Some backends know of them before the rest is ready.
    const captions = 'youtube_subs' in event ? event.youtube_subs : undefined;
    // Once captions were seen, later events that don't mention them must not clear this.
    hasCaptions ||= Array.isArray(captions) && captions.length > 0;
    return taskEvent(event, 'ready');
  });
  const { subtitles } = dubSession.getState();
  // A subtitle file that was chosen wins over captions. If it can't be taken, the error ends the
  // step; there is no fallback to listening.
  if (subtitles) return await takeSubtitles(jobId, subtitles, signal);
  if (hasCaptions) {
    try {
      // The `await` matters: without it a rejection would leave the function past this `catch`,
      // and transcription would never get its turn.
      return await takeDownloadedCaptions(jobId, signal);
    } catch (error) {
      // Captions are a short cut: without them the film is listened to.
      if (signal.aborted) throw error;
    }
  }
  await transcribeJob(jobId, signal);
}

export async function prepareAndTranscribe({ job_id: jobId, task_id: taskId }: DubIntake, signal: AbortSignal) {
  // The job id from the answer is stored before the task is followed, since later stages compare
  // or read the session's id.
  patch({ jobId, taskId });
  await finishPreparation(jobId, taskId, signal);
}

/**
 * Clears the edit history along with the session, as its steps belong to the previous source's
 * lines. The id is made here so that the session and the request name the same job from the start.
 */
function beginSource(fields: Partial<DubSession>): string {
  clearDubEditHistory();
  const jobId = crypto.randomUUID();
  beginSession({ ...fields, jobId });
  return jobId;
}

/** With `subtitles` these are taken for the lines, and nobody listens to the source. */
export async function uploadDub(file: File, subtitles?: File): Promise<void> {
  if (dubLocked()) return;
  recordActionBreadcrumb('dub:upload');
  const inputType = isSound(file) ? 'audio' : 'video';
  const empty = file.size === 0;
  const jobId = beginSource({ filename: file.name, inputType, inputIssue: empty ? 'empty' : null, subtitles });
  // An empty file still replaces the session, so that its issue can be shown, but nothing is sent.
  if (empty) return;
  await run('preparing', async (signal) => {
    const { sourceLanguage } = dubSession.getState();
    const form = {
      video: file,
      job_id: jobId,
      input_type: inputType,
      source_lang: sourceLanguage || undefined,
    } as const;
    await prepareAndTranscribe(await apiJson(intakeRoutes.takeFile, { form, signal }), signal);
  });
}

/** Cookies are a key to somebody's account: they leave this machine encrypted or not at all. */
async function readCookies(file: File): Promise<string> {
  if (!_cookieTransportAllowed(getBackendStatusSnapshot().baseUrl || '/api')) throw new Error('DUB_COOKIE_TRANSPORT');
  if (file.size > MAX_COOKIE_EXPORT_BYTES) throw new Error('DUB_COOKIE_TOO_LARGE');
  return file.text();
}

/** With `fetchSubs` the link's own captions are taken for the lines, where there are any. */
export async function ingestDubUrl(
  link: string,
  cookieFile?: File | null,
  fetchSubs = false,
  subtitles?: File,
): Promise<void> {
  // Checked before `beginSource`, which would otherwise replace the current session for a link
  // that can't be used or while a step holds the lock.
  if (dubLocked() || !isDubUrl(link)) return;
  recordActionBreadcrumb('dub:ingest-url');
  const url = link.trim();
  const jobId = beginSource({ filename: url, inputType: 'video', subtitles });
  await run('preparing', async (signal) => {
    // Cookies are read inside the step and before the request: if they are refused, the step fails
    // and the link isn't sent without them.
    const json = {
      url,
      job_id: jobId,
      source_lang: dubSession.getState().sourceLanguage,
      cookie_file: cookieFile ? await readCookies(cookieFile) : undefined,
      fetch_subs: fetchSubs,
    };
    const job = await apiJson(intakeRoutes.takeLink, { json, signal });
    await prepareAndTranscribe(job, signal);
  });
}
