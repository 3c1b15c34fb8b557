import type { changes } from '#shared/wire/routes/sockets.ts';
import type { Talk } from '../http/sockets.ts';

const PING_MS = 20_000;

/** Tells the page which of its lists have changed. */
export const events: Talk<typeof changes> = (service, { socket, tell }) => {
  const stop = service.listen((kind) => tell({ kind }));
  const ping = setInterval(() => tell({ kind: 'ping' }), PING_MS);
  socket.on('close', () => {
    stop();
    clearInterval(ping);
  });
};
