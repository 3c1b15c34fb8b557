import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { extname, join, normalize, sep } from 'node:path';
import { pageFileHeaders } from '#shared/utils/page-file-headers.ts';
import { streamBody } from './stream-body.ts';

export const plainAnswer = (status: number, text: string) =>
  new Response(text, { status, headers: { 'content-type': 'text/plain; charset=utf-8' } });

/** Answers one path of the page from its folder, never from outside it. */
export async function serveStatic(root: string, pathname: string): Promise<Response> {
  let decoded: string;
  try {
    decoded = decodeURIComponent(pathname);
  } catch {
    return plainAnswer(400, 'Bad request');
  }
  if (decoded.includes('\0')) return plainAnswer(400, 'Bad request');
  const relative = normalize(decoded).replace(/^[/\\]+/, '');
  const candidate = join(root, relative || 'index.html');
  if (candidate !== root && !candidate.startsWith(root + sep)) return plainAnswer(403, 'Forbidden');
  // A path without an extension is one of the page's own routes.
  return (
    (await fileResponse(candidate)) ??
    (extname(candidate) === '' ? await fileResponse(join(root, 'index.html')) : undefined) ??
    plainAnswer(404, 'Not found')
  );
}

async function fileResponse(path: string): Promise<Response | undefined> {
  const facts = await stat(path).catch(() => undefined);
  if (!facts?.isFile()) return undefined;
  return new Response(streamBody(createReadStream(path)), {
    headers: { ...pageFileHeaders(path), 'content-length': String(facts.size) },
  });
}
