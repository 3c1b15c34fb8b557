import type { CallEvent } from '#shared/wire/calls.ts';
import { notFound, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';
import { CallRecords, type KeptCall } from './call-records.ts';
import type { HeldCall } from './held-call.ts';
import type { Line } from './line.ts';
import { endOf } from './phone-call.ts';
import type { ScriptedLine } from './scripted/scripted-line.ts';

async function* tellEnd(call: KeptCall): AsyncGenerator<CallEvent> {
  yield endOf(call);
}

/** All phone calls: what is known of each, and those that are held now. */
export class Calls {
  readonly records: CallRecords;
  /** By their ids, until their summary is written. */
  readonly held = new Map<string, HeldCall>();
  /** Aborted when the service ends: no phone is left off the hook. */
  readonly closing = new AbortController();
  scripted: ScriptedLine | undefined;
  /** People's real phones. */
  readonly #network: Line;

  constructor(dataDir: string, network: Line) {
    this.records = new CallRecords(dataDir);
    this.#network = network;
  }

  get lines(): Line[] {
    return this.scripted ? [this.#network, this.scripted] : [this.#network];
  }

  /** While there is a script for them, nobody else can be reached. */
  lineFor = ({ conditions: { phone } }: Service): Line =>
    (phone && !phone.throughProvider && this.scripted) || this.#network;

  /** Newest first. Of those that are held now the disk may not know the latest. */
  get list(): KeptCall[] {
    const known = new Set(this.records.list.map(({ id }) => id));
    const held = [...this.held.values()].map(({ call }) => call.record);
    return [
      ...held.filter(({ id }) => !known.has(id)).toReversed(),
      ...this.records.list.map((record) => this.held.get(record.id)?.call.record ?? record),
    ];
  }

  record(id: string): KeptCall {
    const call = this.held.get(id)?.call.record ?? this.records.find(id);
    if (!call) throw notFound(say('Call not found'));
    return call;
  }

  /** Of a call that is over, its end alone. */
  events(id: string): AsyncGenerator<CallEvent> {
    return this.held.get(id)?.call.follow() ?? tellEnd(this.record(id));
  }

  /** Of one that is over already that is no fault. */
  hangUp(id: string) {
    this.record(id);
    this.held.get(id)?.hangUp();
  }

  /** One that somebody can still step into. */
  require(id: string): HeldCall {
    const held = this.held.get(id);
    if (held) return held;
    this.record(id);
    throw new Refusal(409, say('This call is over'));
  }
}
