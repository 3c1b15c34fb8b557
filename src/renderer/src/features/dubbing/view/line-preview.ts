/*
 * Has the backend speak a single line and puts the sound into the page's view as a clip. A preview
 * claims `running` and `speaking`, sends what wishFor gathers from the line and the session, and
 * hands an object URL to setClip, which also releases the previous one. abortLinePreview can cut
 * in at any moment; the call that was stopped learns of it from its own signal.
 */
import { tr } from '#page/i18n/index.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { apiFetch } from '#page/lib/api/client.ts';
import { requestPlaybackSeek } from '#page/lib/audio/playback-clock.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { heardWith } from '#page/lib/dubbing/cast.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { segmentGenInputs } from '#page/lib/dubbing/generation-inputs.ts';
import { MIN_SEG_DUR } from '#page/lib/dubbing/timeline.ts';
import { createObjectUrl } from '#page/lib/files/object-url.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { toast } from '#page/lib/toast.ts';
import type { DubLine } from '#page/lib/dubbing/line.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as speechRoutes from '#shared/wire/routes/dub/speech.ts';
import { dubView, setClip } from './dub-view.ts';

/** The name under which the film's player tells where it stands, and can be told to go elsewhere. */
export const FILM_PLAYER = 'dub-preview';

let running: AbortController | null = null;

/**
 * Clears `speaking` at once and doesn't wait for the stopped request to end, so another preview
 * can begin straight away.
 */
export function abortLinePreview(): void {
  running?.abort();
  running = null;
  dubView.setState({ speaking: null });
}

function wishFor(line: DubLine): AskedOf<typeof speechRoutes.preview>['json'] {
  const { segments, target, timingStrategy, instruct, speed } = dubSession.getState();
  const code = translationTargetCode(target);
  const inputs = segmentGenInputs(line, code);
  // The fallbacks use `||`, so an empty text or a speed of 0 counts as not set. A line with speed
  // 0 in a session with speed 1.2 is spoken at 1.2; if neither has one, at 1.
  return {
    segment_id: line.id,
    text: inputs.text,
    language: inputs.target_lang || code || target,
    instruct: inputs.instruct || instruct || undefined,
    profile_id: inputs.profile_id || undefined,
    heard: heardWith(segments, line),
    speed: inputs.speed || speed || 1,
    // The other strategies let a line last as long as it takes.
    duration: timingStrategy === 'strict_slot' ? Math.max(MIN_SEG_DUR, line.end - line.start) : undefined,
  };
}

/** Has one line spoken by itself, as the dub would say it. One at a time. */
export async function previewDubSegment(line: DubLine): Promise<void> {
  const { jobId } = dubSession.getState();
  // `speaking` is set further down before the first await, so a second call made meanwhile is
  // turned away here.
  if (!jobId || dubView.getState().speaking !== null) return;
  const own = new AbortController();
  running = own;
  const endActivity = beginAppActivity('synthesis');
  dubView.setState({ speaking: line.id });
  requestPlaybackSeek(FILM_PLAYER, line.start);
  try {
    const answer = await apiFetch(speechRoutes.preview, {
      path: { id: jobId },
      json: wishFor(line),
      signal: own.signal,
    });
    const sound = await answer.blob();
    // The abort may come when the sound has already been read. Without this check, a clip that was
    // called off would still replace the one in the view.
    if (own.signal.aborted) return;
    const url = createObjectUrl(sound);
    if (!url) throw new Error(tr('player.unavailable'));
    setClip({ lineId: line.id, url });
  } catch (error) {
    if (!own.signal.aborted && !isAbortError(error))
      toast.error(tr('tts_errors.error_prefix', { message: describeError(error) }));
  } finally {
    endActivity();
    // After an abort, a newer preview may already own `running`; the comparison keeps this older
    // call from stopping it. After a success the abort has nothing left to stop, and the call
    // merely resets the state.
    if (running === own) abortLinePreview();
  }
}
