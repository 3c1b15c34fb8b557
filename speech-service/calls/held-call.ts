/*
 * Joins one phone leg to its record and to the conversation held over it. The leg's states drive
 * everything: ringing and answered go into the record, an answer starts the conversation and the
 * timers, and the last state ends the record, then the conversation, then has a summary written.
 * Hanging up only asks the leg to end; the record changes when the leg reports it. Speaking or
 * taking over is refused once the call is over or its conversation has failed.
 */
import type { CallEnd } from '#shared/wire/calls.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';
import { concludeCall } from './conclude-call.ts';
import { Conversation, type Plan } from './conversation.ts';
import type { Leg, LegState } from './line.ts';
import type { PhoneCall } from './phone-call.ts';

/** So long before its time is over the agent says goodbye, and on a short call earlier. */
const GOODBYE_S = 25;
/**
 * Below 100 seconds this quarter counts instead: a one-minute call is hurried after 45 seconds and
 * hung up after 60, a ten-minute one after 575 and 600.
 */
const GOODBYE_SHARE = 0.25;

/** A call on the line. What happens there changes its record, and the person whose call it is can step in at any time. */
export class HeldCall {
  readonly call: PhoneCall;
  /** Settles once its summary is written. */
  readonly finished: Promise<void>;
  readonly #service: Service;
  readonly #leg: Leg;
  readonly #conversation: Conversation;
  #answeredBy: 'person' | 'voicemail' | undefined;
  #hungUp = false;
  #isTimeUp = false;
  #timers: ReturnType<typeof setTimeout>[] = [];

  constructor(service: Service, call: PhoneCall, leg: Leg, plan: Plan) {
    this.#service = service;
    this.call = call;
    this.#leg = leg;
    this.#conversation = new Conversation(service, call, leg, plan);
    this.finished = new Promise((finish) => {
      // A leg that is already answered reports so within this call, so the conversation must exist
      // before it.
      leg.watch((state) => {
        if (state.name === 'ringing') call.ring();
        else if (state.name === 'answered') this.#begin(state.by);
        else finish(this.#end(state));
      });
    });
  }

  hangUp() {
    this.#hungUp = true;
    this.#leg.hangUp();
  }

  async say(text: string) {
    if (!text) throw new Refusal(422, say('There is nothing to say in this text'));
    this.#requireLine();
    if (!this.#answeredBy) throw new Refusal(409, say('Nobody has answered yet'));
    // If the call ended meanwhile, the error is told as that refusal; any other is thrown on as it
    // is.
    await this.#conversation.say(text).catch((error: unknown) => {
      this.#requireLine();
      throw error;
    });
  }

  takeOver(enabled: boolean) {
    this.#requireLine();
    this.call.setTakeover(enabled);
    if (this.#answeredBy) this.#conversation.changeHands();
  }

  #requireLine() {
    if (this.call.isOver || this.#conversation.failure) throw new Refusal(409, say('This call is over'));
  }

  #begin(by: 'person' | 'voicemail') {
    this.#answeredBy = by;
    this.call.answer();
    const seconds = (this.call.record.max_minutes ?? 0) * 60;
    const goodbye = Math.min(GOODBYE_S, seconds * GOODBYE_SHARE);
    this.#timers = [
      setTimeout(() => this.#conversation.hurry(), (seconds - goodbye) * 1000),
      setTimeout(() => {
        this.#isTimeUp = true;
        this.#leg.hangUp();
      }, seconds * 1000),
    ];
    void this.#conversation.begin(by);
  }

  async #end(state: LegState) {
    for (const timer of this.#timers) clearTimeout(timer);
    // There is no time left for a summary: the next start says what became of it.
    if (this.#service.calls.closing.signal.aborted) return await this.#conversation.end();
    // Sets isOver first, so that say and takeOver are refused while the conversation ends and the
    // summary is written.
    this.call.end(this.#statusOf(state));
    await this.#conversation.end();
    const failure = state.name === 'failed' ? state.reason : this.#conversation.failure;
    const timeUp = this.#isTimeUp ? say('The call was cut off: its time was up.') : undefined;
    const cutOff = state.name === 'ended' ? (state.cutOff ?? timeUp) : undefined;
    const byVoicemail = this.#answeredBy === 'voicemail';
    this.call.conclude(await concludeCall(this.#service, this.call.record, { failure, cutOff, byVoicemail }));
  }

  /**
   * The network's own word goes first, then whether anybody answered. A leg that simply ended
   * unanswered is no_answer, but canceled if hangUp was called here or the leg names what cut it
   * off.
   */
  #statusOf(state: LegState): CallEnd {
    const { name } = state;
    if (name === 'busy' || name === 'no_answer' || name === 'failed') return name;
    if (this.#answeredBy) return 'completed';
    if (this.#conversation.failure) return 'failed';
    return this.#hungUp || (name === 'ended' && state.cutOff) ? 'canceled' : 'no_answer';
  }
}
