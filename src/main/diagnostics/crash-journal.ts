import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { isDumpEnd, isDumpHeader, nativeCrashExcerpt } from '#shared/utils/crash-report.ts';
import { scrubText } from '#shared/utils/scrub.ts';
import { ifSound, soundList, usually } from '#shared/utils/stored.ts';
import type { CrashContext, CrashRecord } from '#shared/wire/backend.ts';
import { crashContext, parseCrashContext } from './crash-context.ts';

const MAX_RECORDS = 3;
const MAX_LINES = 40;
const MAX_LINE_CHARS = 4096;
const MAX_DUMP_LINES = 2000;
/** The backend found its port taken, or a debugger ended it. */
const NOT_A_CRASH = [78, 0x40010004];

const finite = v.pipe(v.number(), v.finite());
const crashRecord = v.object({
  timestamp: finite,
  version: v.string(),
  exitCode: v.nullable(v.pipe(v.number(), v.integer())),
  signal: v.nullable(v.string()),
  uptimeMs: finite,
  logTail: v.array(
    v.pipe(
      v.string(),
      v.transform((line) => scrubText(line)),
    ),
  ),
  context: ifSound(crashContext),
  acknowledged: usually(v.boolean(), false),
});

/** Remembers the last crashes of the backend, so that they can be explained after a restart of the application too. */
export class CrashJournal {
  readonly #file: JsonFile<CrashRecord[] | undefined>;
  readonly #version: string;
  readonly #onCrash: (record: CrashRecord) => void;
  #records: CrashRecord[];
  /** The fault dump of the running process, as far as it has printed one. */
  #dump: string[] = [];
  #capturing = false;
  /** Outlives the dump's start, because the dump follows the announcement. */
  #announced: { context: CrashContext; at: number } | undefined;

  constructor(path: string, version: string, onCrash: (record: CrashRecord) => void = () => {}) {
    this.#file = hostFile(path, soundList(crashRecord));
    this.#version = version;
    this.#onCrash = onCrash;
    this.#records = readRecords(this.#file, version);
  }

  /** A new backend process starts. */
  startProcess(): void {
    this.#announced = undefined;
    this.#dump = [];
    this.#capturing = false;
  }

  /** Takes one line of the running process's error output. */
  captureLine(line: string): void {
    const context = parseCrashContext(line);
    if (context) {
      this.#announced = { context, at: Date.now() };
      return;
    }
    if (isDumpHeader(line)) {
      this.#dump = [];
      this.#capturing = true;
    }
    if (isDumpEnd(line)) this.#capturing = false;
    if (this.#capturing && this.#dump.length < MAX_DUMP_LINES)
      this.#dump.push(scrubText(line).slice(0, MAX_LINE_CHARS));
  }

  /** Stores how the process ended; undefined when that was no crash. */
  record(
    exitCode: number | null,
    signal: string | null,
    uptimeMs: number,
    logLines: readonly string[],
    exitTime = Date.now(),
  ): CrashRecord | undefined {
    const lines = logLines.map(scrubText);
    const excerpt = nativeCrashExcerpt(this.#dump.join('\n'));
    const announced = this.#announced;
    this.#dump = [];
    this.#capturing = false;
    this.#announced = undefined;
    if (exitCode !== null && NOT_A_CRASH.includes(exitCode)) return undefined;

    const record: CrashRecord = {
      timestamp: Date.now(),
      version: this.#version,
      exitCode,
      signal,
      uptimeMs: Math.max(0, uptimeMs),
      logTail: excerpt
        ? excerpt
            .split('\n')
            .slice(0, MAX_LINES)
            .map((line) => line.slice(0, MAX_LINE_CHARS))
        : lines.slice(-MAX_LINES).map((line) => line.slice(-MAX_LINE_CHARS)),
      ...(announced && {
        context: {
          ...announced.context,
          seconds_before_exit: Math.max(0, Math.round((exitTime - announced.at) / 1000)),
        },
      }),
      acknowledged: false,
    };
    this.#records = [record, ...this.#records].slice(0, MAX_RECORDS);
    this.#store();
    this.#onCrash(record);
    return record;
  }

  latest(): CrashRecord | undefined {
    return this.#records[0];
  }

  all(): readonly CrashRecord[] {
    return this.#records;
  }

  /** The user has seen the newest crash. */
  acknowledgeLatest(): CrashRecord | undefined {
    const latest = this.#records[0];
    if (latest && !latest.acknowledged) {
      latest.acknowledged = true;
      this.#store();
    }
    return latest;
  }

  /** A journal that cannot be written still serves this session. */
  #store(): void {
    try {
      this.#file.writeNow(this.#records);
    } catch {}
  }
}

/** Crashes of another version say nothing about this one. */
function readRecords(file: JsonFile<CrashRecord[] | undefined>, version: string): CrashRecord[] {
  try {
    return (file.read() ?? []).filter((record) => record.version === version).slice(0, MAX_RECORDS);
  } catch {
    return [];
  }
}
