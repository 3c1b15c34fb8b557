/*
 * Speaks OpenID Connect with the cloud: it builds the address that the browser opens, trades the
 * code that comes back for tokens, renews them and revokes them. Renewing and revoking first look
 * up their endpoints through `discover`, while signing in goes through the dashboard and needs no
 * lookup. Every request passes through `#send`, and both ways to tokens end in `#tokens`, so
 * failures reach callers as the same few kinds of error.
 */
import * as v from 'valibot';
import { readKept, sparse, usually } from '#shared/utils/stored.ts';
import { CloudDisabledError, succeeded, type CloudActivity, type CloudRequestOptions } from './cloud-activity.ts';
import type { CloudEnvironment } from './cloud-environment.ts';
import type { Pkce } from './pkce.ts';

const DISCOVERY_TTL_MS = 86_400_000;
const REVOCATION_MS = 5000;

/** It may work the next time. */
export class TransientAuthError extends Error {
  override readonly name = 'TransientAuthError';
  /**
   * Without a `status` no answer came at all; with 503 the message ends in "(503)".
   */
  constructor(status?: number) {
    super(`Ondrelle Cloud sign-in is unavailable${status === undefined ? '' : ` (${status})`}`);
  }
}

/** The cloud has ended the session: only a new sign-in helps. */
export class InvalidGrantError extends Error {
  override readonly name = 'InvalidGrantError';
  constructor() {
    super('The Ondrelle Cloud session ended');
  }
}

export interface SignInOptions {
  intent: 'login' | 'signup';
}

const address = usually(v.string(), '');
const discovery = v.object({
  issuer: address,
  authorization_endpoint: address,
  token_endpoint: address,
  revocation_endpoint: address,
});
export type Endpoints = Omit<v.InferOutput<typeof discovery>, 'issuer'>;

const filled = v.pipe(v.string(), v.nonEmpty());
/**
 * `expires_in` may come as a number or as text: "3600" becomes 3600, while "soon" becomes NaN,
 * which `finite` refuses. `filled` keeps out empty text, which `Number` would turn into 0.
 */
const tokenAnswer = sparse({
  error: v.string(),
  access_token: filled,
  expires_in: v.pipe(v.union([v.number(), filled]), v.transform(Number), v.finite()),
  refresh_token: filled,
  scope: usually(v.string(), ''),
});

export interface TokenAnswer {
  access_token: string;
  /** Seconds. */
  expires_in: number;
  refresh_token: string;
}

/** Signs in with the cloud as programs on a desktop do: in the person's own browser, with a proof that the answer is ours. */
export class OidcClient {
  readonly #activity: Pick<CloudActivity, 'fetch'>;
  readonly #environment: CloudEnvironment;
  readonly #maxAge: number;
  #discovered: { endpoints: Endpoints; at: number } | undefined;

  constructor(activity: Pick<CloudActivity, 'fetch'>, environment: CloudEnvironment, maxAgeSeconds: number) {
    this.#activity = activity;
    this.#environment = environment;
    this.#maxAge = maxAgeSeconds;
  }

