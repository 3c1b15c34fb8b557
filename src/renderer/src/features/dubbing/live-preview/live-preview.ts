import { useEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { supportsStreamingPreview } from '#page/lib/audio/streaming-preview.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { heardWith } from '#page/lib/dubbing/cast.ts';
import { dubLocked, useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { segmentGenInputs } from '#page/lib/dubbing/generation-inputs.ts';
import { storedStore } from '#page/lib/storage/stored-store.ts';
import { toast } from '#page/lib/toast.ts';
import { type DubLine, textIn } from '#page/lib/dubbing/line.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { hearSpeech, type SpeechRequest } from './hear-speech.ts';

/** Somebody who rests for so long wants to hear what they have written. */
const REST_MS = 400;
const TOAST_THROTTLE_MS = 4000;

/** Whether lines speak while they are being written. */
export const livePreview = storedStore(
  'ondrelle.dubLivePreview',
  (text) => text === '1',
  (on) => (on ? '1' : '0'),
);

/** The line that speaks now. */
const speakingLine = createStore<{ id: string | null }>(() => ({ id: null }));
export const useLiveLine = (): string | null => useStore(speakingLine, ({ id }) => id);

let waiting: ReturnType<typeof setTimeout> | undefined;
let running: AbortController | null = null;

export function stopLivePreview(): void {
  clearTimeout(waiting);
  running?.abort();
}

let told = { what: '', at: -Infinity };
/** A fault comes again with every few letters; it is told once for a while. */
function tellOnce(what: string, message: string): void {
  const now = Date.now();
  if (told.what === what && now - told.at < TOAST_THROTTLE_MS) return;
  told = { what, at: now };
  toast.error(message);
}

/** All that a dub's speech is made from, so that the line sounds as it will there. */
function requestOf(line: DubLine): SpeechRequest | null {
  const { segments, target, jobId } = dubSession.getState();
  const code = translationTargetCode(target);
  const { text, speed, profile_id: voice, instruct, target_lang: own } = segmentGenInputs(line, code);
  if (!voice && !instruct) return null;
  const language = own || target;
  const heard = heardWith(segments, line);
  return {
    text,
    speed: speed || 1,
    ...(voice && { voice }),
    ...(jobId && { job_id: jobId }),
    ...(heard && { heard }),
    ...(instruct && { instruct }),
    ...(language && language !== 'Auto' && { language }),
  };
}

function speak(line: DubLine): void {
  stopLivePreview();
  const text = textIn(line, translationTargetCode(dubSession.getState().target));
  if (!livePreview.getState() || dubLocked() || !text.trim() || !supportsStreamingPreview()) return;
  const request = requestOf(line);
  if (!request) return tellOnce('voice', tr('dub.live_preview_pick_voice'));
  const release = acquireSynthesis();
  if (!release) return tellOnce('busy', tr('tts_errors.generation_in_progress'));

  const own = new AbortController();
  running = own;
  speakingLine.setState({ id: line.id });
  const endActivity = beginAppActivity('synthesis');
  const freeBackend = () => {
    release();
    endActivity();
  };
  own.signal.addEventListener('abort', () => {
    freeBackend();
    running = null;
    speakingLine.setState({ id: null });
  });
  hearSpeech(request, own.signal, freeBackend)
    .catch((error: unknown) => {
      if (!own.signal.aborted) tellOnce('stream', tr('tts_errors.error_prefix', { message: describeError(error) }));
    })
    .finally(() => own.abort());
}

/** A line's words have changed: they are spoken once writing rests. */
export function speakWhenRested(id: string): void {
  if (!livePreview.getState()) return;
  stopLivePreview();
  waiting = setTimeout(() => {
    const line = dubSession.getState().segments.find((one) => one.id === id);
    if (line) speak(line);
  }, REST_MS);
}

export function toggleLiveLine(line: DubLine): void {
  if (speakingLine.getState().id === line.id) stopLivePreview();
  else speak(line);
}

/** Lines fall silent with the switch, with the page, and while something works on the dub. */
export function useDubLivePreview(): void {
  const on = livePreview.use();
  const locked = useDubLocked();
  const enabled = on && !locked;
  useEffect(() => (enabled ? stopLivePreview : undefined), [enabled]);
}
