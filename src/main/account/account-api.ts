/*
 * Carries the account requests of whoever is signed in to the cloud and turns the answers into a
 * profile, a number of seconds or a picture. Reading, changing and the app check share one private
 * call, which takes a token from the session, sends it through CloudActivity and tries once more
 * after a 401. Photos go another way: without a token, and by way of the cache. A sign-in can end
 * during any await, so reading the profile and fetching a photo compare the session's generation
 * before and after.
 */
import { randomBytes } from 'node:crypto';
import * as v from 'valibot';
import { parseRecord } from '#shared/utils/parse-record.ts';
import { readAs } from '#shared/utils/stored.ts';
import type { AccountProfile } from '#shared/wire/account.ts';
import { toProfile } from './account-profile.ts';
import type { AccountSession } from './account-session.ts';
import type { AvatarCache } from './avatar-cache.ts';
import { succeeded, type CloudActivity, type CloudRequest } from './cloud-activity.ts';
import { isAccountId } from './refresh-token-store.ts';

/** Never SVG, which can hold more than a picture. */
const AVATAR_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'];
/**
 * Replaces the usual 30 seconds of CloudActivity, because the controller's publicState waits for
 * the photo before it answers.
 */
const AVATAR_MS = 10_000;

/**
 * The range isn't checked here: AppCheck rounds the number and clamps it to between 60 and 21600
 * seconds.
 */
const nextCheck = v.object({ next_check_seconds: v.pipe(v.number(), v.finite()) });

export class AccountRequestError extends Error {
  override readonly name = 'AccountRequestError';
  /**
   * Callers decide by this: AppCheck takes its longest interval after a 404, and the controller
   * shows the number as the profile error.
   */
  readonly status: number;
  constructor(status: number) {
    super(`Account request failed (${status})`);
    this.status = status;
  }
}

export interface AppFacts {
  version: string;
  platform: string;
}

/** The signed-in person's own data in the cloud. */
export class AccountApi {
  readonly #address: string;
  readonly #activity: CloudActivity;
  readonly #session: AccountSession;
  readonly #photos: AvatarCache;

  constructor(address: string, activity: CloudActivity, session: AccountSession, photos: AvatarCache) {
    this.#address = address;
    this.#activity = activity;
    this.#session = session;
    this.#photos = photos;
  }

  /** Null: nobody is signed in any more. */
  async get(): Promise<AccountProfile | null> {
    const generation = this.#session.identityGeneration();
    const answer = await this.#call('GET');
    if (answer === null || generation !== this.#session.identityGeneration()) return null;
    const accountId = answer['user_id'];
    // Nothing was awaited since the generations were compared, so a refusal here means that the
    // account is switched off or the store didn't accept this id for the sign-in.
    if (isAccountId(accountId) && !this.#session.bindIdentity(accountId, generation)) {
      await this.#session.endSession('signed_out_expired');
      return null;
    }
    return toProfile(answer);
  }

  async patch(changes: { display_name: string }): Promise<AccountProfile | null> {
    // Made once per change, outside the retry loop, so a second attempt after a 401 carries the
    // same key.
    const answer = await this.#call('PATCH', '', changes, { 'idempotency-key': randomBytes(16).toString('hex') });
    return answer && toProfile(answer);
  }

  /** Tells the cloud what runs here. Gives the seconds until it wants to know again. */
  async appCheck({ version, platform }: AppFacts): Promise<number | null> {
    const answer = await this.#call('POST', '/app-check', { app: 'oss', app_version: version, platform });
    return readAs(nextCheck, answer)?.next_check_seconds ?? null;
  }

  /** As a `data:` address; null when there is none that could be shown. */
  async avatar({ avatarArtifactId: id, avatarUrl }: AccountProfile): Promise<string | null> {
    if (id === null) {
      this.#photos.clear();
      return null;
    }
    const kept = this.#photos.get(id);
    if (kept !== null) return kept;
    if (avatarUrl === null) return null;
    const generation = this.#session.identityGeneration();
    try {
      const options = { serverIssued: true, timeoutMs: AVATAR_MS };
      // No token goes along: with serverIssued the address may have any https origin.
      const { status, contentType, body } = await this.#activity.fetch(avatarUrl, {}, options);
      // Drops parameters and case, so "Image/PNG; q=1" becomes "image/png".
      const type = contentType.split(';')[0]!.trim().toLowerCase();
      // CloudActivity also gives an empty body when the answer was longer than its limit.
      if (!succeeded(status) || !AVATAR_TYPES.includes(type) || body.length === 0) return null;
      // Without this, a photo asked for under an earlier sign-in could be cached and shown under
      // the next.
      if (generation !== this.#session.identityGeneration()) return null;
      const dataUrl = `data:${type};base64,${body.toString('base64')}`;
      this.#photos.set(id, dataUrl);
      return dataUrl;
    } catch {
      return null;
    }
  }

  async #call(
    method: string,
    path = '',
    content?: object,
    headers: Record<string, string> = {},
  ): Promise<Record<string, unknown> | null> {
    const address = `${this.#address}${path}`;
    for (let attempt = 1; attempt <= 2; attempt++) {
      const access = await this.#session.getAccessToken();
      if (access === null) return null;
      const request: CloudRequest = {
        method,
        headers: { ...headers, authorization: `Bearer ${access.access_token}` },
      };
      if (content) {
        request.headers!['content-type'] = 'application/json';
        request.body = JSON.stringify(content);
      }
      const { status, body } = await this.#activity.fetch(address, request);
      if (succeeded(status)) return parseRecord(body.toString());
      if (status !== 401) {
        console.error(`[account] ${method} ${new URL(address).pathname} -> ${status}`);
        throw new AccountRequestError(status);
      }
      // Makes the next getAccessToken refresh, even if the refused token hasn't expired by the
      // clock.
      this.#session.invalidateAccessToken();
    }
    // Reached only after two 401s, the second of them with a token fetched after the first was
    // dropped.
    await this.#session.endSession('signed_out_expired');
    return null;
  }
}
