import { atMost } from '#node/at-most.ts';
import type { AccountState } from '#shared/wire/account.ts';
import type { Off } from '#shell/port.ts';
import { CloudDisabledError, type CloudActivity } from './cloud-activity.ts';
import type { CloudSwitchStore } from './cloud-switches.ts';
import type { startLoopback } from './loopback.ts';
import { InvalidGrantError, TransientAuthError, type OidcClient, type SignInOptions } from './oidc-client.ts';
import type { TokenAnswer } from './oidc-client.ts';
import { createPkce } from './pkce.ts';
import type { RefreshTokenStore } from './refresh-token-store.ts';

/** A token with less life left could end on its way. */
const REFRESH_MARGIN_MS = 60_000;
const SIGN_OUT_DEADLINE_MS = 5000;

export type AccountNotice = AccountState['notice'];
export type SessionState = Pick<AccountState, 'signedIn' | 'signingIn' | 'notice'>;
export interface AccountAccessToken {
  access_token: string;
  /** Milliseconds since the epoch. */
  expires_at: number;
}

class SignInCancelled extends Error {
  override readonly name = 'SignInCancelled';
  constructor() {
    super('Sign-in was cancelled');
  }
}

export interface AccountSessionParts {
  oidc: OidcClient;
  startLoopback: typeof startLoopback;
  store: RefreshTokenStore;
  activity: CloudActivity;
  switches: CloudSwitchStore;
  openBrowser: (url: string) => Promise<void>;
  signedInPage: string;
}

/**
 * The one sign-in of this application. Each end and each beginning raises the generation, and whatever was asked for
 * under an older one no longer counts.
 */
export class AccountSession {
  /** What was kept from the last run is known. */
  readonly ready: Promise<unknown>;
  readonly #parts: AccountSessionParts;
  readonly #listeners = new Set<(state: SessionState) => void>();
  #access: AccountAccessToken | null = null;
  #generation = 0;
  #refreshing: Promise<AccountAccessToken | null> | null = null;
  #signingOut: Promise<void> | null = null;
  #closeLoopback: (() => void) | null = null;
  #signingIn = false;
  #attempt = 0;
  #notice: AccountNotice = null;

  constructor(parts: AccountSessionParts) {
    this.#parts = parts;
    const { switches, store, activity } = parts;
    this.ready = this.#enabled
      ? store.load()
      : store.clear().catch((error: Error) => console.error(`[account] ${error.message}`));
    activity.onStop(() => this.#closeLoopback?.());
    switches.subscribe((now, before) => {
      if (before.accountEnabled && !now.accountEnabled) void this.#switchOff();
    });
  }

  get #enabled(): boolean {
    return this.#parts.switches.get().accountEnabled;
  }

