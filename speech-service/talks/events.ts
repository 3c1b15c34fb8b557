import type { Talk } from '../http/sockets.ts';

const PING_MS = 20_000;

/** Tells the page which of its lists have changed. */
export const events: Talk = (service, socket) => {
  const send = (kind: string) => socket.send(JSON.stringify({ kind }));
  const stop = service.listen(send);
  const ping = setInterval(() => send('ping'), PING_MS);
  socket.on('close', () => {
    stop();
    clearInterval(ping);
  });
};
