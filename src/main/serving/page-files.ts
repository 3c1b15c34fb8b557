import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { pageFileHeaders } from '#shared/utils/page-file-headers.ts';
import { pageFileNames } from '#shared/utils/page-file-names.ts';
import { streamBody } from './stream-body.ts';

export const plainAnswer = (status: number, text: string) =>
  new Response(text, { status, headers: { 'content-type': 'text/plain; charset=utf-8' } });

/** Answers one path of the page from its folder, never from outside it. */
export async function serveStatic(root: string, pathname: string): Promise<Response> {
  const names = pageFileNames(pathname);
  if (names.length === 0) return plainAnswer(400, 'Bad request');
  for (const name of names) {
    const answer = await fileResponse(join(root, name));
    if (answer) return answer;
  }
  return plainAnswer(404, 'Not found');
}

async function fileResponse(path: string): Promise<Response | undefined> {
  const facts = await stat(path).catch(() => undefined);
  if (!facts?.isFile()) return undefined;
  return new Response(streamBody(createReadStream(path)), {
    headers: { ...pageFileHeaders(path), 'content-length': String(facts.size) },
  });
}
