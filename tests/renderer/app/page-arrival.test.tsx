/*
 * Runs the whole application in a browser and follows three things as pages change: the heading,
 * the document title and the focus. The setup puts the window size, the bridge, the answers and a
 * damaged address in place before the application loads. A single test then moves on by link,
 * palette, history and address, with every step starting from the page that the last one left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

const title = (name: string) => page.getByRole('heading', { level: 1, name, exact: true });
const press = async (link: Locator) => {
  (link.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
};

beforeEach(async () => {
  await page.viewport(1400, 900);
  bridgeDouble({ backend: { getStatus: async () => ({ stage: 'ready', logTail: [] }) as never } });
  answerRequests({});
  // As a link that was cut off in the middle of a letter.
  location.hash = '#/projects%C3';
  // Imported only now, so that modules which read the bridge or the address as they load find both
  // in place.
  const { App } = await import('#page/app/app.tsx');
  await render(<App />);
});
afterEach(() => {
  vi.unstubAllGlobals();
  location.hash = '';
});

test('each page that comes names the window and has the focus on its title, unless somebody writes', async () => {
  await expect.element(title('Projects')).toBeVisible();
  await expect.poll(() => document.title).toBe('Projects · Ondrelle');

  await press(page.getByRole('link', { name: 'Tools' }));
  await expect.element(title('Tools')).toHaveFocus();
  expect(document.title).toBe('Tools · Ondrelle');

  // The palette gives the focus back to what had it, which is no place to stay.
  page.getByRole('link', { name: 'Tools' }).element().focus();
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(page.getByRole('combobox')).toHaveFocus();
  await userEvent.keyboard('general{Enter}');
  await expect.element(title('General')).toHaveFocus();
  // A focus that the closing palette hands back late would show after this pause.
  await new Promise((done) => setTimeout(done, 400));
  await expect.element(title('General')).toHaveFocus();

  await press(page.getByRole('navigation', { name: 'Settings' }).getByRole('link', { name: 'Network' }));
  await expect.element(title('Network')).toHaveFocus();

  const search = page.getByRole('navigation', { name: 'Settings' }).getByRole('searchbox');
  await search.click();
  // Back goes from Network to General: the title has to follow, but the focus stays in the search
  // field.
  history.back();
  await expect.element(title('General')).toBeVisible();
  await expect.poll(() => document.title).toBe('General · Ondrelle');
  await expect.element(search).toHaveFocus();

  // A lone % is no valid escape and makes decodeURIComponent throw, yet the address still has to
  // lead to Tools.
  location.hash = '#/tools%';
  await expect.element(title('Tools')).toBeVisible();
});
