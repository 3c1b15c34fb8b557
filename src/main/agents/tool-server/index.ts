import { CONTEXT_VARIABLE } from '#main/agents/repair/bridge-files.ts';
import { apiRequest, apiRequestTool } from './api-request.ts';
import { RequestLines } from './request-lines.ts';

/**
 * Started by agent programs. They ask the application through it, line by line, and never see with what it identifies
 * itself there.
 */
const contextFile = process.env[CONTEXT_VARIABLE];
if (!contextFile) throw new Error(`${CONTEXT_VARIABLE} is required`);

const PROTOCOL = '2025-06-18';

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

async function answer(method: unknown, params: Record<string, unknown>): Promise<unknown> {
  switch (method) {
    case 'initialize': {
      const { protocolVersion } = params;
      return {
        protocolVersion: typeof protocolVersion === 'string' ? protocolVersion : PROTOCOL,
        capabilities: { tools: { listChanged: false } },
        serverInfo: { name: 'ondrelle-repair', version: '1.0.0' },
      };
    }
    case 'ping':
      return {};
    case 'tools/list':
      return { tools: [apiRequestTool] };
    case 'tools/call':
      if (params['name'] !== apiRequestTool.name) throw new Refused(-32602, 'Unknown Ondrelle repair tool');
      return await apiRequest(contextFile!, (params['arguments'] ?? {}) as Record<string, unknown>);
    default:
      throw new Refused(-32601, 'Method not found');
  }
}

function take(line: string): void {
  let message: { id?: unknown; method?: unknown; params?: Record<string, unknown> } | null;
  try {
    message = JSON.parse(line) as typeof message;
  } catch {
    return void refuse(null, -32700, 'Parse error');
  }
  const { id, method, params } = message ?? {};
  // A notice: nobody waits for an answer.
  if (id === undefined) return;
  answer(method, params ?? {}).then(
    (result) => send(id, { result }),
    (error) =>
      error instanceof Refused ? refuse(id, error.code, error.message) : refuse(id, -32603, 'Internal error'),
  );
}

const lines = new RequestLines(take, () => refuse(null, -32600, 'Request too large'));
process.stdin.on('data', (chunk: Buffer) => lines.add(chunk));
// The agent has gone.
process.stdout.on('error', () => process.exit());
