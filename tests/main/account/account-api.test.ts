/*
 * Checks three separate pieces of the account code: fetching a profile's photo and keeping it on
 * disk, deriving the name a profile shows, and the timing of the repeated check. The photo test
 * works in a temporary folder made anew before each test, and the timing test runs on a fake clock
 * that is put back afterwards.
 */
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AccountApi, AccountRequestError } from '#main/account/account-api.ts';
import { toProfile } from '#main/account/account-profile.ts';
import type { AccountSession } from '#main/account/account-session.ts';
import { AppCheck } from '#main/account/app-check.ts';
import { AvatarCache } from '#main/account/avatar-cache.ts';
import type { CloudActivity, CloudAnswer } from '#main/account/cloud-activity.ts';

let folder: string;
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'photo-'))));
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

test('a photo is fetched once, and only a plain picture counts as one', async () => {
  // The fetch mock hands out this same object each time, so changing its fields below changes what
  // the next request gets.
  const answer: CloudAnswer = { status: 200, contentType: 'image/svg+xml', body: Buffer.from('picture') };
  const fetch = vi.fn(async () => answer);
  // Each call builds a new AccountApi over the same file, as after a restart: only photo.json
  // carries over.
  const start = () => {
    const activity = { fetch } as unknown as CloudActivity;
    const session = { identityGeneration: () => 1 } as AccountSession;
    return new AccountApi('https://cloud.test', activity, session, new AvatarCache(join(folder, 'photo.json')));
  };
  const profile = toProfile({ avatar_artifact_id: 'one', avatar_url: 'https://cloud.test/photo' });
  const api = start();
  // The refused SVG must not be remembered, or the same profile couldn't get its PNG two lines on.
  expect(await api.avatar(profile)).toBeNull();
  answer.contentType = 'Image/PNG; charset=binary';
  expect(await api.avatar(profile)).toBe('data:image/png;base64,cGljdHVyZQ==');
  // The file may be written after the photo was handed out, and the second start needs it.
  await expect.poll(() => existsSync(join(folder, 'photo.json'))).toBe(true);
  fetch.mockClear();
  expect(await start().avatar(profile)).toMatch(/^data:image\/png/);
  expect(fetch).not.toHaveBeenCalled();
  answer.body = Buffer.alloc(0);
  expect(await api.avatar({ ...profile, avatarArtifactId: 'two' })).toBeNull();
  expect(await api.avatar({ ...profile, avatarArtifactId: null })).toBeNull();
});

test('who has neither name nor address is called as their own organization is', () => {
  const organizations = [
    { id: 'a', kind: 'team', display_name: 'Team' },
    { id: 'b', kind: 'personal', display_name: 'Ada' },
  ];
  expect(toProfile({ organizations }).displayName).toBe('Ada');
  // An address alone is enough to keep the organization's name out, though no name takes its
  // place.
  expect(toProfile({ organizations, email: 'ada@quill.example' }).displayName).toBeNull();
  expect(toProfile({ organizations, personal_organization_id: 'a', display_name: 'Quill' }).displayName).toBe('Quill');
});

test('the cloud says how often it wants to know what runs, within limits', async () => {
  vi.useFakeTimers();
  let active = true;
  const send = vi.fn<() => Promise<number | null>>().mockResolvedValue(null);
  const checks = new AppCheck({ active: () => active, send, platform: 'linux' });
  const sentAfter = async (seconds: number) => {
    send.mockClear();
    // Stopping one millisecond short shows that the call comes at that second and not before: [0,
    // 1].
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
    const early = send.mock.calls.length;
    await vi.advanceTimersByTimeAsync(1);
    return [early, send.mock.calls.length];
  };
  checks.reconcile();
  // A second reconcile must not start a second timer, or two calls would be counted.
  checks.reconcile();
  expect(await sentAfter(5)).toEqual([0, 1]);
  // The answer 10 is raised to 60 seconds, as the wait after next shows; the null before it led to
  // 300.
  send.mockResolvedValueOnce(10);
  expect(await sentAfter(300)).toEqual([0, 1]);
  // After a 404 the next call comes only six hours later.
  send.mockRejectedValueOnce(new AccountRequestError(404));
  expect(await sentAfter(60)).toEqual([0, 1]);
  expect(await sentAfter(21_600)).toEqual([0, 1]);
  active = false;
  checks.reconcile();
  expect(await sentAfter(21_600)).toEqual([0, 0]);
});