  async discover(): Promise<Endpoints> {
    // One answer serves for 24 hours. It is kept only after the status and the issuer have been
    // checked, so a failed lookup is tried again at the next call.
    if (this.#discovered && Date.now() - this.#discovered.at < DISCOVERY_TTL_MS) return this.#discovered.endpoints;
    const { issuer } = this.#environment;
    const { status, body } = await this.#send(`${issuer}/.well-known/openid-configuration`);
    if (!succeeded(status)) throw new TransientAuthError(status);
    const { issuer: named, ...endpoints } = readKept(discovery, body.toString());
    // Compared as plain text, so even a trailing slash on one side alone is a mismatch. This is no
    // `TransientAuthError`, since trying again is not expected to help.
    if (named !== issuer) throw new Error('Discovery issuer does not match');
    this.#discovered = { endpoints, at: Date.now() };
    return endpoints;
  }

  /** Always the dashboard: it keeps the browser's own session fresh and asks for approval. */
  authorizeUrl(redirectUri: string, { state, challenge }: Pkce, intent: SignInOptions['intent'] = 'login'): string {
    // `offline_access` asks for the refresh token that `#tokens` insists on. OpenID Connect ties
    // that scope to a `consent` prompt, so both intents carry it.
    const query = new URLSearchParams({
      client_id: this.#environment.clientId,
      response_type: 'code',
      redirect_uri: redirectUri,
      scope: 'openid offline_access',
      max_age: String(this.#maxAge),
      prompt: intent === 'signup' ? 'create consent' : 'consent',
      state,
      code_challenge: challenge,
      code_challenge_method: 'S256',
    });
    return `${this.#environment.dashboard}/auth/app?${query.toString()}`;
  }

  /**
   * `redirectUri` must be the one given to `authorizeUrl`, and `verifier` the text whose SHA-256
   * went along there as the challenge.
   */
  exchangeCode(code: string, redirectUri: string, verifier: string): Promise<TokenAnswer> {
    return this.#tokens(`${this.#environment.dashboard}/auth/app/token`, {
      grant_type: 'authorization_code',
      client_id: this.#environment.clientId,
      code,
      redirect_uri: redirectUri,
      code_verifier: verifier,
    });
  }

  /**
   * The answer must bring a refresh token again, or `#tokens` throws; callers go on with the one
   * returned here.
   */
  async refresh(refreshToken: string): Promise<TokenAnswer> {
    const { token_endpoint } = await this.discover();
    return this.#tokens(token_endpoint, {
      grant_type: 'refresh_token',
      client_id: this.#environment.clientId,
      refresh_token: refreshToken,
    });
  }

  /** Allowed once even after everything was stopped: a sign-in that nobody wants any more must not live on. */
  async revoke(refreshToken: string): Promise<void> {
    const { revocation_endpoint } = await this.discover();
    const fields = { client_id: this.#environment.clientId, token: refreshToken, token_type_hint: 'refresh_token' };
    const { status } = await this.#send(revocation_endpoint, fields, { final: true, timeoutMs: REVOCATION_MS });
    if (!succeeded(status)) throw new TransientAuthError(status);
  }

  async #tokens(address: string, fields: Record<string, string>): Promise<TokenAnswer> {
    const { status, body } = await this.#send(address, fields);
    const answer = readKept(tokenAnswer, body.toString());
    // Has to come before the general status check, which would report an ended session as
    // something that may work the next time.
    if (status === 400 && answer.error === 'invalid_grant') throw new InvalidGrantError();
    if (!succeeded(status)) throw new TransientAuthError(status);
    const { access_token, expires_in, refresh_token, scope } = answer;
    // An answer without `scope` passes. Otherwise whole words count: "openid offline_access"
    // passes, "openid" alone throws.
    if (scope !== undefined && !scope.split(' ').includes('offline_access'))
      throw new Error('Token response lacks offline_access');
    if (refresh_token === undefined) throw new Error('Token response lacks a refresh token');
    if (access_token === undefined || expires_in === undefined) throw new Error('Token response lacks an access token');
    return { access_token, expires_in, refresh_token };
  }

  async #send(address: string, fields?: Record<string, string>, options?: CloudRequestOptions) {
    const request = fields && {
      method: 'POST',
      headers: { 'content-type': 'application/x-www-form-urlencoded' },
      body: new URLSearchParams(fields).toString(),
    };
    try {
      // The `await` matters: without it a rejection would get past the `catch` below.
      return await this.#activity.fetch(address, request, options);
    } catch (error) {
      // A switched-off cloud stays recognizable to callers; any other failure to get an answer
      // becomes transient.
      throw error instanceof CloudDisabledError ? error : new TransientAuthError();
    }
  }
}
