import { backendWebSocketUrl } from '../../api/socket-address.ts';
import { isBackendReachable } from '../../backend/stage.ts';
import { getBackendStatusSnapshot, subscribeBackendStatus } from '../../backend/status.ts';

const PATIENCE_MS = 10_000;

const within = (signal: AbortSignal) => AbortSignal.any([signal, AbortSignal.timeout(PATIENCE_MS)]);

/** Ends as soon as the backend may be asked. */
export async function backendReachable(signal: AbortSignal): Promise<void> {
  const isReachable = () => isBackendReachable(getBackendStatusSnapshot().stage);
  if (isReachable()) return;
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  const limit = within(signal);
  limit.addEventListener('abort', () => reject(new Error('Connection timeout')));
  const stop = subscribeBackendStatus(() => isReachable() && resolve());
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
  const address = new URL(await backendWebSocketUrl('/ws/transcribe'));
  const query = { model, pcm: '1', sr: '16000', ...(aec && { aec: '1' }) };
  for (const [name, value] of Object.entries(query)) address.searchParams.set(name, value);
  const limit = within(signal);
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
