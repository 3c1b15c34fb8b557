import { plainAnswer } from './page-files.ts';

/** Belong to the connection with the development server, or to packed bytes that have been unpacked by now. */
const OWN_HEADERS = ['connection', 'keep-alive', 'transfer-encoding', 'content-encoding', 'content-length'];

/** The page as the development server has it at this moment, at the application's own address. */
export async function serveDevelopmentPage(server: string, request: Request, url: URL): Promise<Response> {
  try {
    const answer = await fetch(new URL(url.pathname + url.search, server), {
      headers: { accept: request.headers.get('accept') ?? '*/*' },
      signal: request.signal,
    });
    const headers = new Headers(answer.headers);
    for (const name of OWN_HEADERS) headers.delete(name);
    return new Response(answer.body, { status: answer.status, headers });
  } catch {
    return plainAnswer(502, 'The development server does not answer');
  }
}
