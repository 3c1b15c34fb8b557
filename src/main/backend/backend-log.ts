import type { Readable } from 'node:stream';
import { cleanLine } from './log-tail.ts';

const RING_LINES = 200;
/** A line that never ends is cut here. */
const MAX_LINE = 65_536;
/** How a pipe ends when the process at its other end does. */
const EXPECTED_PIPE_ENDS = new Set(['EPIPE', 'ECONNRESET', 'ERR_STREAM_PREMATURE_CLOSE']);

export type Stream = 'out' | 'err';
type LineListener = (line: string, stream: Stream) => void;

const keep = (ring: string[], line: string) => {
  ring.push(line);
  if (ring.length > RING_LINES) ring.shift();
};

/** The last lines of the supervisor and of the backend's process, cleaned of secrets before anything keeps them. */
export class BackendLog {
  /** Everything, across attempts. */
  readonly all: string[] = [];
  /** What the process of this attempt printed: both streams, and the error stream alone. */
  #output: string[] = [];
  #errors: string[] = [];
  #lastOutputAt: number | undefined;
  readonly #listeners = new Set<LineListener>();

  /** Hears every line that is kept. */
  onLine(listener: LineListener): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  get output(): readonly string[] {
    return this.#output;
  }
  get errors(): readonly string[] {
    return this.#errors;
  }
  get lastOutputAt(): number | undefined {
    return this.#lastOutputAt;
  }

  /** Before something that has nothing to do with the lines so far. */
  clear(): void {
    this.all.length = 0;
    this.startAttempt();
  }

  startAttempt(): void {
    this.#output = [];
    this.#errors = [];
    this.#lastOutputAt = undefined;
  }

  /** Warnings of a start that went well say nothing about a later crash. */
  forgetErrors(): void {
    this.#errors = [];
  }

  /** A line of the supervisor's own. */
  note(text: string, stream: Stream = 'out'): void {
    this.#add(text, stream);
  }

  /** A line of the backend's process. Gives it back as it was kept, or nothing when nothing was left of it. */
  addOutput(text: string, stream: Stream): string | undefined {
    const line = this.#add(text, stream);
    if (line === undefined) return undefined;
    this.#lastOutputAt = Date.now();
    keep(this.#output, line);
    if (stream === 'err') keep(this.#errors, line);
    return line;
  }

  #add(text: string, stream: Stream): string | undefined {
    const line = cleanLine(text);
    if (line === '') return undefined;
    keep(this.all, line);
    (stream === 'err' ? console.error : console.log)(`[backend] ${line}`);
    for (const tell of this.#listeners) tell(line, stream);
    return line;
  }
}

/** Hands over each finished line, and at the end of the stream what was left unfinished. */
export function readLines(readable: Readable, onLine: (line: string) => void, onFailure: (error: Error) => void): void {
  let rest = '';
  const flush = () => {
    if (rest) onLine(rest);
    rest = '';
  };
  readable.setEncoding('utf8');
  readable.on('data', (text: string) => {
    const lines = (rest + text).split(/[\r\n]+/);
    rest = lines.pop() ?? '';
    for (const line of lines) if (line) onLine(line);
    if (rest.length > MAX_LINE) flush();
  });
  readable.on('end', flush);
  readable.on('error', (error: NodeJS.ErrnoException) => {
    flush();
    if (!EXPECTED_PIPE_ENDS.has(error.code ?? '')) onFailure(error);
  });
}
