import { atMost } from '#node/at-most.ts';
import type { AccountProfile, AccountState } from '#shared/wire/account.ts';
import { AccountRequestError, type AccountApi } from './account-api.ts';
import type { AccountSession, SessionState } from './account-session.ts';
import type { CloudSwitches, CloudSwitchStore } from './cloud-switches.ts';

const WITHOUT_CLOUD: CloudSwitches = { accountEnabled: false, syncEnabled: false, prompted: true };
/** A keyring that takes longer is asking the person for a password. */
const KEYRING_MS = 150;
const SIGNED_OUT: SessionState = { signedIn: false, signingIn: false, notice: null };

/** What was read of one sign-in. The next has to be read anew: only that ties it to an account. */
interface Person {
  generation: number;
  profile: AccountProfile | null;
  error: string | null;
}

export interface AccountControllerParts {
  available: boolean;
  switches: CloudSwitchStore;
  session: AccountSession;
  api: AccountApi;
  remembered: () => Promise<boolean>;
  links: NonNullable<AccountState['links']>;
}

/** Makes the one account state that the page sees, and carries out what is asked for there. */
export class AccountController {
  readonly #parts: AccountControllerParts;
  #read: Person = { generation: 0, profile: null, error: null };
  /** Taken for granted until the keyring has said otherwise. */
  #remembered = true;
  #waitsForKeyring = false;
  #reading: { person: Person; done: Promise<void> } | undefined;

  constructor(parts: AccountControllerParts) {
    this.#parts = parts;
  }

  /** `localOnly`: answers at once with what is known, without asking the cloud for the profile. */
  async publicState(refreshProfile = false, localOnly = false): Promise<AccountState> {
    const { available, session, api, links } = this.#parts;
    for (let refresh = refreshProfile; ; refresh = false) {
      if (this.#active) await this.#hearKeyring();
      const generation = session.identityGeneration();
      const signedIn = this.#sessionState().signedIn;
      if (signedIn && !localOnly && (refresh || !this.#person.profile)) await this.#readProfile();
      const { profile, error } = this.#person;
      const avatarUrl = profile && (await api.avatar(profile));

      const state = this.#sessionState();
      if (generation !== session.identityGeneration() || (signedIn && !state.signedIn)) continue;
      const accountId = this.#active ? session.accountId() : null;
      const known = state.signedIn && accountId !== null;
      return {
        available,
        ...this.#switches,
        remembered: this.#active && this.#remembered,
        signedIn: known,
        signingIn: state.signingIn,
        // Whoever has just signed in, and isn't known yet, must not take silence for success.
        notice: state.notice ?? (state.signedIn && !known && error ? 'sign_in_failed' : null),
        accountId,
        profile: known && profile ? { ...profile, avatarUrl } : null,
        profileError: state.signedIn ? error : null,
        links: known ? links : null,
      };
    }
  }

  /** Nobody waits for a password to be typed: the state is told once more when the keyring has answered. */
  async #hearKeyring(): Promise<void> {
    const { session, remembered } = this.#parts;
    const answered = Promise.all([remembered(), session.ready]).then(([kept]) => {
      this.#remembered = kept;
      return true;
    });
    const isAnswered = await atMost(KEYRING_MS, answered);
    if (isAnswered || this.#waitsForKeyring) return;
    this.#waitsForKeyring = true;
    void answered.then(() => {
      this.#waitsForKeyring = false;
      session.notify();
    });
  }

  get #switches(): CloudSwitches {
    return this.#parts.available ? this.#parts.switches.get() : WITHOUT_CLOUD;
  }
  get #active(): boolean {
    return this.#switches.accountEnabled;
  }
  #sessionState(): SessionState {
    return this.#active ? this.#parts.session.state() : SIGNED_OUT;
  }

  /** What is known of whoever is signed in now. */
  get #person(): Person {
    const generation = this.#parts.session.identityGeneration();
    if (this.#read.generation !== generation) this.#read = { generation, profile: null, error: null };
    return this.#read;
  }

  /** Whoever needs the profile at the same time shares one request. */
  async #readProfile(): Promise<void> {
    const person = this.#person;
    if (this.#reading?.person !== person) {
      const reading = { person, done: this.#askForProfile(person) };
      this.#reading = reading;
      void reading.done.then(() => {
        if (this.#reading === reading) this.#reading = undefined;
      });
    }
    await this.#reading.done;
  }

  async #askForProfile(person: Person): Promise<void> {
    try {
      person.profile = await this.#parts.api.get();
      person.error = null;
    } catch (error) {
      person.error = error instanceof AccountRequestError ? String(error.status) : 'offline';
    }
  }

  /** Any change, even an empty one, means that the person has chosen. */
  async setSwitches(patch: Partial<Pick<CloudSwitches, 'accountEnabled' | 'syncEnabled'>>): Promise<AccountState> {
    if (this.#parts.available) this.#parts.switches.set({ ...patch, prompted: true });
    return this.publicState();
  }

  async updateProfile(patch: { display_name: string }): Promise<AccountState> {
    const person = this.#person;
    person.profile = await this.#parts.api.patch(patch);
    return this.publicState();
  }

  /** Whose settings the speech backend syncs. */
  async organizationId(): Promise<string | null> {
    if (!this.#person.profile) await this.#readProfile();
    return this.#person.profile?.personalOrganizationId ?? null;
  }
}
