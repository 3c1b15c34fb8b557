/*
 * Checks that the account config is refused with the exact place of the mistake, and that the
 * right cloud is picked from a valid one. The broken configs are made from the real ACCOUNT_CONFIG
 * by changing one thing, so nothing else in them can cause the refusal.
 */
import { expect, test } from 'vitest';
import { ACCOUNT_CONFIG, parseAccountConfig } from '#main/account/account-config.ts';
import { cloudAccountsAvailable, resolveCloudEnvironment } from '#main/account/cloud-environment.ts';

const { prod, dev, local } = ACCOUNT_CONFIG.environments;
const withProd = (change: object) => ({
  ...ACCOUNT_CONFIG,
  environments: { prod: { ...prod, ...change }, dev, local },
});
const withLocal = (change: object) => ({
  ...ACCOUNT_CONFIG,
  environments: { prod, dev, local: { ...local, ...change } },
});

test.each([
  [[], 'root fields'],
  [{ ...ACCOUNT_CONFIG, schemaVersion: 2 }, 'schemaVersion'],
  [{ ...ACCOUNT_CONFIG, browserSessionMaxAgeSeconds: 59 }, 'browserSessionMaxAgeSeconds'],
  [{ ...ACCOUNT_CONFIG, environments: { prod, dev } }, 'environments'],
  [withProd({ more: 1 }), 'environments.prod'],
  [withProd({ issuer: 'http://127.0.0.1:1' }), 'environments.prod.issuer'],
  [withProd({ dashboard: 'https://cloud.test/' }), 'environments.prod.dashboard'],
  [withProd({ accountApi: 'https://cloud.test/v1?a=b' }), 'environments.prod.accountApi'],
  [withProd({ syncApi: 'https://ada@cloud.test' }), 'environments.prod.syncApi'],
  [withProd({ clientId: '' }), 'environments.prod.clientId'],
  [withLocal({ issuer: 'http://cloud.test' }), 'environments.local.issuer'],
  [withLocal({ clientId: '12345' }), 'environments.local.clientId'],
])('a slip in the cloud’s addresses is named: %#', (config, path) => {
  // An error object given to toThrow has its whole message compared, not a part of it.
  expect(() => parseAccountConfig(config)).toThrow(new TypeError(`config/account.json: invalid ${path}`));
});

test('an installed application has one cloud, and a developer another one', () => {
  const config = parseAccountConfig(withProd({ dashboard: 'https://cloud.test' }));
  const find = (...wishes: [packaged: boolean, name?: string, clientId?: string]) => {
    const found = resolveCloudEnvironment(config, ...wishes);
    return [found.name, found.clientId, cloudAccountsAvailable(found)];
  };
  // A packaged application ignores both the wished name and the client id.
  expect(find(true, 'local', '424242')).toEqual(['prod', prod.clientId, true]);
  // Objects inherit toString, so a plain lookup by name would find something that is no
  // environment.
  expect(find(false, 'toString')).toEqual(['prod', prod.clientId, true]);
  // Without a client id the local cloud is still chosen, but offers no accounts.
  expect(find(false, 'local')).toEqual(['local', '', false]);
  // The blanks around the id are cut off.
  expect(find(false, 'local', ' 42 ')).toEqual(['local', '42', true]);
});
