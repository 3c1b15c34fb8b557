import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { growing, soundEntries } from '#shared/utils/stored.ts';
import type { RecentCall, RecentCallOutcome } from '#shared/wire/telephony.ts';
import { phrase } from '../texts.ts';

const entry = growing({
  /** The provider's own name for the call. */
  sid: v.string(),
  started_at: v.number(),
  call: v.string(),
  outcome: v.string(),
  audio_seconds: v.number(),
});
type Entry = v.InferOutput<typeof entry>;

const SHOWN = 20;
/** Strangers who knock must not push the real calls out of the list. */
const REFUSED_SHOWN = 5;
/** So long a call is known again, should its request be sent a second time. */
const KEPT = 1000;

const now = () => Math.floor(Date.now() / 1000);

/** Who has phoned, and what became of it. */
export class RecentCalls {
  readonly #file: JsonFile<Entry[]>;
  #refused: RecentCall[] = [];
  /** Known at once, before the disk has them. */
  readonly #begun = new Set<string>();

  constructor(dataDir: string) {
    this.#file = new JsonFile(join(dataDir, 'calls', 'callers.json'), [], soundEntries(entry), {
      holds: phrase('recent callers'),
      mode: 0o600,
    });
  }

  get list(): RecentCall[] {
    const calls = this.#file.value
      .slice(0, SHOWN)
      .map(({ started_at, call, outcome, audio_seconds }) => ({ started_at, call, outcome, audio_seconds }));
    return [...calls, ...this.#refused].toSorted((a, b) => b.started_at - a.started_at);
  }

  has = (sid: string) => this.#begun.has(sid) || this.#file.value.some((entry) => entry.sid === sid);

  begin(sid: string, call: string, outcome: RecentCallOutcome = 'in_progress') {
    this.#begun.add(sid);
    return this.#file.change((before) =>
      [{ sid, started_at: now(), call, outcome, audio_seconds: 0 }, ...before].slice(0, KEPT),
    );
  }

  end = (sid: string, outcome: RecentCallOutcome, seconds: number) =>
    this.#file.change((before) =>
      before.map((entry) =>
        entry.sid === sid ? { ...entry, outcome, audio_seconds: Math.round(seconds * 10) / 10 } : entry,
      ),
    );

  /** Settles once all that was told until now is on the disk. */
  written = () => this.#file.change((list) => list);

  /** The last run of the service has taken these calls with it. */
  endAll = () =>
    this.#file.change((before) =>
      before.some(({ outcome }) => outcome === 'in_progress')
        ? before.map((entry) => (entry.outcome === 'in_progress' ? { ...entry, outcome: 'error' } : entry))
        : before,
    );

  refuse(call: string, outcome: RecentCallOutcome) {
    this.#refused = [{ started_at: now(), call, outcome, audio_seconds: 0 }, ...this.#refused].slice(0, REFUSED_SHOWN);
  }
}
