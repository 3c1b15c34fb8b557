import { expect, test, vi } from 'vitest';
import type { Host } from '#main/life/host.ts';
import { orderServices, type Service } from '#main/life/services.ts';

test('a quit during the start ends what runs, what is still starting, and starts nothing more', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const seen: string[] = [];
  let accountReady = () => {};
  const service =
    (name: string, ready?: Promise<void>): Service =>
    async () => {
      seen.push(`+${name}`);
      await ready;
      return async () => {
        if (name === 'maintenance') await new Promise((resolve) => setTimeout(resolve, 10));
        seen.push(`-${name}`);
        if (name === 'supervisor') throw new Error('it does not end cleanly');
      };
    };
  const services = orderServices(async () => ({
    supervisor: service('supervisor'),
    maintenance: service('maintenance'),
    files: service('files'),
    account: service('account', new Promise((resolve) => (accountReady = resolve))),
    tray: service('tray'),
  }));
  const started = services.start({} as Host);
  await expect.poll(() => seen).toContain('+account');
  await services.stop();
  accountReady();
  await started;
  await services.stop();
  // What works on the backend's data has the backend until it has ended.
  expect(seen).toEqual([
    '+files',
    '+supervisor',
    '+maintenance',
    '+account',
    '-maintenance',
    '-supervisor',
    '-files',
    '-account',
  ]);
});
