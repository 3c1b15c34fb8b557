/*
 * Answers JSON-RPC messages with which assistants list and run the tools of this service. A
 * request body goes through takeAll, which parses it and splits a batch, then take, which checks
 * one message, and answer, which picks the method. Errors are sorted on the way back: a Refusal
 * becomes a tool answer, a Fault an error with its own code, and the rest is written to the
 * journal and reported in general words. Messages without an answer lead to an empty reply with
 * status 202.
 */
import { randomUUID } from 'node:crypto';
import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
import type { McpAnswer, McpResult, McpToolAnswer } from '#shared/wire/mcp.ts';
import type { Bytes } from '#shared/wire/route.ts';
import * as routes from '#shared/wire/routes/mcp.ts';
import { cancelCall, SESSION_HEADER, untilCancelled } from '../clients/mcp-calls.ts';
import { messageOf } from '../http/refusal-for-client.ts';
import { tools } from '../clients/tools.ts';
import { json, Reply } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { schemaOf } from '../http/schema-of.ts';
import { serve } from '../http/serve.ts';
import { forLog, Refusal } from '../refusal.ts';
import { VERSION } from '../version.ts';

/** Of the protocol, the newest first. */
const VERSIONS = ['2025-11-25', '2025-06-18', '2025-03-26', '2024-11-05'] as const;

/**
 * These five are the error codes that JSON-RPC 2.0 reserves, so clients know them and the numbers
 * must stay as they are.
 */
const UNREADABLE = -32700;
const NO_REQUEST = -32600;
const NO_METHOD = -32601;
const WRONG_PARAMS = -32602;
const FAILED = -32603;

/**
 * Carries a JSON-RPC code from answer or callTool up to take, which turns it into an error for
 * that one message.
 */
class Fault extends Error {
  readonly code: number;
  constructor(code: number, message: string) {
    super(message);
    this.code = code;
  }
}

/**
 * Throws a Fault for an unknown method. For 'initialize' it repeats the version that the client
 * asks for if VERSIONS has it; otherwise it offers the first entry, which is why the order of that
 * list matters.
 */
function answer(call: Call, method: string, params: Record<string, unknown>): McpResult | Promise<McpResult> {
  switch (method) {
    case 'initialize':
      return {
        protocolVersion: VERSIONS.find((version) => version === params['protocolVersion']) ?? VERSIONS[0],
        capabilities: { tools: {} },
        serverInfo: { name: 'ondrelle', title: 'Ondrelle', version: VERSION },
      };
    case 'ping':
      return {};
    case 'tools/list':
      return {
        tools: tools.map(({ name, title, description, fields }) => ({
          name,
          title,
          description,
          inputSchema: schemaOf(fields),
        })),
      };
    case 'tools/call':
      return callTool(call, params);
    default:
      throw new Fault(NO_METHOD, `There is no method "${method}"`);
  }
}

/** What a tool refuses is an answer, too: the assistant reads it and can do better. */
async function callTool(call: Call, { name, arguments: given }: Record<string, unknown>): Promise<McpToolAnswer> {
  const tool = tools.find((one) => one.name === name);
  // A wrong name is a fault of the request, unlike a refusal by the tool itself, which comes back
  // as a result with isError set.
  if (!tool) throw new Fault(WRONG_PARAMS, `There is no tool "${String(name)}"`);
  const say = (text: string, isError: boolean): McpToolAnswer => ({ content: [{ type: 'text', text }], isError });
  try {
    return say(await tool.run(call, fieldsOf(given)), false);
  } catch (error) {
    // Only refusals are worded for the assistant; other errors go on to take, which logs them and
    // keeps their details out of the answer.
    if (error instanceof Refusal) return say(messageOf(error.body['detail']), true);
    throw error;
  }
}

const failed = (id: unknown, code: number, message: string): McpAnswer => ({
  jsonrpc: '2.0',
  id,
  error: { code, message },
});

/** What a message is answered with. Nobody waits for an answer to a notice, or to what was cancelled. */
async function take(call: Call, message: unknown): Promise<McpAnswer | undefined> {
  if (!isRecord(message)) return failed(null, NO_REQUEST, 'A message has to be a JSON object');
  const { id, method, params = {} } = message;
  // This is a client's reply to a request, not a request, so it gets no answer.
  if (method === undefined && ('result' in message || 'error' in message)) return undefined;
  if (typeof method !== 'string') return failed(id ?? null, NO_REQUEST, 'The message names no method');
  // A message without an id is a notice. Even an unknown method or a failure gets no answer here;
  // only a cancellation has an effect, on the call whose id stands in requestId.
  if (id === undefined) {
    if (method === 'notifications/cancelled') cancelCall(call.headers, fieldsOf(params)['requestId']);
    return undefined;
  }
  // A null id ends here as well, since only undefined marks a notice.
  if (typeof id !== 'string' && typeof id !== 'number')
    return failed(null, NO_REQUEST, 'The id of a message has to be a text or a number');
  if (!isRecord(params)) return failed(id, WRONG_PARAMS, 'The params have to be a JSON object');
  try {
    // Registers the running call under its headers and id, so that a later
    // 'notifications/cancelled' from the same client can reach it.
    return await untilCancelled(call.headers, id, async (cancelled) => {
      // The work stops for either reason: the HTTP call ends or this one message is cancelled.
      // Other messages of the same batch keep running in the second case.
      const signal = AbortSignal.any([call.signal, cancelled]);
      return { jsonrpc: '2.0', id, result: await answer({ ...call, signal }, method, params) };
    });
  } catch (error) {
    if (error instanceof Fault) return failed(id, error.code, error.message);
    // Once the call itself is aborted, the error goes on to the caller, without a journal entry or
    // an answer.
    if (call.signal.aborted) throw error;
    call.service.journal.write(`MCP ${method} failed: ${forLog(error)}`);
    const full = (error as NodeJS.ErrnoException).code === 'ENOSPC';
    return failed(id, FAILED, full ? 'The disk is full' : 'Something went wrong in Ondrelle. Its log has the details');
  }
}

async function takeAll(call: Call, body: string): Promise<McpAnswer | McpAnswer[] | undefined> {
  let sent: unknown;
  try {
    sent = JSON.parse(body);
  } catch {
    return failed(null, UNREADABLE, 'The message is not JSON');
  }
  // An empty array goes on as one message; as a batch it would end without any answer, like a
  // batch of mere notices.
  if (!Array.isArray(sent) || sent.length === 0) return take(call, sent);
  // The messages of a batch run at the same time, yet their answers keep the order in which they
  // were sent. A notice and a ping give an array with one answer; two notices give undefined.
  const answers = (await Promise.all(sent.map((message) => take(call, message)))).filter((one) => one !== undefined);
  return answers.length > 0 ? answers : undefined;
}

/** Speech for assistants, by the protocol in which these find their tools. Each message is answered by itself. */
export const mcp = serve(routes, {
  take: async (call, body) => {
    // A client keeps the session id that it sent; one without gets a new id to send from then on.
    const headers = { [SESSION_HEADER]: call.headers[SESSION_HEADER] ?? randomUUID() };
    const answered = await takeAll(call, body);
    return answered
      ? json(answered, 200, headers)
      : new Reply<Bytes>({ kind: 'bytes', bytes: Buffer.alloc(0) }, 202, headers);
  },
});
