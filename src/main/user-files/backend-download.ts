import type { IncomingMessage } from 'node:http';
import { replaceFile } from '#node/files/replace-file.ts';
import { openHttp } from '#node/http/open-http.ts';
import { encodeDownloadFailure, MAX_FAILURE_BODY_CHARS } from '#shared/utils/download-failure.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';

/**
 * The address on the active backend that the page means. A download may carry the backend's credentials, so it stays
 * there whatever address the page passes. `pageRoots`: how the page may write its own address, each with a final slash.
 */
export function resolveBackendDownloadUrl(raw: string, backendBase: string, pageRoots: readonly string[]): URL {
  const root = pageRoots.find((own) => raw.startsWith(own));
  const path = root === undefined ? raw : raw.slice(root.length - 1);
  const target = new URL(path.startsWith('/api/') ? backendBase.replace(/\/+$/, '') + path.slice(4) : path);
  if (!/^https?:$/.test(target.protocol) || target.origin !== new URL(backendBase).origin)
    throw new Error('Native saves must use the active Ondrelle backend');
  return target;
}

export const SOUND_OR_FILM = /\.(?:aac|flac|m4a|m4b|mkv|mov|mp3|mp4|ogg|opus|wav|webm)$/i;
const FOREIGN_ANSWER =
  'The answer did not come from the speech backend, or it is damaged. If your network asks you to sign in, do that first, then try again.';

/** The sign-in page of a network, for example, answers with success whatever it is asked for. */
function isForeign({ headers, statusCode }: IncomingMessage, path: string): boolean {
  const holdsText = /^(?:text\/|application\/json)/i.test(headers['content-type'] ?? '');
  const empty = statusCode === 204 || headers['content-length'] === '0';
  return (holdsText || empty) && (!headers[BACKEND_MARKER] || SOUND_OR_FILM.test(path));
}

/** Saves an answer of the backend, whole or not at all, without ever holding all of it. */
export async function saveFromBackend(
  path: string,
  url: URL,
  method: 'GET' | 'POST',
  requestHeaders: Record<string, string>,
): Promise<void> {
  const headers = new Headers(requestHeaders);
  headers.set('accept-encoding', 'identity');
  const answer = await openHttp(url, { method, headers, redirects: 'follow' });
  try {
    const status = answer.statusCode ?? 0;
    if (status < 200 || status > 299) throw new Error(await downloadFailureMessage(answer));
    if (isForeign(answer, path)) throw new KnownFailure(FOREIGN_ANSWER, { kind: 'unusable_answer' });
    await replaceFile(path, completeBody(answer));
  } finally {
    answer.destroy();
  }
}

/** The HTTP client reports a body that is shorter than announced as a broken connection. */
async function* completeBody(answer: IncomingMessage): AsyncGenerator<Uint8Array> {
  try {
    yield* answer as AsyncIterable<Uint8Array>;
  } catch (error) {
    throw new KnownFailure('The connection broke off.', { kind: 'connection_lost' }, { cause: error });
  }
}

async function downloadFailureMessage(answer: IncomingMessage): Promise<string> {
  let body = '';
  try {
    answer.setEncoding('utf8');
    for await (const text of answer as AsyncIterable<string>) {
      body += text;
      if (body.length >= MAX_FAILURE_BODY_CHARS) break;
    }
  } catch {
    body = '';
  }
  return encodeDownloadFailure({
    status: answer.statusCode ?? 0,
    statusText: answer.statusMessage ?? '',
    body: body.slice(0, MAX_FAILURE_BODY_CHARS),
  });
}
