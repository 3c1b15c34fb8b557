import { createServer } from 'node:net';

const STEP = 1000;
const MAX_STEPS = 16;

/** Listens on the port for a moment. It is not reserved: whoever binds it first has it. */
function probePort(port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const server = createServer();
    server.once('error', reject);
    server.listen({ port, host: '127.0.0.1', exclusive: true }, () => server.close(() => resolve()));
  });
}

export interface PortSearch {
  /** Where the search begins. */
  preferred: number;
  /** Whether the preferred port stays the answer when another program holds it, which is then for the user to settle. */
  keepTaken: boolean;
  isBackend: (port: number) => Promise<boolean>;
  probe?: (port: number) => Promise<void>;
}

/**
 * The port for a new backend, or for attaching to one. Some systems keep whole ranges of ports for themselves, so the
 * search moves on by a thousand.
 */
export async function availableBackendPort({
  preferred,
  keepTaken,
  isBackend,
  probe = probePort,
}: PortSearch): Promise<number> {
  let refusal: unknown;
  for (let step = 0; step <= MAX_STEPS; step++) {
    const port = preferred + STEP * step;
    if (port > 65535) break;
    try {
      await probe(port);
      return port;
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      if (code === 'EADDRINUSE' && ((keepTaken && step === 0) || (await isBackend(port)))) return port;
      if (code !== 'EADDRINUSE' && code !== 'EACCES') throw error;
      refusal = error;
    }
  }
  throw refusal;
}
