import { type ChildProcess, fork } from 'node:child_process';
import { sayPhrase } from '../texts.ts';
import type { Answer, Order, Weights } from './program.ts';

const KEPT_OUTPUT = 2000;

/** Signals with which a process dies of itself. By any other one somebody else has ended it. */
const CRASHES: readonly (string | null)[] = ['SIGSEGV', 'SIGABRT', 'SIGBUS', 'SIGILL', 'SIGFPE', 'SIGTRAP'];

/** The process is gone: `by` its own decision, a crash, or somebody else. */
export class EngineEnd extends Error {
  readonly by: 'itself' | 'crash' | 'others';

  constructor(message: string, by: EngineEnd['by']) {
    super(message);
    this.by = by;
  }
}

/** One run of the program that keeps a model loaded. Whoever asks waits for the answer before asking again. */
export class EngineProcess {
  readonly #child: ChildProcess;
  #asked: { resolve: (result: unknown) => void; reject: (error: Error) => void } | undefined;
  #output = '';
  /** Gives what it can do. */
  readonly loaded: Promise<{ follows: boolean }>;

  constructor(program: string, weights: Weights, ended: () => void) {
    this.#child = fork(program, [JSON.stringify(weights)], {
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
      execArgv: [],
    });
    this.loaded = this.#answer() as Promise<{ follows: boolean }>;
    this.#child.stderr!.setEncoding('utf8').on('data', (text: string) => {
      this.#output = (this.#output + text).slice(-KEPT_OUTPUT);
    });
    this.#child.on('message', (answer: Answer) => {
      if ('fault' in answer) this.#asked?.reject(new Error(answer.fault));
      else this.#asked?.resolve(answer.result);
    });
    const end = (how: string, by: EngineEnd['by']) => {
      ended();
      const last = this.#output.trim().split('\n').at(-1);
      this.#asked?.reject(new EngineEnd(last ? `${last} (${how})` : how, by));
    };
    // Closed only once its last words have arrived.
    this.#child.on('close', (code, signal) =>
      end(`ended with ${signal ?? code}`, signal === null ? 'itself' : CRASHES.includes(signal) ? 'crash' : 'others'),
    );
    // It couldn't even begin.
    this.#child.on('error', (error) => end(error.message, 'others'));
  }

  ask(order: Order): Promise<unknown> {
    // Where it can't be sent, the process has just ended, and says so itself.
    this.#child.send(order, () => {});
    return this.#answer().catch((error: Error) => {
      // The process doesn't know who asks.
      error.message = sayPhrase(error.message);
      throw error;
    });
  }

  #answer() {
    return new Promise<unknown>((resolve, reject) => {
      this.#asked = { resolve, reject };
    });
  }

  end() {
    this.#child.kill('SIGKILL');
  }
}
