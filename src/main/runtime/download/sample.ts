import type { RequestAgents } from '#main/network/request-agents.ts';
import { secureGet } from '#main/network/secure-get.ts';

export const SAMPLE_BYTES = 262_144;

/** Downloads the beginning of a file, to see whether and how fast it comes. Throws unless all of it does. */
export async function downloadSample(
  url: string,
  way: { agents: RequestAgents; signal: AbortSignal },
  arrived: (bytes: number) => void = () => {},
): Promise<void> {
  const answer = await secureGet(url, {
    ...way,
    headers: { range: `bytes=0-${SAMPLE_BYTES - 1}` },
    refusals: { insecure: 'Download check requires HTTPS', redirects: 'Too many redirects' },
  });
  if (answer.statusCode !== 206 && answer.statusCode !== 200) {
    answer.destroy();
    throw new Error(`Download server answered HTTP ${answer.statusCode}`);
  }
  let bytes = 0;
  try {
    // Leaving the loop closes the connection: a server may send the whole file.
    for await (const piece of answer as AsyncIterable<Buffer>) {
      bytes = Math.min(bytes + piece.length, SAMPLE_BYTES);
      arrived(bytes);
      if (bytes === SAMPLE_BYTES) return;
    }
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ECONNRESET') throw error;
    throw new Error('Download connection closed during the sample', { cause: error });
  }
  throw new Error('Download server stopped before the sample completed');
}
