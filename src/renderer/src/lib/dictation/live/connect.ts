import type { QueryOf } from '#shared/wire/route.ts';
import * as sockets from '#shared/wire/routes/sockets.ts';
import { backendWebSocketUrl } from '../../api/socket-address.ts';
import { isBackendReachable } from '../../backend/stage.ts';
import { getBackendStatusSnapshot, subscribeBackendStatus } from '../../backend/status.ts';
import { getBridge } from '../../bridge.ts';

const PATIENCE_MS = 10_000;
/** A backend that has crashed is back by then. */
const RETURN_MS = 30_000;

/**
 * Ends as soon as the backend may be asked. One that has crashed is started again: whoever speaks into another program
 * doesn't see that it waits for a word from them.
 */
export async function backendReachable(signal: AbortSignal): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  let restarted = false;
  const look = () => {
    const { stage } = getBackendStatusSnapshot();
    if (isBackendReachable(stage)) resolve();
    if (stage !== 'crashed' || restarted) return;
    restarted = true;
    getBridge()
      ?.backend.restart()
      .catch(() => {});
  };
  const limit = AbortSignal.any([signal, AbortSignal.timeout(RETURN_MS)]);
  limit.addEventListener('abort', () => reject(new Error('Connection timeout')));
  const stop = subscribeBackendStatus(look);
  look();
  try {
    await promise;
  } finally {
    stop();
  }
}

export interface Stenographer {
  model: string;
  /** What the page plays is sent, too, to be taken out of what the microphone hears. */
  aec: boolean;
}

/** An open socket to whom writes down what is said. */
export async function connect({ model, aec }: Stenographer, signal: AbortSignal): Promise<WebSocket> {
  const address = new URL(await backendWebSocketUrl(sockets.dictation.path));
  const query: QueryOf<typeof sockets.dictation> = { model, pcm: '1', sr: 16_000, ...(aec && { aec: '1' }) };
  for (const [name, value] of Object.entries(query)) address.searchParams.set(name, String(value));
  const limit = AbortSignal.any([signal, AbortSignal.timeout(PATIENCE_MS)]);
  limit.throwIfAborted();
  const socket = new WebSocket(address);
  socket.binaryType = 'arraybuffer';
  const { promise, resolve, reject } = Promise.withResolvers<WebSocket>();
  socket.onopen = () => resolve(socket);
  socket.onerror = () => reject(new Error('Connection failed'));
  socket.onclose = () => reject(new Error('Connection closed'));
  limit.addEventListener('abort', () => reject(new Error(signal.aborted ? 'Cancelled' : 'Connection timeout')));
  return promise.catch((error: unknown) => {
    socket.close();
    throw error;
  });
}
