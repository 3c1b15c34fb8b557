import type { IncomingHttpHeaders } from 'node:http';
import { openHttp, type HttpCall } from '#node/http/open-http.ts';
import { readBody } from '#node/http/read-body.ts';

export interface SmallAnswer {
  status: number;
  headers: IncomingHttpHeaders;
  text: string;
}

interface WholeCall extends HttpCall {
  body?: string | undefined;
  signal: AbortSignal;
  maxBytes: number;
}

/** A request whose answer is wanted whole; the signal covers the body too. One above `maxBytes` counts as empty. */
export async function requestBytes(
  url: URL,
  { maxBytes, ...call }: WholeCall,
): Promise<Omit<SmallAnswer, 'text'> & { body: Buffer }> {
  try {
    const answer = await openHttp(url, call);
    const whole = await readBody(answer, maxBytes);
    if (!whole) answer.destroy();
    return { status: answer.statusCode ?? 0, headers: answer.headers, body: whole ?? Buffer.alloc(0) };
  } catch (error) {
    // Node reports the end of the signal as an abort or a reset, whichever it meets first.
    throw call.signal.aborted ? call.signal.reason : error;
  }
}

/** The same for a short text, within a time. */
export async function requestText(
  url: URL,
  { timeoutMs, ...call }: Omit<WholeCall, 'signal'> & { timeoutMs: number },
): Promise<SmallAnswer> {
  const { body, ...answer } = await requestBytes(url, { ...call, signal: AbortSignal.timeout(timeoutMs) });
  return { ...answer, text: body.toString('utf8') };
}
