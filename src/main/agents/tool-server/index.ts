/*
 * Answers JSON-RPC 2.0 requests on standard input with one line each on standard output, and
 * offers a single tool. `RequestLines` cuts the input, `take` parses a line and passes it to
 * `answer`, and `send` writes the outcome. Standard output belongs to this protocol: a stray
 * `console.log` would break the client's reading.
 */
import * as v from 'valibot';
import { CONTEXT_VARIABLE } from '#main/agents/repair/bridge-files.ts';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readSound, usually } from '#shared/utils/stored.ts';
import { apiRequest, apiRequestTool } from './api-request.ts';
import { RequestLines } from './request-lines.ts';

/**
 * Started by agent programs. They ask the application through it, line by line, and never see with what it identifies
 * itself there.
 */
const contextFile = process.env[CONTEXT_VARIABLE];
// Stops the process at the start instead of letting each later call fail.
if (!contextFile) throw new Error(`${CONTEXT_VARIABLE} is required`);

const PROTOCOL = '2025-06-18';

const params = v.object({
  protocolVersion: usually(v.string(), PROTOCOL),
  name: usually(v.string(), ''),
  arguments: v.nullish(v.unknown(), {}),
});
const request = v.object({
  id: v.optional(v.unknown()),
  method: usually(v.string(), ''),
  params: usually(params, { protocolVersion: PROTOCOL, name: '', arguments: {} }),
});

/**
 * Carries an error code from `answer` to `take`. Other errors reach the client only as -32603,
 * without their message.
 */
class Refused extends Error {
  readonly code: number;
  constructor(code: number, message: string) {
    super(message);
    this.code = code;
  }
}

const send = (id: unknown, answer: { result: unknown } | { error: { code: number; message: string } }) =>
  process.stdout.write(`${JSON.stringify({ jsonrpc: '2.0', id, ...answer })}\n`);
const refuse = (id: unknown, code: number, message: string) => send(id, { error: { code, message } });

async function answer({ method, params }: v.InferOutput<typeof request>): Promise<unknown> {
  switch (method) {
    case 'initialize':
      return {
        protocolVersion: params.protocolVersion,
        capabilities: { tools: { listChanged: false } },
        serverInfo: { name: 'ondrelle-repair', version: '1.0.0' },
      };
    case 'ping':
      return {};
    case 'tools/list':
      return { tools: [apiRequestTool] };
    case 'tools/call':
      if (params.name !== apiRequestTool.name) throw new Refused(-32602, 'Unknown Ondrelle repair tool');
      // A failed HTTP request comes back as a normal result with `isError`, not as a JSON-RPC
      // error. The `!` is needed because the check at the top doesn't narrow the type inside a
      // function declaration.
      return await apiRequest(contextFile!, params.arguments);
    default:
      throw new Refused(-32601, 'Method not found');
  }
}

function take(line: string): void {
  const sent = valueIn(line);
  // The id of an unreadable line can't be known, so the refusal carries null.
  if (sent === undefined) return void refuse(null, -32700, 'Parse error');
  const asked = readSound(request, sent);
  const { id } = asked;
  // A notice: nobody waits for an answer.
  if (id === undefined) return;
  // Not awaited, so a ping is answered while a slow tool call still runs. Answers may therefore
  // leave in another order than the requests came, and `id` tells which is which.
  answer(asked).then(
    (result) => send(id, { result }),
    (error) =>
      error instanceof Refused ? refuse(id, error.code, error.message) : refuse(id, -32603, 'Internal error'),
  );
}

const lines = new RequestLines(take, () => refuse(null, -32600, 'Request too large'));
process.stdin.on('data', (chunk: Buffer) => lines.add(chunk));
// The agent has gone.
process.stdout.on('error', () => process.exit());
