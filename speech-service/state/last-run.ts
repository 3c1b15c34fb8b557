import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';
import type { LastRunRecord } from '#shared/wire/system-info.ts';
import { VERSION } from '../version.ts';
import type { Journal } from './journal.ts';

const mark = v.object({ version: v.string(), started: v.number() });

/** A mark on disk for as long as the service runs: finding one at the start means that the last run broke down. */
export class LastRun {
  crash: LastRunRecord | undefined;
  acknowledged = false;
  readonly #mark: string;

  constructor(dataDir: string, journal: Journal) {
    this.#mark = join(dataDir, 'running.json');
    const found = readJson(this.#mark, mark);
    // No mark, or a torn one: nothing to tell.
    if (!found) return;
    const { version, started } = found;
    const lastSeen = journal.lastWrite ?? started;
    this.crash = {
      detected_at: Date.now() / 1000,
      version,
      uptime_hint_s: Math.max(0, Math.round((lastSeen - started) / 1000)),
      log_tail: journal.lastLines(40),
      last_activity: null,
    };
  }

  begin() {
    try {
      writeFileSync(
        this.#mark,
        JSON.stringify({ version: VERSION, started: Date.now() } satisfies v.InferOutput<typeof mark>),
      );
    } catch {
      // With a full disk there is still everything to hear.
    }
  }

  end() {
    try {
      rmSync(this.#mark, { force: true });
    } catch {
      // On a protected disk it stays.
    }
  }
}
