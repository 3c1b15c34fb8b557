/*
 * Streams speech over one WebSocket: text frames carry checked control messages, binary frames
 * carry audio that goes to the player. The promise `heard` ties it together, and playback, an
 * abort, a closed socket or an error can settle it. Whichever comes first counts, and the
 * `finally` block then cleans up.
 */
import * as v from 'valibot';
import { readKept, wholeOrNull } from '#shared/utils/stored.ts';
import { tr } from '#page/i18n/index.ts';
import { detailToString } from '#page/lib/api/error-from-response.ts';
import { backendWebSocketUrl } from '#page/lib/api/socket-address.ts';
import { createStreamingPreview, type StreamingPreview } from '#page/lib/audio/streaming-preview.ts';
import { announceModelLicenceRequired } from '#page/lib/models/model-licence.ts';
import * as sockets from '#shared/wire/routes/sockets.ts';
import type { WishOn } from '#shared/wire/socket.ts';
import type { SpeechMessage } from '#shared/wire/talks.ts';

/** What else an error tells goes along: it may be the terms of a model. */
const speechMessage = wholeOrNull(
  v.variant('type', [
    v.object({ type: v.literal('start'), sample_rate: v.pipe(v.number(), v.finite()) }),
    v.object({ type: v.literal('done') }),
    v.looseObject({ type: v.literal('error'), detail: v.optional(v.unknown(), null) }),
  ]),
);

export type SpeechRequest = WishOn<typeof sockets.speech>;

/**
 * Has a text spoken and plays it while it is being made, until it has been heard or `signal` ends it. The backend is
 * done before that: `onMade` tells when.
 */
export async function hearSpeech(request: SpeechRequest, signal: AbortSignal, onMade: () => void): Promise<void> {
  const address = await backendWebSocketUrl(sockets.speech.path);
  // Needed because the address is awaited first: a signal that is already aborted fires no further
  // event, so the listener below would miss it.
  if (signal.aborted) return;
  const { promise: heard, resolve: end, reject: fail } = Promise.withResolvers<void>();
  const socket = new WebSocket(address);
  // Browsers deliver binary frames as a `Blob` by default, while the player is given an
  // `ArrayBuffer`.
  socket.binaryType = 'arraybuffer';
  let player: StreamingPreview | undefined;

  function read(message: SpeechMessage | null) {
    if (message?.type === 'start') {
      player?.fail();
      player = createStreamingPreview(message.sample_rate, 0, end);
    } else if (message?.type === 'done') {
      // Detached before closing, since `onclose` would otherwise resolve `heard` and cut off sound
      // that is still playing.
      socket.onclose = null;
      socket.close();
      onMade();
      if (player) player.finalize();
      else end();
    } else if (message?.type === 'error') {
      // The error thrown here is caught in `onmessage`, which rejects `heard` with it.
      const needsTerms = announceModelLicenceRequired(message);
      throw new Error(needsTerms ? tr('modelLicense.requiredError') : detailToString(message.detail));
    }
  }
  // An abort resolves instead of rejecting, so stopping on purpose doesn't surface as a failure.
  signal.addEventListener('abort', () => end());
  socket.onopen = () => socket.send(JSON.stringify(request));
  socket.onclose = () => end();
  socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => {
    if (signal.aborted) return;
    try {
      if (typeof data === 'string') read(readKept(speechMessage, data));
      else player?.appendPcm16Bytes(data);
    } catch (error) {
      fail(error);
    }
  };
  try {
    await heard;
  } finally {
    socket.close();
    player?.fail();
  }
}
