/*
 * Checks the dialog that shows a website over the application, and the arithmetic that places it.
 * The host side is a double: the test pushes states as the browser would and looks at the calls
 * that come back. A pushed state brings the dialog up, and a pushed null ends it.
 */
import { page, userEvent } from 'vitest/browser';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { placeDialog } from '#page/app/site-browser/place-dialog.ts';
import { SiteBrowserHost } from '#page/app/site-browser/site-browser-host.tsx';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => vi.unstubAllGlobals());

const site = { url: 'https://guide.test/', title: '', loading: false, canGoBack: true, canGoForward: false, error: '' };

test('a website shows over the application, which stays as it was and has the focus back', async () => {
  // Makes a new mock at each call, so the five commands count their calls separately.
  const answer = () => vi.fn<(...given: unknown[]) => Promise<void>>(() => Promise.resolve());
  const browser = { close: answer(), navigate: answer(), command: answer(), bounds: answer(), openExternal: answer() };
  const host = bridgeDouble({
    browser: {
      ...browser,
      state: () => Promise.resolve(null),
      installed: () => Promise.resolve([{ id: 'firefox', name: 'Firefox' }]),
    },
  });
  await render(
    <KitProvider>
      <SiteBrowserHost>
        <button type="button">Read the guide</button>
      </SiteBrowserHost>
    </KitProvider>,
  );
  const opener = page.getByRole('button', { name: 'Read the guide' });
  // The button has no handler of its own; the click leaves the focus on it, which is where it has
  // to return in the end.
  await opener.click();
  await expect.poll(() => host.subscribers('browser:stateChanged')).toBe(1);
  host.push('browser:stateChanged', site);

  const dialog = page.getByRole('dialog', { name: 'Visit the Ondrelle website' });
  await expect.element(dialog.getByRole('button', { name: 'Back to the studio' })).toHaveFocus();
  await expect.element(dialog).toHaveTextContent('Ondrelle');
  // The button is still rendered, but a role query passes over what is hidden from assistive
  // technology.
  await expect.element(opener).not.toBeInTheDocument();
  // The website is drawn by the host, so the page has to report an area that isn't empty.
  const placed = browser.bounds.mock.lastCall![0] as { width: number; height: number };
  expect(placed.width > 0 && placed.height > 0).toBe(true);

  const address = dialog.getByRole('textbox', { name: 'Address' });
  // Another scheme than the web's is refused in the dialog, and nothing reaches the host.
  await address.fill('ftp://guide.test');
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('alert')).toBeVisible();
  expect(browser.navigate).not.toHaveBeenCalled();
  await address.fill('other.test');
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();
  expect(browser.navigate).toHaveBeenCalledWith('https://other.test/');
  // The site can move on by itself, and the address field follows the state that the host reports.
  host.push('browser:stateChanged', { ...site, url: 'https://third.test/' });
  await expect.element(address).toHaveValue('https://third.test/');

  // Without exact, "Back to the studio" would match too.
  await dialog.getByRole('button', { name: 'Back', exact: true }).click();
  expect(browser.command).toHaveBeenCalledWith('back');
  await dialog.getByRole('button', { name: 'Open in another browser' }).click();
  await dialog.getByRole('button', { name: 'Firefox' }).click();
  expect(browser.openExternal).toHaveBeenCalledWith('firefox');
  await userEvent.keyboard('{Escape}');
  expect(browser.close).toHaveBeenCalledOnce();
  host.push('browser:stateChanged', null);
  await expect.element(opener).toHaveFocus();
});

// The region spans 100 to 1280 across and 0 to 800 down. An opener ending at 100 puts the dialog
// 12 below it, at 112. One at the far left is held 16 inside the region, at 116. One ending at 790
// would push the dialog out, so it moves up to 504 with a height of 280, ending at 784, 16 above
// the edge. In a window 20 wide the width comes to 0 and isn't negative.
test.each([
  ['below what has opened it', { left: 300, bottom: 100 }, 1280, { x: 300, y: 112, width: 900, height: 640 }],
  ['at the top where that has gone', undefined, 1280, { x: 116, y: 64, width: 900, height: 640 }],
  ['above the lower edge', { left: 0, bottom: 790 }, 1280, { x: 116, y: 504, width: 900, height: 280 }],
  ['not at all in a window without room', { left: 0, bottom: 10 }, 20, { x: 116, width: 0 }],
])('stands %s', (_, anchor, innerWidth, place) => {
  const region = { left: 100, top: 0, right: 1280, bottom: 800 };
  // toMatchObject compares only the values named, so the last case leaves y and height open.
  expect(placeDialog(region, anchor, { innerWidth, innerHeight: 800 })).toMatchObject(place);
});
