import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SharingPorts } from '#page/features/settings/sharing/sharing-ports.tsx';
import { SharingSettings } from '#page/features/settings/sharing/sharing-settings.tsx';
import { TailscaleSettings } from '#page/features/settings/sharing/tailscale-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const button = (name: string) => page.getByRole('button', { name, exact: true });
const OFF = { enabled: false, share_port: null, pin: null, lan_addresses: [] };

function Sharing() {
  return (
    <>
      <SharingSettings />
      <SharingPorts />
    </>
  );
}

test('sharing is asked about first, shows where the check finds the studio, and its port waits until it ends', async () => {
  const set = vi.fn();
  let refused = true;
  answerRequests({
    'GET /system/network/state': { body: OFF },
    'POST /system/network/enable': () =>
      refused
        ? { status: 409, body: { detail: 'Port 3904 is taken' } }
        : { body: { enabled: true, share_port: 3904, pin: '012345', lan_addresses: [] } },
    'POST /system/network/disable': { body: {} },
    'GET /system/network/check': {
      body: {
        enabled: true,
        bind_host: '::',
        share_port: 3904,
        addresses: [
          { address: 'fd00::2', listening: true },
          { address: '10.0.0.7', listening: false },
        ],
      },
    },
    'GET /system/info': { body: { backend_port: 3900, ui_port: null, share_port_base: 3904 } },
    async 'POST /system/set-env'(request) {
      set(await request.json());
      return { body: {} };
    },
  });
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await showStudio({ pages: { '/': () => null }, frame: Sharing });
  await button('Share on your network').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Share on your network')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await button('Turn on').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Port 3904 is taken');
  refused = false;
  await expect.element(button('Turn on')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Stop sharing')).toHaveFocus();
  await expect.element(page.getByText('012345')).toBeVisible();
  await expect.element(page.getByRole('img', { name: 'QR code for 10.0.0.7' })).toBeVisible();
  await button('Copy link').first().click();
  expect(copied).toHaveBeenCalledWith('http://[fd00::2]:3904/?pin=012345');

  const port = page.getByRole('spinbutton', { name: 'Port for sharing' });
  await expect.element(port).toBeDisabled();
  await button('Stop sharing').click();
  await expect.element(button('Share on your network')).toHaveFocus();
  await expect.element(page.getByText('012345')).not.toBeInTheDocument();
  for (const wrong of ['1023', '65536', '3000.5']) {
    await port.fill(wrong);
    await button('Save').click();
    await expect.element(page.getByText('Enter a port from 1024 to 65535.')).toBeVisible();
  }
  await port.fill('');
  await expect.element(port).toHaveValue(null);
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.tab();
  await expect.element(port).toHaveValue(3904);
  await port.fill('4000');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => set.mock.calls).toEqual([[{ key: 'KESTRANE_SHARE_PORT', value: '4000' }]]);
  await expect.element(button('Save')).toBeDisabled();
  await expect.element(port).toHaveFocus();
});

test('a private network is turned on and off, and says why it can’t be', async () => {
  const answers: Record<string, unknown>[] = [
    { ok: false, error: '' },
    { ok: true, url: 'https://desk.ts.net/', note: 'New' },
  ];
  answerRequests({
    'GET /system/tailscale/status': { body: { installed: true, running: false } },
    'POST /system/tailscale/enable': () => ({ body: answers.shift()! }),
    'POST /system/tailscale/disable': { body: {} },
  });
  await showStudio({ pages: { '/': () => null }, frame: TailscaleSettings });
  await button('Turn on').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Tailscale sharing could not be turned on');
  await button('Turn on').click();
  await expect.element(page.getByText('https://desk.ts.net/')).toBeVisible();
  await button('Turn off').click();
  await expect.element(page.getByText('https://desk.ts.net/')).not.toBeInTheDocument();
});

test('with another computer’s backend nothing is shared, and the page says why', async () => {
  const remote = { stage: 'ready', baseUrl: '', port: 1, managed: false, remote: true, elapsedMs: 0, logTail: [] };
  bridgeDouble({ backend: { getStatus: () => Promise.resolve(remote as BackendStatus) } });
  answerRequests({
    'GET /system/network/state': { body: OFF },
    'GET /system/info': { body: { backend_port: 3900 } },
    'GET /system/tailscale/status': { body: { installed: true, running: true } },
  });
  const frame = () => (
    <>
      <Sharing />
      <TailscaleSettings />
    </>
  );
  await showStudio({ pages: { '/': () => null }, frame });
  await expect.element(page.getByText('Ondrelle uses the backend of another computer')).toBeVisible();
  await expect.element(page.getByRole('button')).not.toBeInTheDocument();
});
