/*
 * Joins the phone settings, the port that the provider calls, the switchboard and the two stores
 * of calls into one line for the rest of the service. The constructor wires these parts together
 * while the reception still holds stand-by functions; `start` and `answerWith` put the real ones
 * in. After that `configure` changes the settings and opens or closes the port to match, and
 * `lacks` works out from the same state what still prevents a call, which `dial` passes on. Faults
 * that nobody waits for end up in the journal.
 */
import { createTurns } from '#shared/utils/in-turn.ts';
import type { TwilioConfig, TwilioState } from '#shared/wire/telephony.ts';
import type { CallOrder, Leg, Line, LineLack, Speaker } from '../calls/line.ts';
import type { Environment } from '../outside/environment.ts';
import type { Secrets } from '../outside/secrets.ts';
import { forLog } from '../refusal.ts';
import type { Journal } from '../state/journal.ts';
import type { Preferences } from '../state/preferences.ts';
import { say } from '../texts.ts';
import { Gateway } from './gateway.ts';
import type { SpeakForPhone } from './greet.ts';
import { OrderedCalls } from './ordered-calls.ts';
import { Provider } from './provider.ts';
import { RecentCalls } from './recent-calls.ts';
import { LONGEST_GREETING, refuse, TelephonySetup } from './setup.ts';
import { MOST_CALLS, type Reception, Switchboard, VOICE } from './switchboard.ts';

const RETRY_MS = 5000;

interface Parts {
  address: string;
  port: number;
  dataDir: string;
  preferences: Preferences;
  secrets: Secrets;
  environment: Environment;
  journal: Journal;
}

