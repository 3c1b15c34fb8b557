import { parseRecord } from '#shared/utils/parse-record.ts';
import { tr } from '#page/i18n/index.ts';
import { detailToString } from '#page/lib/api/error-from-response.ts';
import { backendWebSocketUrl } from '#page/lib/api/socket-address.ts';
import { createStreamingPreview, type StreamingPreview } from '#page/lib/audio/streaming-preview.ts';
import { announceModelLicenceRequired } from '#page/lib/model-licence.ts';
import * as sockets from '#shared/wire/routes/sockets.ts';
import type { WishOn } from '#shared/wire/socket.ts';
import type { SpeechMessage } from '#shared/wire/talks.ts';
import type { Unchecked } from '#shared/wire/unchecked.ts';

export type SpeechRequest = WishOn<typeof sockets.speech>;

/**
 * Has a text spoken and plays it while it is being made, until it has been heard or `signal` ends it. The backend is
 * done before that: `onMade` tells when.
 */
export async function hearSpeech(request: SpeechRequest, signal: AbortSignal, onMade: () => void): Promise<void> {
  const address = await backendWebSocketUrl(sockets.speech.path);
  if (signal.aborted) return;
  const { promise: heard, resolve: end, reject: fail } = Promise.withResolvers<void>();
  const socket = new WebSocket(address);
  socket.binaryType = 'arraybuffer';
  let player: StreamingPreview | undefined;

  function read(message: Unchecked<SpeechMessage>) {
    const { type, sample_rate: rate, detail } = message;
    if (type === 'start' && typeof rate === 'number' && Number.isFinite(rate)) {
      player?.fail();
      player = createStreamingPreview(rate, 0, end);
    } else if (type === 'done') {
      socket.onclose = null;
      socket.close();
      onMade();
      if (player) player.finalize();
      else end();
    } else if (type === 'error') {
      const needsTerms = announceModelLicenceRequired(message);
      throw new Error(needsTerms ? tr('modelLicense.requiredError') : detailToString(detail));
    }
  }
  signal.addEventListener('abort', () => end());
  socket.onopen = () => socket.send(JSON.stringify(request));
  socket.onclose = () => end();
  socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => {
    if (signal.aborted) return;
    try {
      if (typeof data === 'string') read(parseRecord(data));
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
