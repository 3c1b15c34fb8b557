/*
 * Answers JSON-RPC messages one at a time, with no state kept between them, so a tool can be
 * called without initialize before it. A message goes to answer, which picks the method and leaves
 * tools/call to callTool. A Fault becomes a JSON-RPC error, while a Refusal from a tool becomes a
 * normal result marked isError. Other errors are thrown on to the route.
 */
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { messageOf } from '../clients/refusal-for-client.ts';
import { tools } from '../clients/tools.ts';
import { anything, optional, record, schemaOf, text } from '../http/fields.ts';
import { json, Reply } from '../http/reply.ts';
import { type Call, jsonRoute } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { VERSION } from '../version.ts';

/** Of the protocol, the newest first. */
const VERSIONS = ['2025-11-25', '2025-06-18', '2025-03-26'];

/**
 * Set by JSON-RPC for a method that does not exist.
 */
const NO_METHOD = -32601;
/**
 * Set by JSON-RPC for parameters that do not fit; used here for an unknown tool.
 */
const WRONG_PARAMS = -32602;

/**
 * An error meant for the client as a JSON-RPC error. Its class is how the handler below tells it
 * from a failure of the service.
 */
class Fault extends Error {
  readonly code: number;
  constructor(code: number, message: string) {
    super(message);
    this.code = code;
  }
}

/**
 * Gives a plain value for most methods and a promise for tools/call, so the caller has to await
 * it.
 */
function answer(call: Call, method: string, params: Record<string, unknown>): unknown {
  switch (method) {
    case 'initialize':
      // A listed version is echoed, so a client asking for 2025-03-26 gets just that. Any other is
      // answered with the first of the list, 2025-11-25.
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
async function callTool(call: Call, { name, arguments: given }: Record<string, unknown>) {
  // The name comes unchecked from the client. One that is missing or not a string equals no tool's
  // name and ends in the Fault.
  const tool = tools.find((one) => one.name === name);
  if (!tool) throw new Fault(WRONG_PARAMS, `There is no tool "${String(name)}"`);
  const say = (words: string, isError: boolean) => ({ content: [{ type: 'text', text: words }], isError });
  try {
    // The await has to stand inside the try, or a Refusal from the running tool would slip past
    // the catch.
    return say(await tool.run(call, fieldsOf(given)), false);
  } catch (error) {
    if (error instanceof Refusal) return say(messageOf(error.body['detail']), true);
    throw error;
  }
}

/** Speech for assistants, by the protocol in which these find their tools. Each message is answered by itself. */
export const mcp = [
  jsonRoute(
    'POST /mcp/',
    'Take a message of a client that speaks MCP',
    { id: optional(anything), method: optional(text), params: optional(record) },
    async (call, { id, method, params = {} }) => {
      // Nobody waits for an answer to a notice.
      if (id === undefined || method === undefined) return new Reply({ kind: 'bytes', bytes: Buffer.alloc(0) }, 202);
      try {
        // Awaited here for the same reason: a Fault from callTool arrives as a rejected promise.
        return json({ jsonrpc: '2.0', id, result: await answer(call, method, params) });
      } catch (error) {
        if (!(error instanceof Fault)) throw error;
        return json({ jsonrpc: '2.0', id, error: { code: error.code, message: error.message } });
      }
    },
  ),
];