/** Phone calls through the provider, by which people outside can be called and can call. */
export class Telephony implements Line {
  readonly #setup: TelephonySetup;
  readonly #gateway: Gateway;
  readonly #recent: RecentCalls;
  readonly #ordered: OrderedCalls;
  readonly #journal: Journal;
  readonly #inTurn = createTurns();
  /**
   * The constructor hands this very object to the switchboard, so later changes go into its
   * fields; a new object in its place would not be the one handed over.
   */
  readonly #reception: Reception = {
    answer: () => false,
    greets: () => true,
    speak: () => Promise.reject(new Error('The backend is still starting')),
  };
  readonly #provider: Provider;
  readonly #switchboard: Switchboard;

  constructor({ address, port, dataDir, preferences, secrets, environment, journal }: Parts) {
    this.#setup = new TelephonySetup(preferences, secrets);
    this.#recent = new RecentCalls(dataDir);
    this.#ordered = new OrderedCalls(dataDir);
    this.#journal = journal;
    this.#provider = new Provider(address, environment);
    // `#noteFault` can be passed here because arrow fields are set before the constructor's body
    // runs.
    this.#switchboard = new Switchboard({
      setup: this.#setup,
      provider: this.#provider,
      recent: this.#recent,
      ordered: this.#ordered,
      reception: this.#reception,
      noteFault: this.#noteFault,
    });
    this.#gateway = new Gateway(port, this.#switchboard);
  }

  /** Calls that were on stay on. `greets` tells whether callers hear the greeting, which `speak` says. */
  async start(speak: SpeakForPhone, greets: () => boolean) {
    Object.assign(this.#reception, { speak, greets });
    // Not awaited, so a slow provider doesn't hold up the start.
    void this.#switchboard.endLeft().catch(this.#noteFault);
    // Awaited before the port opens, so that a call which comes in afterwards isn't among those
    // ended here. A failure is noted and the port opens all the same.
    await this.#recent.endAll().catch(this.#noteFault);
    if (this.#setup.choices.enabled) await this.#gateway.open().catch(this.#openLater);
  }

  /** The program that holds the port, such as the last run of this one, may end soon. */
  #openLater = (error: unknown) => {
    this.#noteFault(error);
    // Only the first failure is noted, or the journal would get a line every five seconds. The
    // timer ends itself one round late: a port opened at the second try, after 10 seconds, is
    // noticed at 15.
    const retry = () => {
      if (this.#gateway.running || !this.#setup.choices.enabled) clearInterval(again);
      else this.#gateway.open().catch(() => {});
    };
    // `unref` lets the process end while this timer still waits.
    const again = setInterval(retry, RETRY_MS).unref();
  };

  /** Whoever is called must not be left with a phone that rings for nobody. */
  async stop() {
    // The order counts: first no new calls, then the end of those that are on, and last the wait
    // for what was written about them.
    this.#gateway.close();
    await this.#switchboard.hangUpAll();
    await Promise.all([this.#recent.written(), this.#ordered.written()]);
  }

  describe(): TwilioState {
    const { enabled, account_sid, public_base_url, voice_id, engine, greeting } = this.#setup.choices;
    const { running, target, host, port } = this.#gateway;
    return {
      enabled,
      account_sid,
      has_auth_token: this.#setup.token !== '',
      account_refused: this.#provider.hasRefused(this.#setup.account),
      public_base_url,
      webhook_url: public_base_url && public_base_url + VOICE,
      voice_id,
      engine,
      greeting,
      missing: this.#setup.missing(this.#reception.greets()),
      limits: { max_greeting_chars: LONGEST_GREETING },
      listener: { running, tunnel_target: target, host, preferred_port: port },
      calls: { active: this.#switchboard.active, max_concurrent: MOST_CALLS, recent: this.#recent.list },
    };
  }

  configure = (change: TwilioConfig): Promise<TwilioState> =>
    this.#inTurn(async () => {
      const judged = this.#setup.judge(change, this.#reception.greets());
      // Remembered before the port is touched, so that a failed save closes only a port that this
      // change has opened.
      const ran = this.#gateway.running;
      // Opening comes before saving: when the port can't be had, the caller gets `listener_failed`
      // and nothing is saved. A change that doesn't mention `enabled` skips this.
      if (change.enabled)
        await this.#gateway.open().catch((error: unknown) => {
          this.#noteFault(error);
          throw refuse({ code: 'listener_failed' });
        });
      try {
        await this.#setup.save(judged);
      } catch (error) {
        if (!ran) this.#gateway.close();
        throw error;
      }
      // Whoever saves the same account once more may have mended it at the provider.
      if (change.account_sid !== undefined || change.auth_token !== undefined) this.#provider.forgetRefusal();
      // Not awaited, so the answer may still count calls that are being hung up. The gateway's
      // `close` has been called by then, as `stop` runs up to its first `await` at once.
      if (!judged.next.enabled) void this.stop();
      return this.describe();
    });

  answerWith(answer: (leg: Leg) => boolean) {
    this.#reception.answer = answer;
  }

  /**
   * At most one entry for the account and one for the tunnel, in this order. With no account and
   * calls turned off there are two, and `dial` gives the first as its reason.
   */
  lacks(): LineLack[] {
    const { account_sid, public_base_url, enabled } = this.#setup.choices;
    const lacks: LineLack[] = [];
    if (!account_sid || !this.#setup.token)
      lacks.push({ id: 'credentials', detail: say('Connect your Twilio account first') });
    else if (this.#provider.hasRefused(this.#setup.account))
      lacks.push({
        id: 'credentials',
        detail: say(
          'The phone provider does not accept the Account SID with this Auth Token. Save the right ones first',
        ),
      });
    if (!public_base_url) lacks.push({ id: 'tunnel', detail: say('Save the address of your tunnel first') });
    else if (!enabled) lacks.push({ id: 'tunnel', detail: say('Turn on calls first') });
    else if (!this.#gateway.running)
      lacks.push({
        id: 'tunnel',
        detail: say('Calls are on, but port {{port}} could not be opened for them', { port: this.#gateway.port }),
      });
    return lacks;
  }

  /**
   * A greeting of blanks alone counts as none. While calls are off there is nothing to complain
   * of.
   */
  whyNoGreeting() {
    const { enabled, greeting } = this.#setup.choices;
    return enabled && !greeting.trim()
      ? say('Write a greeting on the Twilio page first. Without one, callers are turned away')
      : undefined;
  }

  get greeting() {
    return this.#setup.choices.greeting.trim();
  }

  get speaker(): Speaker {
    return this.#setup.choices;
  }

  /**
   * What is lacking is worked out anew for each order, and is `undefined` when nothing is.
   */
  dial = (order: CallOrder, signal: AbortSignal): Leg => this.#switchboard.dial(order, signal, this.lacks()[0]?.detail);

  #noteFault = (error: unknown) => this.#journal.write(`Phone calls: ${forLog(error)}`);
}
