import type { IncomingMessage } from 'node:http';
import { Refusal } from '../refusal.ts';
import type { ScratchFolder } from '../state/scratch.ts';
import { readFields } from './fields.ts';
import { LARGEST_FILE, readForm } from './form.ts';
import type { Route } from './route.ts';

/** JSON is held in memory while it is read; the files of a form go to disk. */
const LIMIT = { json: 16 * 2 ** 20, form: LARGEST_FILE };

export async function readBody(request: IncomingMessage, body: NonNullable<Route['body']>, folder: ScratchFolder) {
  const announced = Number(request.headers['content-length'] ?? 0);
  if (announced > LIMIT[body.kind]) throw tooLarge();
  const empty = announced === 0 && request.headers['transfer-encoding'] === undefined;
  if (empty) return readFields(body.fields, {});
  const values = await (body.kind === 'json' ? readJson(request) : readForm(request, folder));
  return readFields(body.fields, values);
}

const tooLarge = () => new Refusal(413, 'The request is too large');

async function readJson(request: IncomingMessage): Promise<Record<string, unknown>> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > LIMIT.json) throw tooLarge();
    chunks.push(chunk);
  }
  if (size === 0) return {};
  try {
    const value: unknown = JSON.parse(Buffer.concat(chunks).toString('utf8'));
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value as Record<string, unknown>;
  } catch {
    // Answered below, like every other body that is no JSON object.
  }
  throw new Refusal(422, [{ type: 'json_invalid', loc: ['body'], msg: 'The body is not a JSON object' }]);
}
