import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { SecretToolKeyring } from '#shell/desktop/keyring.ts';
import { run } from '#shell/desktop/run.ts';
import { startKeyring, type Keyring } from '#tests/support/keyring.ts';

let desktop: Keyring;
beforeAll(async () => {
  desktop = await startKeyring();
});
afterAll(() => desktop.close());
afterEach(() => void vi.unstubAllEnvs());

test('what was sealed opens in the next run, and never after the key was forgotten', async () => {
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', desktop.env.DBUS_SESSION_BUS_ADDRESS);
  const keyring = () => new SecretToolKeyring('Ondrelle', '/profile');
  expect(await keyring().available()).toBe(true);
  const sealed = await keyring().seal('a secret ☃');
  expect(Buffer.from(sealed).toString('latin1')).not.toContain('secret');
  expect(await keyring().unseal(sealed)).toBe('a secret ☃');
  await expect(new SecretToolKeyring('Ondrelle', '/other').unseal(sealed)).rejects.toThrow('no key');
  await keyring().forget();
  await expect(keyring().unseal(sealed)).rejects.toThrow('no key');
});

test('a desktop without a keyring says so', async () => {
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', 'unix:path=/nowhere');
  expect(await new SecretToolKeyring('Ondrelle', '/profile').available()).toBe(false);
});

test('a program that never answers is given up, and counts as missing', async () => {
  expect(await run('sleep', ['60'], '', 50)).toMatchObject({ code: undefined });
});
