import { randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { atMost } from '#node/at-most.ts';
import { limited, readText } from '#node/http/read-body.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import { LARGEST_BUNDLE } from '#shared/wire/project-bundles.ts';
import { Refusal, tooLarge } from '../refusal.ts';
import type { ScratchFolder } from '../state/scratch.ts';
import { say } from '../texts.ts';
import { LARGEST_FILE, readForm } from './form.ts';
import { readValues } from './read-values.ts';
import type { Route } from './route.ts';
import { Upload } from './upload.ts';

/** JSON is held in memory while it is read; the files of a form go to disk. */
const LONGEST_TEXT = 16 * 2 ** 20;
const LIMIT = { json: LONGEST_TEXT, text: LONGEST_TEXT, form: LARGEST_FILE, file: LARGEST_BUNDLE };

export async function readBody(request: IncomingMessage, body: NonNullable<Route['body']>, folder: ScratchFolder) {
  const announced = Number(request.headers['content-length'] ?? 0);
  if (announced > (body.largest ?? LIMIT[body.kind])) throw tooLarge();
  if (body.kind === 'text') return { text: await readText(request, LIMIT.text, tooLarge) };
  const empty = announced === 0 && request.headers['transfer-encoding'] === undefined;
  const values = empty ? {} : await readAll(request, body, folder);
  return readValues(body.fields, values);
}

async function readAll(
  request: IncomingMessage,
  { kind, fields, largest }: NonNullable<Route['body']>,
  folder: ScratchFolder,
) {
  if (kind === 'json') return readJson(request, largest ?? LIMIT.json);
  if (kind === 'form') return readForm(request, folder);
  const [name = ''] = Object.keys(fields);
  return { [name]: await readFile(request, folder) };
}

async function readFile(request: IncomingMessage, folder: ScratchFolder): Promise<Upload> {
  const path = join(await folder.path(), randomUUID());
  const file = createWriteStream(path, { mode: 0o600 });
  await pipeline(limited(request, LIMIT.file, tooLarge), file);
  return new Upload('file', path, file.bytesWritten);
}

/**
 * Throws away what is still to come of a body. Callers that are sending find the connection broken if they are answered
 * before, and never hear why.
 */
export async function skipBody(request: IncomingMessage): Promise<void> {
  if (request.readableEnded || request.destroyed) return;
  await new Promise<void>((resolve) => {
    request.on('end', resolve).on('close', resolve);
    // Whatever read the body before may hold it back for a moment, after which only a listener gets it going.
    request.on('data', () => {}).resume();
  });
}

/** More than the little that a page asks for in passing. */
const STRANGERS_BYTES = 256 * 2 ** 10;
const STRANGERS_MS = 5000;

/**
 * For a caller who isn't known, and is answered meanwhile: a little of the body is thrown away, the rest stays with them.
 * The connection ends only after a moment, so that they hear the answer.
 */
export function skipStrangersBody(request: IncomingMessage): void {
  const late = setTimeout(() => request.socket.destroy(), STRANGERS_MS);
  let size = 0;
  request
    .on('end', () => clearTimeout(late))
    .on('data', (piece: Buffer) => {
      size += piece.length;
      if (size > STRANGERS_BYTES) request.pause();
    });
}

/** Long enough for the answer to arrive before the end of the connection, which could take it along. */
const HEARING_MS = 1000;

/**
 * The answer to somebody who is still sending what is too large. Programs hear it at once, browsers only when they are cut
 * off.
 */
export async function* answerThenCut(request: IncomingMessage, answer: AsyncIterable<Buffer>): AsyncGenerator<Buffer> {
  yield* answer;
  await atMost(HEARING_MS, skipBody(request));
}

async function readJson(request: IncomingMessage, largest: number): Promise<Record<string, unknown>> {
  const text = await readText(request, largest, tooLarge);
  if (!text) return {};
  try {
    const value: unknown = JSON.parse(text);
    if (isRecord(value)) return value;
  } catch {
    // Answered below, like every other body that is no JSON object.
  }
  throw new Refusal(422, [{ type: 'json_invalid', loc: ['body'], msg: say('The body is not a JSON object') }]);
}
