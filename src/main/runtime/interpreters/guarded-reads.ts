import { setTimeout as sleep } from 'node:timers/promises';
import type { PythonDiscovery } from '#shared/wire/python-runtime.ts';

type Warning = PythonDiscovery['warnings'][number];

const MAX_WARNINGS = 100;

/** A limit was reached: the search ends with what it has found. */
export class ScanStopped extends Error {}

/** Reads of a disk that may be slow, damaged or closed to this user: none of that ends a search but the time. */
export class GuardedReads {
  readonly warnings: Warning[] = [];
  partial = false;
  readonly #deadline: number;
  readonly #ended = new AbortController();
  readonly #late: Promise<'late'>;

  constructor(milliseconds: number) {
    this.#deadline = performance.now() + milliseconds;
    this.#late = sleep(milliseconds, 'late' as const, { signal: this.#ended.signal }).catch(() => 'late');
  }

  /** Undefined: there is nothing to read. */
  async read<Value>(path: string, operation: () => Promise<Value>): Promise<Value | undefined> {
    if (performance.now() >= this.#deadline) this.stop(path);
    const reading = operation().then(
      (value) => ({ value }),
      (error: NodeJS.ErrnoException) => ({ error }),
    );
    const result = await Promise.race([reading, this.#late]);
    if (result === 'late') return this.stop(path);
    if ('value' in result) return result.value;
    const { code } = result.error;
    if (code === 'ENOENT' || code === 'ENOTDIR') return undefined;
    this.warn(path, code === 'EACCES' || code === 'EPERM' ? 'permission_denied' : 'read_error');
    return undefined;
  }

  warn(path: string, reason: Warning['reason']): void {
    this.partial = true;
    const told = this.warnings.some((warning) => warning.path === path && warning.reason === reason);
    if (!told && this.warnings.length < MAX_WARNINGS) this.warnings.push({ path, reason });
  }

  stop(path: string): never {
    this.warn(path, 'scan_limit');
    throw new ScanStopped();
  }

  end(): void {
    this.#ended.abort();
  }
}
