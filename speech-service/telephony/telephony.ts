import { randomBytes } from 'node:crypto';
import type { WebSocket } from 'ws';
import { createTurns } from '#shared/utils/in-turn.ts';
import type { TwilioConfig, TwilioState } from '#shared/wire/telephony.ts';
import { type CallOrder, isLast, type Leg, type LegState, type Line, type LineLack } from '../calls/line.ts';
import { maskNumber } from '../calls/mask-number.ts';
import type { Environment } from '../outside/environment.ts';
import type { Secrets } from '../outside/secrets.ts';
import type { Journal } from '../state/journal.ts';
import type { Preferences } from '../state/preferences.ts';
import { Gateway, type Webhook, type WebhookAnswer } from './gateway.ts';
import { greet, type SpeakForPhone } from './greet.ts';
import { connectTo, END_CALL, refuseCaller } from './orders.ts';
import { PhoneLeg } from './phone-leg.ts';
import { DETECTION_SECONDS, Provider, RING_SECONDS } from './provider.ts';
import { RecentCalls } from './recent-calls.ts';
import { LONGEST_GREETING, refuse, TelephonySetup } from './setup.ts';
import { isSigned } from './signature.ts';

const VOICE = '/voice';
const ANSWERED = '/answered/';
const PROGRESS = '/progress/';
const SOUND = '/sound/';

const MOST_CALLS = 4;
/** A call that somebody else has begun ends after an hour. */
const LONGEST_INCOMING_S = 3600;
/** So long the provider may take for its next step. */
const STEP_S = 15;
const SOUND_END_S = 2;
const RETRY_MS = 5000;

const DONE: WebhookAnswer = { status: 204 };

const ENDS: Readonly<Record<string, LegState>> = {
  completed: { name: 'ended' },
  canceled: { name: 'ended' },
  busy: { name: 'busy' },
  'no-answer': { name: 'no_answer' },
  failed: { name: 'failed', reason: 'This number could not be reached' },
};

const newSecret = () => randomBytes(24).toString('base64url');

interface Parts {
  address: string;
  port: number;
  dataDir: string;
  preferences: Preferences;
  secrets: Secrets;
  environment: Environment;
  journal: Journal;
}

interface Outgoing {
  leg: PhoneLeg;
  /** The provider's requests find their way here. */
  reached?: true;
  answered?: true;
  maxSeconds: number;
}

/** Phone calls through the provider, by which people outside can be called and can call. */
export class Telephony implements Line {
  readonly setup: TelephonySetup;
  readonly #provider: Provider;
  readonly #gateway: Gateway;
  readonly #recent: RecentCalls;
  readonly #journal: Journal;
  readonly #inTurn = createTurns();
  readonly #legs = new Set<PhoneLeg>();
  readonly #outgoing = new Map<string, Outgoing>();
  /** Each opens one socket, for the call that it was announced for. */
  readonly #tickets = new Map<string, (socket: WebSocket) => void>();
  #answer: (leg: Leg) => boolean = () => false;
  #speak: SpeakForPhone = () => Promise.reject(new Error('The service is still starting'));
  #greets = () => true;

  constructor({ address, port, dataDir, preferences, secrets, environment, journal }: Parts) {
    this.setup = new TelephonySetup(preferences, secrets);
    this.#provider = new Provider(address, environment);
    this.#recent = new RecentCalls(dataDir);
    this.#journal = journal;
    this.#gateway = new Gateway(port, { answer: this.#hear, admit: this.#admit });
  }

  /** Calls that were on stay on. `greets` tells whether callers hear the greeting, which `speak` says. */
  async start(speak: SpeakForPhone, greets: () => boolean) {
    this.#speak = speak;
    this.#greets = greets;
    await this.#recent.endAll().catch(this.#noteFault);
    if (this.setup.choices.enabled) await this.#gateway.open().catch(this.#openLater);
  }

  /** The program that holds the port, such as the last run of this one, may end soon. */
  #openLater = (error: unknown) => {
    this.#noteFault(error);
    const retry = () => {
      if (this.#gateway.running || !this.setup.choices.enabled) clearInterval(again);
      else this.#gateway.open().catch(() => {});
    };
    const again = setInterval(retry, RETRY_MS).unref();
  };