  state(): SessionState {
    return { signedIn: this.#parts.store.token !== null, signingIn: this.#signingIn, notice: this.#notice };
  }

  onChange(listener: (state: SessionState) => void): Off {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  /** Something about the sign-in is known now, or has changed. */
  notify(): void {
    const state = this.state();
    for (const tell of this.#listeners) tell(state);
  }

  /** Ends when the attempt has ended. One that is given up or switched off leaves no notice. */
  async signIn({ intent }: SignInOptions = { intent: 'login' }): Promise<void> {
    if (this.#signingOut) throw new TransientAuthError();
    if (!this.#enabled) throw new CloudDisabledError();
    if (this.#signingIn) return;
    const attempt = ++this.#attempt;
    this.#signingIn = true;
    this.#notice = null;
    this.notify();
    try {
      await this.#signInByBrowser(intent, () => attempt === this.#attempt);
    } catch (error) {
      const unwanted = attempt !== this.#attempt || !this.#enabled || error instanceof CloudDisabledError;
      if (!unwanted) {
        this.#notice = 'sign_in_failed';
        console.error(`[account] ${(error as Error).message}`);
      }
      throw error;
    } finally {
      if (attempt === this.#attempt) {
        this.#signingIn = false;
        this.notify();
      }
    }
  }

  async #signInByBrowser(intent: 'login' | 'signup', isWanted: () => boolean): Promise<void> {
    const assertWanted = () => {
      if (!isWanted()) throw new SignInCancelled();
      if (!this.#enabled) throw new CloudDisabledError();
    };
    const { oidc, openBrowser, signedInPage, startLoopback: listen } = this.#parts;
    const pkce = createPkce();
    const generation = this.#generation;
    await oidc.discover();
    assertWanted();
    const loopback = await listen({ expectedState: pkce.state, signedInPage });
    this.#closeLoopback = loopback.close;
    try {
      assertWanted();
      await openBrowser(oidc.authorizeUrl(loopback.redirectUri, pkce, intent));
      const code = await loopback.code;
      assertWanted();
      const answer = await oidc.exchangeCode(code, loopback.redirectUri, pkce.verifier);
      const isCurrent = () => isWanted() && generation === this.#generation;
      if (!(await this.#accept(answer, isCurrent, true))) throw new CloudDisabledError();
    } finally {
      loopback.close();
      if (this.#closeLoopback === loopback.close) this.#closeLoopback = null;
    }
  }

  /** Takes effect at once, whatever the attempt still waits for. */
  cancelSignIn(): void {
    this.#attempt++;
    this.#closeLoopback?.();
    if (!this.#signingIn) return;
    this.#signingIn = false;
    this.notify();
  }

  async #accept(answer: TokenAnswer, isCurrent: () => boolean, newSession: boolean): Promise<boolean> {
    const { store, oidc } = this.#parts;
    // A sign-in that nobody holds any more would live on in the cloud.
    const giveUp = (token: string) => void oidc.revoke(token).catch(() => {});
    if (!isCurrent() || !this.#enabled) {
      giveUp(answer.refresh_token);
      return false;
    }
    if (newSession) {
      this.#generation++;
      this.#refreshing = null;
      if (store.token !== null) giveUp(store.token);
    }
    this.#access = { access_token: answer.access_token, expires_at: Date.now() + answer.expires_in * 1000 };
    const saved = store.save(answer.refresh_token, newSession);
    // The old token is worth nothing any more: the new one must be on the disk before anybody goes on. Who has just
    // signed in needn't wait, though: the keyring may be asking for a password.
    if (!newSession) await saved;
    return true;
  }

  /** Null: nobody is signed in. Rejects while the cloud can't be asked. */
  async getAccessToken(): Promise<AccountAccessToken | null> {
    if (this.#signingOut) throw new TransientAuthError();
    if (!this.#enabled) return null;
    if (this.#access && this.#access.expires_at - Date.now() >= REFRESH_MARGIN_MS) return this.#access;
    if (!this.#refreshing) {
      const refreshing = this.#refresh().finally(() => {
        if (this.#refreshing === refreshing) this.#refreshing = null;
      });
      this.#refreshing = refreshing;
    }
    return this.#refreshing;
  }

  async #refresh(): Promise<AccountAccessToken | null> {
    const { store, oidc } = this.#parts;
    const generation = this.#generation;
    const kept = await store.load();
    if (kept === null) return null;
    try {
      const answer = await oidc.refresh(kept);
      if (!(await this.#accept(answer, () => generation === this.#generation, false))) return null;
      if (this.#notice === 'offline') this.#tell(null);
      return this.#access;
    } catch (error) {
      if (generation !== this.#generation || error instanceof CloudDisabledError) return null;
      if (error instanceof InvalidGrantError) {
        await this.endSession('signed_out_expired');
        return null;
      }
      if (error instanceof TransientAuthError) this.#tell('offline');
      throw error;
    }
  }

  /** Only what is new is told: whoever hears of it may ask for a token again. */
  #tell(notice: AccountNotice): void {
    if (this.#notice === notice) return;
    this.#notice = notice;
    this.notify();
  }

  invalidateAccessToken(): void {
    this.#access = null;
  }

  async endSession(notice: AccountNotice): Promise<void> {
    this.#generation++;
    this.#access = null;
    this.#refreshing = null;
    try {
      await this.#parts.store.clear();
    } catch (error) {
      console.error(`[account] The kept sign-in could not be deleted: ${(error as Error).message}`);
    }
    this.#notice = notice;
    this.notify();
  }

  signOut(): Promise<void> {
    this.#signingOut ??= this.#signOut().finally(() => (this.#signingOut = null));
    return this.#signingOut;
  }

  async #signOut(): Promise<void> {
    this.cancelSignIn();
    const generation = this.#generation;
    const current = () => generation === this.#generation;
    const revoke = async () => {
      await this.#refreshing?.catch(() => {});
      const token = this.#parts.store.token;
      if (current() && token !== null) await this.#parts.oidc.revoke(token);
    };
    await atMost(SIGN_OUT_DEADLINE_MS, revoke()).catch(() => {});
    if (current()) await this.endSession(null);
  }

  async #switchOff(): Promise<void> {
    const { store, activity, oidc } = this.#parts;
    const { token } = store;
    activity.stop();
    this.cancelSignIn();
    await this.endSession(null);
    if (token !== null) await oidc.revoke(token).catch(() => {});
  }

  identityGeneration(): number {
    return this.#generation;
  }

  accountId(): string | null {
    return this.#enabled ? this.#parts.store.accountId : null;
  }

  /** Ties the sign-in to the account that the cloud says it is. False: it is another one's, or no longer ours. */
  bindIdentity(accountId: unknown, generation: number): boolean {
    if (generation !== this.#generation || !this.#enabled) return false;
    const before = this.#parts.store.accountId;
    if (!this.#parts.store.bindAccount(accountId)) return false;
    if (before === null) this.notify();
    return true;
  }
}
