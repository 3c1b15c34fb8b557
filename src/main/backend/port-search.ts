import { createServer } from 'node:net';

const STEP = 1000;
const MAX_STEPS = 16;

/** Listens on the port for a moment. It is not reserved: whoever binds it first has it. */
export function probePort(port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const server = createServer();
    server.once('error', reject);
    server.listen({ port, host: '127.0.0.1', exclusive: true }, () => server.close(() => resolve()));
  });
}

/**
 * The port for a new backend. Some systems keep whole ranges of ports for themselves, so one that is refused moves on by
 * a thousand. The preferred port, when merely taken, is kept: who holds it is for the caller to find out.
 */
export async function availableBackendPort(
  preferred: number,
  isBackend: (port: number) => Promise<boolean>,
  probe = probePort,
): Promise<number> {
  let refusal: unknown;
  for (let step = 0; step <= MAX_STEPS; step++) {
    const port = preferred + STEP * step;
    if (port > 65535) break;
    try {
      await probe(port);
      return port;
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      if (code === 'EADDRINUSE' && (step === 0 || (await isBackend(port)))) return port;
      if (code !== 'EADDRINUSE' && code !== 'EACCES') throw error;
      refusal = error;
    }
  }
  throw refusal;
}
