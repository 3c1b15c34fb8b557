/*
 * Keeps the state of one call and tells its news to whoever follows it. Each change replaces the
 * record and hands it to the save function; news is appended to a list that every follower reads
 * at its own pace. A follower first gets the present state and then the later news, until the
 * conclusion has been told. Ending sets the status and duration, while the outcome and summary
 * come later and close the stream.
 */
import { withoutMarks } from '#shared/utils/held-together.ts';
import { toThousandths } from '#shared/utils/to-thousandths.ts';
import type { CallAgentState, CallEnd, CallEvent, CallLine, CallSpeaker, CallStatus } from '#shared/wire/calls.ts';
import type { KeptCall } from './call-records.ts';
import type { Conclusion } from './conclude-call.ts';

const now = () => Date.now() / 1000;

export const endOf = (call: KeptCall): CallEvent => {
  const { status, duration_s, ended_at } = call;
  return { type: 'ended', call, status, duration_s, ended_at };
};

/** One phone call, from its order to its summary: what is known of it, and who follows that. */
export class PhoneCall {
  readonly #save: (record: KeptCall) => void;
  readonly #waiting = new Set<() => void>();
  /** What is still being said or understood, which may come otherwise. */
  readonly #unsettled = new Map<CallSpeaker, CallLine>();
  #record: KeptCall;
  #agent: CallAgentState = 'listening';
  #told: CallEvent[] = [];
  #complete = false;

  constructor(record: KeptCall, save: (record: KeptCall) => void) {
    this.#record = record;
    this.#save = save;
    save(record);
  }

  get record(): Readonly<KeptCall> {
    return this.#record;
  }

  get id(): string {
    return this.#record.id;
  }

  get lines(): readonly CallLine[] {
    return this.#record.transcript ?? [];
  }

  get isOver(): boolean {
    return this.#record.ended_at !== null;
  }

  get takeover(): boolean {
    return this.#record.takeover === true;
  }

  /** Seconds since it was answered. */
  get seconds(): number {
    const { started_at } = this.#record;
    return typeof started_at === 'number' ? toThousandths(now() - started_at) : 0;
  }

  ring() {
    this.#become('ringing');
  }

  answer() {
    this.#change({ started_at: now() });
    this.#become('in_progress');
  }

  #become(status: CallStatus) {
    this.#change({ status });
    this.#tell({ type: 'status', status });
  }

  setAgent(state: CallAgentState) {
    if (this.isOver || this.#agent === state) return;
    this.#agent = state;
    this.#tellAgent();
  }

  setTakeover(takeover: boolean) {
    this.#change({ takeover });
    this.#tellAgent();
  }

  /** A line as far as it is known; without text it comes to nothing. */
  draft(speaker: CallSpeaker, text: string, t: number) {
    // An empty draft takes back the one told before; where there was none, there is nothing to
    // tell.
    if (!text && !this.#unsettled.has(speaker)) return;
    const line = { speaker, text, t, final: false };
    if (text) this.#unsettled.set(speaker, line);
    else this.#unsettled.delete(speaker);
    this.#tell({ type: 'transcript', ...line });
  }

  /** A line that was said. */
  say(speaker: CallSpeaker, text: string, t: number) {
    this.#unsettled.delete(speaker);
    // Lines may be finished out of order: one begun at 3 seconds but written down after one from 5
    // still goes before it. Equal times keep the order in which they came.
    this.#change({ transcript: [...this.lines, { speaker, text, t }].toSorted((one, other) => one.t - other.t) });
    this.#tell({ type: 'transcript', speaker, text, t, final: true });
  }

  end(status: CallEnd) {
    if (this.isOver) return;
    // A call that nobody answered has no started_at and lasted 0 seconds.
    const duration_s = this.#record.started_at === undefined ? 0 : this.seconds;
    this.#change({ status, ended_at: now(), duration_s, takeover: false });
    this.#tell({ type: 'status', status });
  }

  /** What came of it; with that all is told. */
  conclude({ outcome, summary }: Conclusion) {
    this.#change({ outcome, summary: withoutMarks(summary) });
    this.#tell({ type: 'outcome', outcome, summary });
    this.#complete = true;
    this.#tell(endOf(this.#record));
  }

  /** Begins with all that holds now, so that nobody misses what was said before they listened. */
  async *follow(): AsyncGenerator<CallEvent> {
    // Noted in the same step as the present state, before the first yield: what is told while that
    // state is being read comes after it, neither lost nor told twice.
    let heard = this.#told.length;
    yield* this.#present();
    for (;;) {
      while (heard < this.#told.length) yield this.#told[heard++]!;
      if (this.#complete) return;
      // Nothing is awaited between the last look at the list and this, so no news can slip in
      // unnoticed.
      await new Promise<void>((resolve) => this.#waiting.add(resolve));
    }
  }

  #present(): CallEvent[] {
    const { status } = this.#record;
    if (this.#complete) return [endOf(this.#record)];
    return [
      { type: 'status', status },
      ...this.lines.map((line) => ({ type: 'transcript' as const, ...line, final: true })),
      ...[...this.#unsettled.values()].map((line) => ({ type: 'transcript' as const, ...line, final: false })),
      ...(this.isOver ? [] : [this.#agentEvent()]),
    ];
  }

  #agentEvent = (): CallEvent => ({ type: 'agent_state', state: this.#agent, takeover: this.takeover });
  #tellAgent = () => this.#tell(this.#agentEvent());

  #tell(event: CallEvent) {
    this.#told.push(event);
    // This only resolves promises; followers run later, so those that wait again join the set
    // after it is cleared.
    for (const goOn of this.#waiting) goOn();
    this.#waiting.clear();
  }

  #change(changes: Partial<KeptCall>) {
    // A new object each time: a record handed out before stays as it was.
    this.#record = { ...this.#record, ...changes };
    this.#save(this.#record);
  }
}
