import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { extname, join, normalize, sep } from 'node:path';
import { streamBody } from './stream-body.ts';

const MIME: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.wav': 'audio/wav',
  '.mp3': 'audio/mpeg',
  '.flac': 'audio/flac',
  '.ogg': 'audio/ogg',
  '.webm': 'video/webm',
  '.mp4': 'video/mp4',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
};

/** The build names these files after their content. */
const NAMED_BY_CONTENT = /[/\\]assets[/\\][^/\\]+-[\w-]{8}\.\w+$/;

function keepFor(path: string, type: string): string {
  if (type.startsWith('text/html')) return 'no-cache';
  return NAMED_BY_CONTENT.test(path) ? 'public, max-age=31536000, immutable' : 'public, max-age=3600';
}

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
  const type = MIME[extname(path).toLowerCase()] ?? 'application/octet-stream';
  return new Response(streamBody(createReadStream(path)), {
    headers: {
      'content-type': type,
      'content-length': String(facts.size),
      'cache-control': keepFor(path, type),
    },
  });
}
