import { join } from 'node:path';
import { JsonFile, listOf } from '#node/files/json-file.ts';
import type { CallRecord } from '#shared/wire/calls.ts';

/** More than anybody can be shown. */
const KEPT = 200;

type Listed = Pick<CallRecord, 'id' | 'status' | 'direction' | 'to_masked' | 'brief'>;

const soundCalls = listOf<Listed>({
  id: ['string'],
  status: ['string'],
  direction: ['string'],
  to_masked: ['string'],
  brief: ['string'],
});

/** Every call, newest first, with what was said. The numbers themselves are never written down. */
export class CallRecords {
  readonly #file: JsonFile<CallRecord[]>;

  constructor(dataDir: string) {
    this.#file = new JsonFile<CallRecord[]>(
      join(dataDir, 'calls', 'calls.json'),
      [],
      (value) => soundCalls(value) as CallRecord[] | undefined,
      { holds: 'calls', mode: 0o600 },
    );
  }

  get list(): readonly CallRecord[] {
    return this.#file.value;
  }

  find = (id: string) => this.list.find((call) => call.id === id);

  /** Settles once all is on the disk that was to be saved. */
  written = () => this.#file.change((list) => list);

  /** Calls that are not in the list yet come first. */
  save(...changed: readonly CallRecord[]): Promise<void> {
    return this.#file.change((list) => {
      const known = new Set(list.map(({ id }) => id));
      const later = new Map(changed.map((call) => [call.id, call]));
      return [...changed.filter(({ id }) => !known.has(id)), ...list.map((call) => later.get(call.id) ?? call)].slice(
        0,
        KEPT,
      );
    });
  }
}