  /** Whoever is called must not be left with a phone that rings for nobody. */
  async stop() {
    this.#gateway.close();
    await Promise.all([...this.#legs].map((leg) => leg.leave({ name: 'ended' }, 'error')));
    await this.#recent.written();
  }

  describe(): TwilioState {
    const { enabled, account_sid, public_base_url, voice_id, engine, greeting } = this.setup.choices;
    const { running, target, host, port } = this.#gateway;
    return {
      enabled,
      account_sid,
      has_auth_token: this.setup.token !== '',
      public_base_url,
      webhook_url: public_base_url && public_base_url + VOICE,
      voice_id,
      engine,
      greeting,
      missing: this.setup.missing(this.#greets()),
      limits: { max_greeting_chars: LONGEST_GREETING },
      listener: { running, tunnel_target: target, host, preferred_port: port },
      calls: { active: this.#legs.size, max_concurrent: MOST_CALLS, recent: this.#recent.list },
    };
  }

  configure = (change: TwilioConfig): Promise<TwilioState> =>
    this.#inTurn(async () => {
      const judged = this.setup.judge(change, this.#greets());
      const ran = this.#gateway.running;
      if (change.enabled)
        await this.#gateway.open().catch((error: unknown) => {
          this.#noteFault(error);
          throw refuse({ code: 'listener_failed' });
        });
      try {
        await this.setup.save(judged);
      } catch (error) {
        if (!ran) this.#gateway.close();
        throw error;
      }
      if (!judged.next.enabled) void this.stop();
      return this.describe();
    });

  answerWith(answer: (leg: Leg) => boolean) {
    this.#answer = answer;
  }

  lacks(): LineLack[] {
    const { account_sid, public_base_url, enabled } = this.setup.choices;
    const lacks: LineLack[] = [];
    if (!account_sid || !this.setup.token)
      lacks.push({ id: 'credentials', detail: 'Connect your Twilio account first' });
    if (!public_base_url) lacks.push({ id: 'tunnel', detail: 'Save the address of your tunnel first' });
    else if (!enabled) lacks.push({ id: 'tunnel', detail: 'Turn on calls first' });
    else if (!this.#gateway.running)
      lacks.push({ id: 'tunnel', detail: `Calls are on, but port ${this.#gateway.port} could not be opened for them` });
    return lacks;
  }

  dial(order: CallOrder, signal: AbortSignal): Leg {
    const leg = new PhoneLeg(order.to);
    const [lack] = this.lacks();
    const reason = lack?.detail ?? (this.#legs.size >= MOST_CALLS ? 'All lines are in use' : undefined);
    if (reason) {
      leg.become({ name: 'failed', reason });
      return leg;
    }
    this.#keep(leg);
    signal.addEventListener('abort', leg.hangUp, { once: true });
    void this.#ring(leg, order);
    return leg;
  }

  get #account() {
    return { sid: this.setup.choices.account_sid, token: this.setup.token };
  }

  #noteFault = (error: unknown) => this.#journal.write(`Phone calls: ${String(error)}`);

  #keep(leg: PhoneLeg) {
    this.#legs.add(leg);
    leg.watch((state) => isLast(state) && this.#legs.delete(leg));
  }

  async #ring(leg: PhoneLeg, order: CallOrder) {
    const id = newSecret();
    const account = this.#account;
    const { public_base_url: base } = this.setup.choices;
    const call: Outgoing = { leg, maxSeconds: order.maxSeconds };
    this.#outgoing.set(id, call);
    const ordered = this.#provider.order(account, order, {
      answered: base + ANSWERED + id,
      progress: base + PROGRESS + id,
    });
    // Whoever hangs up before the provider has answered waits for its answer: only then there is a call to end.
    leg.disconnect = async () => this.#provider.end(account, await ordered);
    leg.watch((state) => isLast(state) && this.#outgoing.delete(id));
    try {
      await ordered;
      if (!call.reached && !leg.leaving)
        leg.within(STEP_S, {
          name: 'failed',
          reason: 'The phone provider cannot reach this computer. Check that your tunnel runs at the saved address',
        });
    } catch (error) {
      leg.become({ name: 'failed', reason: (error as Error).message.replaceAll(order.to, maskNumber(order.to)) });
    }
  }

  #hear = async ({ path, fields, signature }: Webhook): Promise<WebhookAnswer> => {
    const { public_base_url } = this.setup.choices;
    const field = (name: string) => fields.get(name) ?? '';
    if (!isSigned(signature, public_base_url + path, fields, this.setup.token)) {
      this.#recent.refuse(maskNumber(field('From')), 'rejected_signature');
      return { status: 403 };
    }
    if (path === VOICE) return await this.#takeCaller(field('CallSid'), field('From'));
    if (path.startsWith(ANSWERED)) return this.#takeAnswer(path.slice(ANSWERED.length), field('AnsweredBy'));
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
    const { voice_id, engine, greeting } = this.setup.choices;
    const refusal = this.#legs.size >= MOST_CALLS ? 'busy' : this.#greets() && !greeting.trim() ? 'error' : undefined;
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
      if (name !== 'answered' || this.#answer(leg)) return;
      void greet(leg, { text: greeting, voice_id, engine }, this.#speak);
    });
    return this.#connect(leg, 'person', LONGEST_INCOMING_S);
  }

  #takeAnswer(id: string, by: string): WebhookAnswer {
    const call = this.#outgoing.get(id);
    if (!call || call.answered || call.leg.leaving) return { status: 200, orders: END_CALL };
    if (by === 'fax') {
      call.leg.become({ name: 'failed', reason: 'A fax machine has answered' });
      return { status: 200, orders: END_CALL };
    }
    call.reached = call.answered = true;
    return this.#connect(call.leg, by.startsWith('machine') ? 'voicemail' : 'person', call.maxSeconds);
  }

  /** Has the provider open the socket for the sound of a call. */
  #connect(leg: PhoneLeg, by: 'person' | 'voicemail', maxSeconds: number): WebhookAnswer {
    const ticket = newSecret();
    this.#tickets.set(ticket, (socket) =>
      leg.connect(socket, by, () => leg.within(maxSeconds, { name: 'ended' }, 'time_limit')),
    );
    leg.within(STEP_S, { name: 'failed', reason: 'The sound of the call never arrived' });
    leg.watch((state) => isLast(state) && this.#tickets.delete(ticket));
    const { public_base_url } = this.setup.choices;
    return { status: 200, orders: connectTo(public_base_url.replace('https:', 'wss:') + SOUND + ticket) };
  }

  #admit = (path: string) => {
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
      if (!end) void this.#provider.end(this.#account, sid).catch(this.#noteFault);
      return DONE;
    }
    call.reached = true;
    // Its sound tells how an answered call has ended, and may do so a moment later.
    if (end && call.answered) call.leg.within(SOUND_END_S, end);
    else if (end) call.leg.become(end);
    else if (!call.answered) {
      call.leg.within(RING_SECONDS + DETECTION_SECONDS + STEP_S, { name: 'no_answer' });
      if (status === 'ringing') call.leg.become({ name: 'ringing' });
    }
    return DONE;
  }
}
