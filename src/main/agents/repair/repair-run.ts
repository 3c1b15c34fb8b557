import { randomUUID } from 'node:crypto';
import type { RepairStartRequest } from '#bridge/table.ts';
import { NewestText } from '#main/agents/newest-text.ts';
import { TextBatch } from '#main/agents/text-batch.ts';
import type { RepairAgentEvent, RepairRunState } from '#shared/wire/agents.ts';

export const KEPT_OUTPUT = 250_000;
/** Nobody reads faster, and a page that redraws with every line of a flood does nothing else. */
const OUTPUT_EVERY_MS = 50;

/** What is known and told of one run, from its first moment on. */
export class RepairRun {
  readonly sessionId = randomUUID();
  readonly #request: RepairStartRequest;
  readonly #push: (event: RepairAgentEvent) => void;
  readonly #stop = new AbortController();
  readonly #output = new NewestText(KEPT_OUTPUT);
  readonly #batch: TextBatch;
  #status: Exclude<RepairRunState['status'], 'idle'> = 'running';
  #exitCode: number | undefined;

  constructor(request: RepairStartRequest, push: (event: RepairAgentEvent) => void) {
    this.#request = request;
    this.#push = push;
    this.#batch = new TextBatch((text) => push({ sessionId: this.sessionId, type: 'output', text }), {
      everyMs: OUTPUT_EVERY_MS,
      most: KEPT_OUTPUT,
    });
    this.#tell();
  }

  /** Aborted once the run is stopped. */
  get stopped(): AbortSignal {
    return this.#stop.signal;
  }

  get facts(): Omit<RepairRunState, `workspace${string}`> {
    // What is told after this isn't in the output yet.
    this.#batch.flush();
    const { agent, mode, report, history = [] } = this.#request;
    return {
      status: this.#status,
      output: this.#output.text,
      sessionId: this.sessionId,
      agent,
      mode,
      report,
      history,
      ...(this.#exitCode !== undefined && { exitCode: this.#exitCode }),
    };
  }

  append(text: string): void {
    if (text === '') return;
    this.#output.add(text);
    this.#batch.add(text);
  }

  stop(): void {
    this.#status = 'stopped';
    this.#tell();
    this.#stop.abort();
  }

  /** A stopped run stays so, however its program ended. */
  end(succeeded: boolean, exitCode?: number): void {
    if (!this.stopped.aborted) this.#status = succeeded ? 'complete' : 'failed';
    this.#exitCode = exitCode;
    this.#tell();
  }

  #tell(): void {
    this.#batch.flush();
    const exitCode = this.#exitCode;
    this.#push({
      sessionId: this.sessionId,
      type: 'state',
      status: this.#status,
      ...(exitCode !== undefined && { exitCode }),
    });
  }
}
