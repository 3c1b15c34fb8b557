import { setTimeout as sleep } from 'node:timers/promises';
import type { AccountProfile, AccountState } from '#shared/wire/account.ts';
import { AccountRequestError, type AccountApi } from './account-api.ts';
import type { AccountSession, SessionState } from './account-session.ts';
import type { CloudSwitches, CloudSwitchStore } from './cloud-switches.ts';

const WITHOUT_CLOUD: CloudSwitches = { accountEnabled: false, syncEnabled: false, prompted: true };
/** A keyring that takes longer is asking the person for a password. */
const KEYRING_MS = 150;
const SIGNED_OUT: SessionState = { signedIn: false, signingIn: false, notice: null };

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
  #profile: AccountProfile | null = null;
  #profileError: string | null = null;
  /** Taken for granted until the keyring has said otherwise. */
  #remembered = true;
  #waitsForKeyring = false;
  #reading: { generation: number; done: Promise<void> } | undefined;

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
      if (!signedIn) this.#forget();
      else if (!localOnly && (refresh || !this.#profile)) await this.#readProfile();
      const profile = this.#profile;
      const avatarUrl = profile && (await api.avatar(profile));

      const state = this.#sessionState();
      if (generation !== session.identityGeneration() || (signedIn && !state.signedIn)) {
        this.#forget();
        continue;
      }
      const accountId = this.#active ? session.accountId() : null;
      const known = state.signedIn && accountId !== null;
      return {
        available,
        ...this.#switches,
        remembered: this.#active && this.#remembered,
        signedIn: known,
        signingIn: state.signingIn,
        // Whoever has just signed in, and isn't known yet, must not take silence for success.
        notice: state.notice ?? (state.signedIn && !known && this.#profileError ? 'sign_in_failed' : null),
        accountId,
        profile: known && profile ? { ...profile, avatarUrl } : null,
        profileError: this.#profileError,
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
    const isAnswered = await Promise.race([answered, sleep(KEYRING_MS, false, { ref: false })]);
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

  #forget(): void {
    this.#profile = null;
    this.#profileError = null;
  }

  /** Whoever needs the profile at the same time shares one request. */
  async #readProfile(): Promise<void> {
    const generation = this.#parts.session.identityGeneration();
    if (this.#reading?.generation !== generation) {
      const reading = { generation, done: this.#askForProfile(generation) };
      this.#reading = reading;
      void reading.done.then(() => {
        if (this.#reading === reading) this.#reading = undefined;
      });
    }
    await this.#reading.done;
  }

  async #askForProfile(generation: number): Promise<void> {
    const { api, session } = this.#parts;
    const current = () => generation === session.identityGeneration();
    try {
      const profile = await api.get();
      if (!current()) return;
      this.#profile = profile;
      this.#profileError = null;
    } catch (error) {
      if (current()) this.#profileError = error instanceof AccountRequestError ? String(error.status) : 'offline';
    }
  }

  /** Any change, even an empty one, means that the person has chosen. */
  async setSwitches(patch: Partial<Pick<CloudSwitches, 'accountEnabled' | 'syncEnabled'>>): Promise<AccountState> {
    if (this.#parts.available) this.#parts.switches.set({ ...patch, prompted: true });
    return this.publicState();
  }

  async updateProfile(patch: { display_name: string }): Promise<AccountState> {
    const generation = this.#parts.session.identityGeneration();
    const profile = await this.#parts.api.patch(patch);
    if (generation === this.#parts.session.identityGeneration()) this.#profile = profile;
    return this.publicState();
  }

  /** Whose settings the speech backend syncs. */
  async organizationId(): Promise<string | null> {
    if (!this.#profile) await this.#readProfile();
    return this.#profile?.personalOrganizationId ?? null;
  }
}
