import { expect, test, vi } from 'vitest';
import type { Host } from '#main/life/host.ts';
import { beginOrderlyQuit } from '#main/life/quit.ts';
import { orderServices } from '#main/life/services.ts';

test('an application that was to restart comes back even when a service fails to end, such as an update', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const services = orderServices(async () => ({
    updates: () => () => {
      throw new Error('The password was not given');
    },
  }));
  const app = { relaunch: vi.fn(), quit: vi.fn() };
  const host = {
    services,
    shell: { app },
    build: {},
    arguments: ['--user-data-dir=/profile', '--ondrelle-check-updates'],
    mainWindow: null,
    quitPreparation: null,
    endDictation: () => Promise.resolve(),
    relaunchIntent: null,
  } as unknown as Host;
  await services.start(host);
  await beginOrderlyQuit(host, { flush: true, restart: true });
  expect(app.relaunch).toHaveBeenCalledWith({ args: [process.argv[1], '--user-data-dir=/profile'] });
  expect(app.quit).toHaveBeenCalled();
});
