import type { IncomingMessage } from 'node:http';
import { Refusal } from '../refusal.ts';
import { readFields } from './fields.ts';
import type { Route } from './route.ts';

/** Requests are held in memory while they are read. */
const LIMIT = { json: 16 * 2 ** 20, form: 512 * 2 ** 20 };

export async function readBody(request: IncomingMessage, body: NonNullable<Route['body']>) {
  const content = await collect(request, LIMIT[body.kind]);
  const source = body.kind === 'json' ? parseJson(content) : await parseForm(content, request.headers['content-type']);
  return readFields(body.fields, source);
}

async function collect(request: IncomingMessage, limit: number) {
  const announced = Number(request.headers['content-length'] ?? 0);
  const chunks: Buffer[] = [];
  let size = 0;
  if (announced <= limit)
    for await (const chunk of request as AsyncIterable<Buffer>) {
      size += chunk.length;
      if (size > limit) break;
      chunks.push(chunk);
    }
  if (Math.max(announced, size) > limit) throw new Refusal(413, 'The request is too large');
  return Buffer.concat(chunks);
}

function parseJson(content: Buffer): Record<string, unknown> {
  if (content.length === 0) return {};
  try {
    const value: unknown = JSON.parse(content.toString('utf8'));
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value as Record<string, unknown>;
  } catch {
    // Answered below, like every other body that is no JSON object.
  }
  throw new Refusal(422, [{ type: 'json_invalid', loc: ['body'], msg: 'The body is not a JSON object' }]);
}

async function parseForm(content: Buffer<ArrayBuffer>, type = ''): Promise<Record<string, unknown>> {
  if (content.length === 0) return {};
  try {
    const form = await new Response(content, { headers: { 'content-type': type } }).formData();
    return Object.fromEntries(form);
  } catch {
    throw new Refusal(422, [{ type: 'form_invalid', loc: ['body'], msg: 'The body is not a form' }]);
  }
}
