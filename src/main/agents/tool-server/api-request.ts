/*
 * Lets an agent send one HTTP request to the running application and read the status and the start
 * of the answer as text. A call is checked against `request`, the address and headers come from
 * the context file, and `readStart` limits what is read back. Errors on the way become a result
 * with `isError` set, so the caller needs no error handling of its own.
 */
import { readFile } from 'node:fs/promises';
import * as v from 'valibot';
import { repairContext } from '#main/agents/repair/bridge-files.ts';
import { usually } from '#shared/utils/stored.ts';

const METHODS = ['GET', 'HEAD', 'POST', 'PUT', 'PATCH', 'DELETE'];
const MAX_ANSWER = 1_000_000;
const TIMEOUT_MS = 120_000;

export const apiRequestTool = {
  name: 'api_request',
  title: 'Ondrelle app API',
  description:
    'Reads or updates the running Ondrelle application through its session-scoped repair bridge. ' +
    'GET /openapi.json lists the routes of the speech backend. To recover the backend, use /__ondrelle/status ' +
    'and the host controls that the repair context lists.',
  inputSchema: {
    type: 'object',
    properties: {
      path: { type: 'string', description: 'Absolute bridge path beginning with /' },
      method: { type: 'string', enum: METHODS, default: 'GET' },
      body: { description: 'Optional JSON request body' },
    },
    required: ['path'],
    additionalProperties: false,
  },
};

const NO_PATH = 'path must start with /';
/**
 * A path has one leading slash, not two: `/openapi.json` passes and `//host/x` doesn't. The method
 * is put in capitals before it is compared, so `post` is accepted.
 */
const request = v.object({
  path: v.optional(v.pipe(v.string(NO_PATH), v.regex(/^\/(?!\/)/, NO_PATH)), ''),
  method: v.pipe(usually(v.string(), 'GET'), v.toUpperCase(), v.picklist(METHODS, 'unsupported method')),
  body: v.optional(v.unknown()),
});

export interface ToolResult {
  content: { type: 'text'; text: string }[];
  isError: boolean;
}

const result = (text: string, isError: boolean): ToolResult => ({ content: [{ type: 'text', text }], isError });

/** Whatever goes wrong is an answer too: the agent reads it and goes on. */
export async function apiRequest(contextFile: string, call: unknown): Promise<ToolResult> {
  try {
    const { path, method, body } = v.parse(request, call);
    // Read anew each time: with the end of the run it is gone, and with it the way in.
    const { baseUrl, headers } = v.parse(repairContext, JSON.parse(await readFile(contextFile, 'utf8')));
    // `fetch` throws when a GET or HEAD has a body, so for these a given body is dropped without a
    // word.
    const sent = body !== undefined && method !== 'GET' && method !== 'HEAD';
    // The time limit covers reading the body too, because the signal stays tied to the answer.
    const answer = await fetch(baseUrl + path, {
      method,
      headers: { ...headers, ...(sent && { 'Content-Type': 'application/json' }) },
      ...(sent && { body: JSON.stringify(body) }),
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
    const text = await readStart(answer);
    // A 404 is marked as an error but still brings its text along, which may tell the agent what
    // was wrong.
    return result(`HTTP ${answer.status}${text && `\n${text}`}`, !answer.ok);
  } catch (error) {
    return result((error instanceof Error && error.message) || 'Ondrelle API request failed', true);
  }
}

/** Up to the last whole character that there is room for. */
async function readStart({ body }: Response): Promise<string> {
  const decoder = new TextDecoder();
  let text = '';
  let room = MAX_ANSWER;
  for await (const chunk of (body ?? []) as AsyncIterable<Uint8Array>) {
    // `room` counts bytes. With 10 left and a chunk of 25, ten are decoded, `room` becomes -15 and
    // the loop ends. With `stream`, the decoder holds back a character that was cut in two, and as
    // it is never flushed, that part is left out.
    text += decoder.decode(chunk.subarray(0, room), { stream: true });
    room -= chunk.length;
    if (room <= 0) break;
  }
  return text;
}
