/*
 * Finds the agent programs on a host and asks those it finds for their version. The latest scan is
 * kept as a promise, so calls that come while it still runs share it instead of starting the
 * programs again.
 */
import type { ToolHost } from '#main/backend/tool-paths.ts';
import { run } from '#node/programs/run.ts';
import { agentIds, type AgentAvailability, type AgentId } from '#shared/wire/agents.ts';
import { AGENTS } from './agents.ts';
import { agentEnvironment } from './environment.ts';
import { locate, type AgentCommand } from './locate.ts';

const PROBE_MS = 4000;
const REUSE_MS = 30_000;
/** Several places may ask for a fresh list at the same moment. */
const REUSE_FRESH_MS = 1000;
const MAX_VERSION = 120;

/** The agent programs on this machine. */
export class AgentPrograms {
  readonly #host: ToolHost;
  #scan: { startedAt: number; rows: Promise<AgentAvailability[]> } | undefined;

  constructor(host: ToolHost) {
    this.#host = host;
  }

  find(id: AgentId): Promise<AgentCommand | undefined> {
    return locate(AGENTS[id].command, this.#host);
  }

  environment(extras?: Readonly<Record<string, string>>): Promise<NodeJS.ProcessEnv> {
    return agentEnvironment(this.#host, extras);
  }

  list({ refresh = false } = {}): Promise<AgentAvailability[]> {
    // Age counts from the start of a scan. One that began 5 seconds ago serves a plain call, but a
    // refresh replaces it.
    const age = Date.now() - (this.#scan?.startedAt ?? -Infinity);
    if (this.#scan && age < (refresh ? REUSE_FRESH_MS : REUSE_MS)) return this.#scan.rows;
    const scan = { startedAt: Date.now(), rows: this.#look() };
    this.#scan = scan;
    // A failed scan is forgotten, so that the next call looks again, unless a newer one has
    // already taken its place. Callers still get the rejection.
    scan.rows.catch(() => {
      if (this.#scan === scan) this.#scan = undefined;
    });
    return scan.rows;
  }

  async #look(): Promise<AgentAvailability[]> {
    const env = await this.environment();
    return await Promise.all(
      agentIds.map(async (id) => {
        const { label } = AGENTS[id];
        const command = await this.find(id);
        return {
          id,
          label,
          available: command !== undefined,
          version: command ? await versionOf(command, env) : '',
        };
      }),
    );
  }
}

/**
 * Standard error counts only when standard output is blank. Without either the version is empty,
 * though the program still counts as available.
 */
async function versionOf({ executable, prefix }: AgentCommand, env: NodeJS.ProcessEnv): Promise<string> {
  const { output, errors } = await run(executable, [...prefix, '--version'], { env, timeoutMs: PROBE_MS });
  return (output.trim() || errors.trim()).split(/\r?\n/, 1)[0]!.slice(0, MAX_VERSION);
}
