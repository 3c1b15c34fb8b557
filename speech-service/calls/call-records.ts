import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { growing, ifSound, soundEntries, usually, wholeOrNull, word } from '#shared/utils/stored.ts';
import type { CallRecord, CallSpeaker } from '#shared/wire/calls.ts';
import { phrase } from '../texts.ts';

/** More than anybody can be shown. */
const KEPT = 200;

/** A call as it is stored, and as its reader is told of it. */
const keptCall = growing({
  id: v.string(),
  status: v.string(),
  direction: word<CallRecord['direction']>(),
  to_masked: v.string(),
  brief: v.string(),
  profile_id: ifSound(v.string()),
  max_minutes: ifSound(v.number()),
  created_at: usually(v.number(), 0),
  /** When it was answered. */
  started_at: ifSound(v.number()),
  ended_at: wholeOrNull(v.number()),
  duration_s: wholeOrNull(v.number()),
  outcome: wholeOrNull(v.string()),
  summary: wholeOrNull(v.string()),
  takeover: ifSound(v.boolean()),
  transcript: ifSound(soundEntries(growing({ speaker: word<CallSpeaker>(), text: v.string(), t: v.number() }))),
});
export type KeptCall = v.InferOutput<typeof keptCall>;

/** Every call, newest first, with what was said. The numbers themselves are never written down. */
export class CallRecords {
  readonly #file: JsonFile<KeptCall[]>;

  constructor(dataDir: string) {
    this.#file = new JsonFile(join(dataDir, 'calls', 'calls.json'), [], soundEntries(keptCall), {
      holds: phrase('calls'),
      mode: 0o600,
    });
  }

  get list(): readonly KeptCall[] {
    return this.#file.value;
  }

  find = (id: string) => this.list.find((call) => call.id === id);

  /** Settles once all is on the disk that was to be saved. */
  written = () => this.#file.change((list) => list);

  /** Calls that are not in the list yet come first. */
  save(...changed: readonly KeptCall[]): Promise<void> {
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
