import { ORIGINAL } from '#page/lib/dubbing/export-preferences.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiFetch } from '#page/lib/api/client.ts';
import { dubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubCancelling, dubSession, patch } from '#page/lib/dubbing/dub-session.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { importDubSubtitles } from '#page/lib/dubbing/steps/in-place.ts';
import { ingestDubUrl, isDubUrl, uploadDub } from '#page/lib/dubbing/steps/intake.ts';
import { runOnFilm } from '#page/lib/dubbing/steps/run.ts';
import { transcribeJob } from '#page/lib/dubbing/steps/transcribe.ts';
import { discardDubRecovery, dubSourceRemovable, removeDubSource } from '#page/lib/dubbing/steps/stop.ts';
import { toast } from '#page/lib/toast.ts';
import type { DemoFilm } from '#shared/wire/dubbing.ts';
import * as demoRoutes from '#shared/wire/routes/demo-audio.ts';
import { stopLivePreview } from '../live-preview/live-preview.ts';
import { abortLinePreview } from '../view/line-preview.ts';
import { dubView, setClip } from '../view/dub-view.ts';

/** A new source begins with its own sound: the dubs of the last one are no longer there to be played. */
const playOriginal = () => dubView.setState({ track: ORIGINAL });

/** Takes the place of an interrupted job, too: whoever asks for that has been asked. */
export async function startUpload(file: File, subtitles?: File): Promise<void> {
  discardDubRecovery();
  if (dubLocked()) return;
  playOriginal();
  dubView.setState({ file });
  await uploadDub(file, subtitles);
}

/** Dubs a film of the demo, unless another one has come in the meantime. */
export async function startDemo({ video }: DemoFilm): Promise<void> {
  try {
    const film = await (await apiFetch(demoRoutes.film, { path: { video } })).blob();
    if (dubSession.getState().jobId === null)
      await startUpload(new File([film], video, { type: film.type || 'video/mp4' }));
  } catch (error) {
    toast.error(describeError(error));
  }
}

export async function startLink(
  link: string,
  cookieFile: File | null,
  withCaptions: boolean,
  subtitles?: File,
): Promise<void> {
  if (dubLocked() || !isDubUrl(link)) return;
  playOriginal();
  await ingestDubUrl(link, cookieFile, withCaptions, subtitles);
}

/** Brings in once more what came to no lines, where it is still at hand: a film on its way when the connection broke. */
function sourceAgain({ filename, subtitles }: DubSession, file: File | null): (() => Promise<void>) | null {
  if (file?.name === filename) return () => startUpload(file, subtitles);
  return isDubUrl(filename) ? () => startLink(filename, null, false, subtitles) : null;
}

/** The way to lines that a source came to none on, where it can be gone once more. */
export function linesAgain(session: DubSession, file: File | null): (() => Promise<void>) | null {
  const { phase, recovery, segments, subtitles } = session;
  if (phase !== 'idle' || recovery || segments.length > 0) return null;
  return subtitles ? () => startSubtitles(subtitles) : sourceAgain(session, file);
}

/** A film that was cancelled before it was ready is gone from the backend, and brought in anew. */
async function bringAgain(): Promise<void> {
  patch({ recovery: null });
  const session = dubSession.getState();
  if (session.segments.length > 0) return;
  const again = sourceAgain(session, dubView.getState().file);
  if (again) await again();
  else patch({ subtitles: undefined });
}

/** Listens to the source once more. */
export async function transcribeAgain(): Promise<void> {
  const { jobId } = dubSession.getState();
  if (!jobId || dubLocked()) return;
  patch({ subtitles: undefined });
  if ((await runOnFilm('transcribing', (signal) => transcribeJob(jobId, signal))) === 'gone') await bringAgain();
}

/** Takes the lines from a file. */
export async function startSubtitles(file: File): Promise<void> {
  playOriginal();
  if ((await importDubSubtitles(file)) === 'gone') await bringAgain();
}

export async function removeFilm(): Promise<void> {
  if (!dubSourceRemovable(dubSession.getState(), dubCancelling.getState()) || !(await removeDubSource())) return;
  abortLinePreview();
  stopLivePreview();
  setClip(null);
  playOriginal();
  dubView.setState({ file: null });
}
