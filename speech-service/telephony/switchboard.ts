import { randomBytes } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { atMost } from '#node/at-most.ts';
import type { WebSocket } from 'ws';
import { type CallOrder, isLast, type Leg, type LegState } from '../calls/line.ts';
import { maskNumber } from '../calls/mask-number.ts';
import { say, phrase } from '../texts.ts';
import type { GatewayPorter, Webhook, WebhookAnswer } from './gateway.ts';
import { greet, type SpeakForPhone } from './greet.ts';
import type { OrderedCalls } from './ordered-calls.ts';
import { connectTo, END_CALL, refuseCaller } from './orders.ts';
import { PhoneLeg } from './phone-leg.ts';
import { type Account, DETECTION_SECONDS, type Provider, RING_SECONDS } from './provider.ts';
import type { RecentCalls } from './recent-calls.ts';
import type { TelephonySetup } from './setup.ts';
import { isSigned } from './signature.ts';

export const VOICE = '/voice';
const ANSWERED = '/answered/';
const PROGRESS = '/progress/';
const SOUND = '/sound/';

export const MOST_CALLS = 4;
/** A call that somebody else has begun ends after an hour. */
const LONGEST_INCOMING_S = 3600;
/** So long the provider may take for its next step. */
const STEP_S = 15;
const SOUND_END_S = 2;
/** Before a call that could not be ended is ended once more. */
const AGAIN_MS = 1000;
/** The service doesn't stay for a provider that is out of reach. */
const PATIENCE_MS = 20_000;

const DONE: WebhookAnswer = { status: 204 };

const ENDS: Readonly<Record<string, LegState>> = {
  completed: { name: 'ended' },
  canceled: { name: 'ended' },
  busy: { name: 'busy' },
  'no-answer': { name: 'no_answer' },
  failed: { name: 'failed', reason: phrase('This number could not be reached') },
};

/** Asked again, the provider would say the same: such as that the call is over. */
function isLastWord({ cause }: Error): boolean {
  const { status = 0 } = (cause ?? {}) as { status?: number };
  return status >= 400 && status < 500 && status !== 429;
}

const newSecret = () => randomBytes(24).toString('base64url');

/** What awaits whoever calls. */
export interface Reception {
  /** Talks with them, or gives that nobody does. */
  answer: (leg: Leg) => boolean;
  /** Whether all of them are to hear the greeting. */
  greets: () => boolean;
  speak: SpeakForPhone;
}

interface Parts {
  setup: TelephonySetup;
  provider: Provider;
  recent: RecentCalls;
  ordered: OrderedCalls;
  reception: Reception;
  noteFault: (error: unknown) => void;
}

interface Outgoing {
  leg: PhoneLeg;
  /** Hears the provider's own name for the call, from whatever tells it first. */
  named: (sid: string) => void;
  /** The provider's requests find their way here. */
  reached?: true;
  /** What the provider was told when somebody picked up. */
  answer?: WebhookAnswer;
  maxSeconds: number;
}

/** Joins the phones outside with whoever talks here, by the requests that the provider sends about each call. */
export class Switchboard implements GatewayPorter {
  readonly #setup: TelephonySetup;
  readonly #provider: Provider;
  readonly #recent: RecentCalls;
  readonly #ordered: OrderedCalls;
  readonly #reception: Reception;
  readonly #noteFault: (error: unknown) => void;
  readonly #legs = new Set<PhoneLeg>();
  readonly #outgoing = new Map<string, Outgoing>();
  /** Each opens one socket, for the call that it was announced for. */
  readonly #tickets = new Map<string, (socket: WebSocket) => void>();

  constructor({ setup, provider, recent, ordered, reception, noteFault }: Parts) {
    this.#setup = setup;
    this.#provider = provider;
    this.#recent = recent;
    this.#ordered = ordered;
    this.#reception = reception;
    this.#noteFault = noteFault;
  }

  get active() {
    return this.#legs.size;
  }

