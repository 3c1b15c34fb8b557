import { vi } from 'vitest';

export interface Answer {
  status?: number;
  headers?: Record<string, string>;
  /** Objects go out as JSON. */
  body?: BodyInit | object | null;
}
type Responder = Answer | ((request: Request) => Answer | Response | Promise<Answer | Response>);

const toResponse = (answer: Answer | Response): Response => {
  if (answer instanceof Response) return answer;
  const { body = null, status = 200, headers } = answer;
  const plain = body === null || typeof body === 'string' || body instanceof Blob || body instanceof FormData;
  const raw = plain || body instanceof ArrayBuffer || ArrayBuffer.isView(body) || body instanceof ReadableStream;
  return raw
    ? new Response(status === 204 ? null : (body as BodyInit | null), { status, headers })
    : Response.json(body, { status, headers });
};

/**
 * Answers the page's requests to the backend from a table, "GET /history" → answer; what stands in no table is a
 * plain 404 of the backend. Gives the list of requests made. Undone by `vi.unstubAllGlobals()`.
 */
export function answerRequests(table: Record<string, Responder>): string[] {
  const made: string[] = [];
  const real = globalThis.fetch.bind(globalThis);
  vi.stubGlobal('fetch', async (input: RequestInfo | URL, init?: RequestInit) => {
    const request = new Request(input, init);
    const url = new URL(request.url);
    if (url.origin !== location.origin || !url.pathname.startsWith('/api/')) return real(input, init);
    const line = `${request.method} ${url.pathname.slice('/api'.length)}`;
    made.push(line + url.search);
    request.signal.throwIfAborted();
    const responder = table[line + url.search] ?? table[line] ?? { status: 404, body: { detail: 'Not Found' } };
    const response = toResponse(typeof responder === 'function' ? await responder(request) : responder);
    Object.defineProperty(response, 'url', { value: request.url });
    return response;
  });
  return made;
}
