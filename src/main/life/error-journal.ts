import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { scrubText } from '#shared/utils/scrub.ts';
import { withoutFileNames } from '#shared/utils/without-file-names.ts';
import { growing, soundList } from '#shared/utils/stored.ts';

const errorRecord = growing({
  at: v.string(),
  version: v.string(),
  origin: v.picklist(['uncaughtException', 'unhandledRejection']),
  detail: v.string(),
});
type ErrorRecord = v.InferOutput<typeof errorRecord>;
type Origin = ErrorRecord['origin'];

const MAX_RECORDS = 20;
const MAX_DETAIL = 20_000;

function detailOf(failure: unknown): string {
  if (failure instanceof Error) {
    const { stack, name, message, cause } = failure;
    // What a program of ours has said before its end.
    return [stack || `${name}: ${message}`, ...(typeof cause === 'string' && cause ? [cause] : [])].join('\n');
  }
  try {
    return JSON.stringify(failure) ?? String(failure);
  } catch {
    return String(failure);
  }
}

/**
 * Keeps the host's own failures on disk, so that a crash which takes the window down can still be explained at the
 * next start. Keeping them must never get in the way: each of its own errors is swallowed.
 */
export class MainErrorJournal {
  readonly path: string;
  readonly #file: JsonFile<ErrorRecord[] | undefined>;
  readonly #version: string;
  #records: ErrorRecord[] = [];

  constructor(file: string, version: string) {
    this.path = file;
    this.#file = hostFile(file, soundList(errorRecord));
    this.#version = version;
    try {
      this.#records = (this.#file.read() ?? []).slice(-MAX_RECORDS);
    } catch {
      // One that cannot be read makes room for a new one.
    }
  }

  record(failure: unknown, origin: Origin, now = new Date()): void {
    try {
      const detail = scrubText(withoutFileNames(detailOf(failure))).slice(0, MAX_DETAIL);
      const record = { at: now.toISOString(), version: this.#version, origin, detail };
      this.#records = [...this.#records, record].slice(-MAX_RECORDS);
      this.#file.writeNow(this.#records);
    } catch {
      // The next failure tries the file again.
    }
  }

  recent(limit = 5): string {
    const records = limit > 0 ? this.#records.slice(-limit) : [];
    return records.map(({ at, origin, detail }) => `[${at}] ${origin}\n${detail}`).join('\n\n');
  }
}

/** An uncaught exception still ends the process; a background failure is kept and reported, and the host stays up. */
export function installMainProcessErrorHandlers(journal: MainErrorJournal): () => void {
  const uncaught = (error: Error, origin: Origin) => journal.record(error, origin);
  const rejected = (reason: unknown) => {
    journal.record(reason, 'unhandledRejection');
    console.error('[main] Background operation rejected', reason);
  };
  process.on('uncaughtExceptionMonitor', uncaught);
  process.on('unhandledRejection', rejected);
  return () => {
    process.off('uncaughtExceptionMonitor', uncaught);
    process.off('unhandledRejection', rejected);
  };
}

/** For work that nobody waits for: its failure is kept under a name that says what it was. */
export function observeMainProcessTask(task: Promise<unknown>, journal: MainErrorJournal, label: string): void {
  task.catch((failure: unknown) => {
    const message = failure instanceof Error ? failure.message : String(failure);
    const error = new Error(`${label}: ${message}`, { cause: failure });
    journal.record(error, 'unhandledRejection');
    console.error(`[main] ${label}`, failure);
  });
}
