/*
 * Sends one spoken language of the job to be checked and writes the findings back to the lines. A
 * fingerprint of the lines is taken before the request and compared after it, and a flag in the
 * view state keeps a second check from starting meanwhile.
 */
import { tr } from '#page/i18n/index.ts';
import { ORIGINAL } from '#page/lib/dubbing/export-preferences.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { textIn } from '#page/lib/dubbing/line.ts';
import { applyDubQc } from '#page/lib/dubbing/line-edits.ts';
import { toast } from '#page/lib/toast.ts';
import * as speechRoutes from '#shared/wire/routes/dub/speech.ts';
import { dubView } from '../view/dub-view.ts';

/** What the check is about: a line that has changed since was never listened to. */
const revision = (code: string) =>
  JSON.stringify(dubSession.getState().segments.map((line) => [line.id, textIn(line, code), line.start, line.end]));

/** Has a dub listened to and compared with its lines. */
export async function verifyDub(): Promise<void> {
  const { jobId, tracks } = dubSession.getState();
  const { track, verifying } = dubView.getState();
  // The original sound is no dub, so the first track is taken instead. Without tracks this is
  // undefined, and the check ends below.
  const language = track === ORIGINAL ? tracks[0] : track;
  if (!jobId || !language || verifying) return;
  const checked = revision(language);
  dubView.setState({ track: language, verifying: true });
  const endActivity = beginAppActivity('transcription');
  try {
    const asked = { path: { id: jobId }, query: { lang: language } };
    const { segments, flagged_count: flagged, total } = await apiJson(speechRoutes.verify, asked);
    // One edited text, moved time or removed line discards the whole result without a message. The
    // finally block still runs.
    if (revision(language) !== checked) return;
    applyDubQc(segments, language);
    if (flagged > 0) toast.warning(tr('dub.qc_result', { flagged, total }));
    else toast.success(tr('dub.qc_clean', { total }));
  } catch (error) {
    toast.error(tr('dub.qc_failed', { message: describeError(error) }));
  } finally {
    // Runs after success, failure and the early return alike; otherwise the flag would block each
    // later check.
    endActivity();
    dubView.setState({ verifying: false });
  }
}
