/*
 * Keeps what phone calls need to work: the choices lie with the preferences, the token with the
 * secrets. A change first goes through judge, which lays it over the current choices, tidies and
 * checks the result, and throws a Refusal for what can't be, without storing anything. What judge
 * returns is then given to save, which checks nothing itself.
 */
import type { TwilioConfig, TwilioField, TwilioRefusal } from '#shared/wire/telephony.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import type { Secrets } from '../outside/secrets.ts';
import { Refusal } from '../refusal.ts';
import type { TelephonyChoices } from '../state/choices.ts';
import type { Preferences } from '../state/preferences.ts';

const NONE: TelephonyChoices = {
  enabled: false,
  account_sid: '',
  public_base_url: '',
  voice_id: '',
  engine: '',
  greeting: '',
};

const TOKEN = 'telephony';
const ACCOUNT_SID = /^AC[\da-f]{32}$/i;
export const LONGEST_GREETING = 600;

export const refuse = (detail: TwilioRefusal) => new Refusal(detail.code === 'listener_failed' ? 409 : 422, detail);

/** Account, public address and greeting, and whether calls are on. */
export class TelephonySetup {
  readonly #preferences: Preferences;
  readonly #secrets: Secrets;

  constructor(preferences: Preferences, secrets: Secrets) {
    this.#preferences = preferences;
    this.#secrets = secrets;
  }

  get choices(): TelephonyChoices {
    // Saved choices win over NONE, so a field that was never saved still has a value.
    return { ...NONE, ...this.#preferences.choices.telephony };
  }

  get token(): string {
    return this.#secrets.get(TOKEN) ?? '';
  }

  get account() {
    return { sid: this.choices.account_sid, token: this.token };
  }

  /** What the change leads to; refuses what can't be. */
  judge(config: TwilioConfig, greets: boolean) {
    const given = withoutGaps(config);
    const { auth_token, ...change } = given;
    // Undefined means that the change says nothing of the token, an empty text that the stored one
    // shall be forgotten; save relies on the difference.
    const token = auth_token?.trim();
    const next: TelephonyChoices = { ...this.choices, ...change };
    next.account_sid = next.account_sid.trim();
    next.public_base_url = readOrigin(next.public_base_url);
    if (next.account_sid && !ACCOUNT_SID.test(next.account_sid)) throw refuse({ code: 'invalid_account_sid' });
    checkLength(next.greeting);
    // Changing something else isn't held up by what was missing before.
    const missing = missingOf(next, token ?? this.token, greets).filter((field) => change.enabled || field in given);
    // Gaps are allowed while calls are off. The join equals 'greeting' only if nothing else is
    // missing: with the token lacking too it is 'auth_token,greeting', and the refusal lists both.
    if (next.enabled && missing.length > 0)
      throw refuse(missing.join() === 'greeting' ? { code: 'missing_greeting' } : { code: 'incomplete', missing });
    return { next, token };
  }

  missing = (greets: boolean) => missingOf(this.choices, this.token, greets);

  async save({ next, token }: { next: TelephonyChoices; token: string | undefined }) {
    if (token) await this.#secrets.set(TOKEN, token);
    else if (token === '') await this.#secrets.forget(TOKEN);
    // Comes after the token, so if storing that fails, the choices stay as they were.
    await this.#preferences.change({ telephony: next });
  }
}

export function checkLength(greeting: string) {
  if (greeting.length > LONGEST_GREETING) throw refuse({ code: 'greeting_too_long' });
}

/** Where the provider's requests go nobody else may read along, and the tunnel leads to one port alone. */
function readOrigin(typed: string) {
  const address = typed.trim();
  if (!address) return '';
  const url = URL.canParse(address) ? new URL(address) : undefined;
  // A path, query, hash or login makes href differ from the origin with its slash, and is refused.
  // The origin returned has no slash at its end, so paths that begin with one can be appended.
  if (url?.protocol !== 'https:' || url.href !== `${url.origin}/`) throw refuse({ code: 'invalid_public_url' });
  return url.origin;
}

function missingOf({ account_sid, public_base_url, greeting }: TelephonyChoices, token: string, greets: boolean) {
  const needed: [TwilioField, string][] = [
    ['account_sid', account_sid],
    ['auth_token', token],
    ['public_base_url', public_base_url],
  ];
  if (greets) needed.push(['greeting', greeting]);
  // A value of nothing but spaces counts as missing.
  return needed.filter(([, value]) => !value.trim()).map(([field]) => field);
}