  /** Rings somebody, unless something is lacking for that. */
  dial(order: CallOrder, signal: AbortSignal, lack: string | undefined): Leg {
    const leg = new PhoneLeg(order.to);
    const reason = lack ?? (this.#legs.size >= MOST_CALLS ? say('All lines are in use') : undefined);
    if (reason) {
      leg.become({ name: 'failed', reason });
      return leg;
    }
    this.#keep(leg);
    signal.addEventListener('abort', leg.hangUp, { once: true });
    leg.watch((state) => isLast(state) && signal.removeEventListener('abort', leg.hangUp));
    void this.#ring(leg, order);
    return leg;
  }

  hangUpAll = async () => {
    const cutOff: LegState = { name: 'ended', cutOff: say('The call was cut off: calls were turned off.') };
    const left = Promise.all([...this.#legs].map((leg) => leg.leave(cutOff, 'error')));
    await atMost(PATIENCE_MS, left);
  };

  /** Frees the phones that the last run of the service has left ringing. */
  async endLeft() {
    const { account } = this.#setup;
    const end = (sid: string) =>
      this.#end(account, sid, isLastWord)
        .catch(this.#noteFault)
        .then(() => this.#ordered.end(sid));
    await Promise.all(this.#ordered.left.map(end));
  }

  #keep(leg: PhoneLeg) {
    this.#legs.add(leg);
    leg.watch((state) => isLast(state) && this.#legs.delete(leg));
  }

  async #ring(leg: PhoneLeg, order: CallOrder) {
    const id = newSecret();
    const { account } = this.#setup;
    const { public_base_url: base } = this.#setup.choices;
    const call: Outgoing = { leg, named: () => {}, maxSeconds: order.maxSeconds };
    this.#outgoing.set(id, call);
    const addresses = { answered: base + ANSWERED + id, progress: base + PROGRESS + id };
    const named = new Promise<string>((resolve, reject) => {
      call.named = resolve;
      this.#provider.order(account, order, addresses).then(resolve, reject);
    });
    // Whoever hangs up before the provider has named the call waits for that: only then there is one to end.
    leg.disconnect = async () => this.#end(account, await named, () => leg.over);
    leg.watch((state) => isLast(state) && this.#outgoing.delete(id));
    try {
      const sid = await named;
      this.#ordered.begin(sid).catch(this.#noteFault);
      leg.watch((state) => {
        if (isLast(state)) this.#ordered.end(sid).catch(this.#noteFault);
      });
      if (!call.reached && !leg.leaving)
        leg.within(STEP_S, {
          name: 'failed',
          reason: say(
            'The phone provider cannot reach this computer. Check that your tunnel runs at the saved address',
          ),
        });
    } catch (error) {
      this.#noteFault(error);
      leg.become({ name: 'failed', reason: (error as Error).message.replaceAll(order.to, maskNumber(order.to)) });
    }
  }

  /** No phone rings on for nobody: the provider is asked until it has ended the call, or tells that it is over. */
  async #end(account: Account, sid: string, isOver: (failure: Error) => boolean) {
    const latest = performance.now() + RING_SECONDS * 1000;
    for (;;)
      try {
        return await this.#provider.end(account, sid);
      } catch (error) {
        if (isOver(error as Error)) return;
        if (performance.now() > latest) throw error;
        this.#noteFault(error);
        await wait(AGAIN_MS, undefined, { ref: false });
      }
  }

  answer = async ({ path, fields, signature }: Webhook): Promise<WebhookAnswer> => {
    const { public_base_url } = this.#setup.choices;
    const field = (name: string) => fields.get(name) ?? '';
    if (!isSigned(signature, public_base_url + path, fields, this.#setup.token)) {
      this.#recent.refuse(maskNumber(field('From')), 'rejected_signature');
      return { status: 403 };
    }
    if (path === VOICE) return await this.#takeCaller(field('CallSid'), field('From'));
    if (path.startsWith(ANSWERED))
      return this.#takeAnswer(path.slice(ANSWERED.length), field('AnsweredBy'), field('CallSid'));
    if (path.startsWith(PROGRESS))
      return this.#follow(path.slice(PROGRESS.length), field('CallStatus'), field('CallSid'));
    return { status: 404 };
  };

  async #takeCaller(sid: string, from: string): Promise<WebhookAnswer> {
    const caller = maskNumber(from);
    // Whoever has caught a request can't send it again.
    if (!sid || this.#recent.has(sid)) {
      this.#recent.refuse(caller, 'rejected_signature');
      return { status: 403 };
    }
    const { voice_id, engine, greeting } = this.#setup.choices;
    const refusal =
      this.#legs.size >= MOST_CALLS ? 'busy' : this.#reception.greets() && !greeting.trim() ? 'error' : undefined;
    if (refusal) {
      await this.#recent.begin(sid, caller, refusal).catch(this.#noteFault);
      return { status: 200, orders: refuseCaller(refusal === 'busy' ? 'busy' : 'rejected') };
    }
    const leg = new PhoneLeg(from);
    this.#keep(leg);
    await this.#recent.begin(sid, caller).catch(this.#noteFault);
    leg.watch((state) => {
      if (isLast(state)) this.#recent.end(sid, leg.outcome, leg.heardSeconds).catch(this.#noteFault);
    });
    leg.become({ name: 'ringing' });
    leg.watch(({ name }) => {
      if (name !== 'answered' || this.#reception.answer(leg)) return;
      void greet(leg, { text: greeting, voice_id, engine }, this.#reception.speak);
    });
    return this.#connect(leg, 'person', LONGEST_INCOMING_S);
  }

  #takeAnswer(id: string, by: string, sid: string): WebhookAnswer {
    const call = this.#outgoing.get(id);
    if (!call || call.leg.connected || call.leg.leaving) return { status: 200, orders: END_CALL };
    if (by === 'fax') {
      call.leg.become({ name: 'failed', reason: say('A fax machine has answered') });
      return { status: 200, orders: END_CALL };
    }
    this.#reach(call, sid);
    // The provider asks again when the answer was lost on its way.
    return (call.answer ??= this.#connect(
      call.leg,
      by.startsWith('machine') ? 'voicemail' : 'person',
      call.maxSeconds,
    ));
  }

  #reach(call: Outgoing, sid: string) {
    call.reached = true;
    if (sid) call.named(sid);
  }

  /** Has the provider open the socket for the sound of a call. */
  #connect(leg: PhoneLeg, by: 'person' | 'voicemail', maxSeconds: number): WebhookAnswer {
    const ticket = newSecret();
    this.#tickets.set(ticket, (socket) =>
      leg.connect(socket, by, () => leg.within(maxSeconds, { name: 'ended' }, 'time_limit')),
    );
    leg.within(STEP_S, { name: 'failed', reason: say('The sound of the call never arrived') });
    leg.watch((state) => isLast(state) && this.#tickets.delete(ticket));
    const { public_base_url } = this.#setup.choices;
    return { status: 200, orders: connectTo(public_base_url.replace('https:', 'wss:') + SOUND + ticket) };
  }

  admit = (path: string) => {
    const ticket = path.startsWith(SOUND) ? path.slice(SOUND.length) : '';
    const take = this.#tickets.get(ticket);
    this.#tickets.delete(ticket);
    if (!take) this.#recent.refuse(maskNumber(''), 'rejected_stream');
    return take;
  };

  /** What becomes of a call that was ordered. */
  #follow(id: string, status: string, sid: string): WebhookAnswer {
    const call = this.#outgoing.get(id);
    const end = ENDS[status];
    if (!call) {
      // Nobody would talk with whoever answers: the service was started anew meanwhile, or the order went astray.
      if (!end) void this.#provider.end(this.#setup.account, sid).catch(this.#noteFault);
      return DONE;
    }
    this.#reach(call, sid);
    // Its sound tells how an answered call has ended, and may do so a moment later.
    if (end && call.answer) call.leg.within(SOUND_END_S, end);
    else if (end) call.leg.become(end);
    else if (!call.answer) {
      call.leg.within(RING_SECONDS + DETECTION_SECONDS + STEP_S, { name: 'no_answer' });
      if (status === 'ringing') call.leg.become({ name: 'ringing' });
    }
    return DONE;
  }
}
