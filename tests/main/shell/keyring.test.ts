/*
 * Tests sealing and the backend's key against a real keyring service that startKeyring provides,
 * reached through the stubbed bus address. `keyring` and `backendKey` build a new object at each
 * call, so whatever one call finds from an earlier one must have come from the keyring service.
 * The stubs are undone after each test, which is why each test sets the address again.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { run } from '#node/programs/run.ts';
import { makeSealingKey } from '#shared/utils/sealed-text.ts';
import { keyringOf } from '#shell/desktop/keyring.ts';
import { startKeyring, type Keyring } from '#tests/support/keyring.ts';

let desktop: Keyring;
beforeAll(async () => {
  desktop = await startKeyring();
});
afterAll(() => desktop.close());
afterEach(() => void vi.unstubAllEnvs());

/** As each run of an application has it. */
const keyring = (folder = '/profile') => keyringOf('Ondrelle', folder).keyring;
const backendKey = () => keyringOf('Ondrelle', '/profile').backendKey;

test('what was sealed opens in the next run, and never after the key was forgotten', async () => {
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', desktop.env.DBUS_SESSION_BUS_ADDRESS);
  expect(await keyring().available()).toBe(true);
  const sealed = await keyring().seal('a secret ☃');
  expect(Buffer.from(sealed, 'base64').toString('latin1')).not.toContain('secret');
  expect(await keyring().unseal(sealed)).toBe('a secret ☃');
  // Keys belong to a profile folder, so another folder finds none, although it asks the same
  // service.
  await expect(keyring('/other').unseal(sealed)).rejects.toThrow('no key');
  await keyring().forget();
  await expect(keyring().unseal(sealed)).rejects.toThrow('no key');
});

test('of two instances that make a key at the same moment both use the one that is kept', async () => {
  const others = makeSealingKey();
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-secret-tool-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { PATH } = process.env;
  // Lets the real tool run and, once a store has succeeded, stores the other key over it, as a
  // rival instance would. PATH is reset first, or the script would call itself without end.
  const late = `#!/bin/sh\nPATH='${PATH}'\nsecret-tool "$@" || exit\n[ "$1" != store ] || printf ${others} | secret-tool "$@"\n`;
  writeFileSync(join(folder, 'secret-tool'), late, { mode: 0o755 });
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', desktop.env.DBUS_SESSION_BUS_ADDRESS);
  vi.stubEnv('PATH', `${folder}:${PATH}`);
  // Returning the key it has just made would be wrong here; it must read back what the keyring
  // finally holds.
  expect(await keyringOf('Ondrelle', '/shared').backendKey.findOrMake()).toBe(others);
});

test('the backend has one key of its own, which outlives a sign-out and a keyring that stays locked', async () => {
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', desktop.env.DBUS_SESSION_BUS_ADDRESS);
  const first = backendKey();
  // Two calls at once must agree on one key and not make one each.
  const [one, other] = await Promise.all([first.findOrMake(), first.findOrMake()]);
  expect(other).toBe(one);
  await keyring().seal('the sign-in');
  // Forgetting the sign-in key must leave the backend's key in place.
  await keyring().forget();
  expect(await backendKey().find()).toBe(one);
  // Comes last in this test, and the tests that follow do not use this service, so nothing has to
  // unlock it again.
  await desktop.lock();
  // Nobody answers when it asks for its password.
  await expect(backendKey().findOrMake()).rejects.toThrow('The keyring is locked');
});

test('a desktop without a keyring says so', async () => {
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', 'unix:path=/nowhere');
  // Asking whether a keyring is available gives a plain false, whereas forgetting a key without
  // one must fail and not pretend success.
  expect(await keyring().available()).toBe(false);
  await expect(backendKey().forget()).rejects.toThrow();
});

test('a program that never answers is given up, and counts as missing', async () => {
  // The promise resolves in spite of the timeout: `code` is null because the program never exited
  // by itself, and `failure` tells why.
  expect(await run('sleep', ['60'], { timeoutMs: 50 })).toMatchObject({ code: null, failure: { code: 'ETIMEDOUT' } });
});
