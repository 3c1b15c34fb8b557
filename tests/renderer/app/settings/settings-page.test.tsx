/*
 * Drives the settings pages through the application's own router: opening them, going back, links
 * to a single setting, the search and the appearance. Every test gets a fresh render, but the
 * router, the query client and what is stored outlive it. That is why each test goes to an address
 * of its own before it looks at the page.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { RouterProvider } from '@tanstack/react-router';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { router } from '#page/app/router.tsx';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { updateTheme } from '#page/lib/theme/theme.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

/**
 * Locators look their element up at each use, so these can be shared by all the renders.
 */
const search = page.getByRole('searchbox', { name: 'Search…' });
const list = page.getByRole('navigation', { name: 'Settings' });
const title = page.getByRole('heading', { level: 1 });

beforeEach(async () => {
  await page.viewport(1280, 900);
  await render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <RouterProvider router={router} />
      </KitProvider>
    </QueryClientProvider>,
  );
});

test('the settings open at the page last shown, and at the first one after anything unknown', async () => {
  for (const [stored, opened] of [
    ['/settings/appearance', 'Appearance'],
    ['/settings/nothing', 'General'],
  ] as const) {
    // The bare /settings address picks its page from this entry, so it has to be written before
    // the navigation.
    localStorage.setItem('ondrelle.settings.last-route', stored);
    await router.navigate({ to: '/settings' });
    await expect.element(title).toHaveTextContent(opened);
  }
  // The same unknown address is treated differently here: as a stored page it falls back to
  // General, but when asked for directly it says that there is no such page.
  await router.navigate({ to: '/settings/nothing' });
  await expect.element(title).toHaveTextContent('Page not found');
});

test('the way back leads to the page that the settings were opened from', async () => {
  await router.navigate({ to: '/projects' });
  await expect.element(title).toHaveTextContent('Projects');
  await router.navigate({ to: '/settings' });
  // A move within the settings must not count as the place they were opened from, or Back would
  // lead to General or another settings page instead of Projects.
  await list.getByRole('link', { name: 'Privacy' }).click();
  await expect.element(title).toHaveTextContent('Privacy');
  await page.getByRole('link', { name: 'Back' }).click();
  await expect.element(title).toHaveTextContent('Projects');
});

test('a link can name a setting, which then has the focus, also on the page that shows already', async () => {
  await router.navigate({ to: '/settings/general' });
  await expect.element(title).toHaveTextContent('General');
  // Only the hash differs from the address already open, so the focus has to move without a new
  // page being shown.
  await router.navigate({ to: '/settings/general', hash: 'language-label' });
  await expect.poll(() => document.activeElement?.id).toBe('language-label');

  // What still loads above it doesn't push it away.
  const late = document.createElement('div');
  // Far taller than the window of 900 pixels, so the focused setting would be pushed out of view
  // if the scroll position weren't corrected.
  late.style.height = '3000px';
  document.querySelector('[data-slot=settings-column]')!.prepend(late);
  await expect.element(page.elementLocator(document.activeElement!)).toBeInViewport();
  late.remove();
});

test('a search only takes entries away, and names the settings that it finds', async () => {
  await router.navigate({ to: '/settings/general' });
  // Links and buttons come back together in document order, which puts the settings found right
  // behind the page they belong to.
  const listed = () =>
    list
      .getByRole('link')
      .or(list.getByRole('button'))
      .elements()
      .map((one) => one.textContent);
  const all = listed();
  expect(all).toEqual(expect.arrayContaining(['General', 'Appearance']));
  // Each row holds a query, the page and the setting it finds, and a page that must go. The first
  // query also shows that spaces in front and capitals don't matter.
  for (const [query, page, setting, other] of [
    ['  LANG', 'General', 'Language', 'Appearance'],
    ['dark', 'Appearance', 'Theme', 'General'],
    ['orchid', 'Appearance', 'Theme', 'General'],
  ] as const) {
    await search.fill(query);
    // Once the other page has gone the filter has been applied, so the list can be read directly
    // on the next line.
    await expect.poll(listed, { message: query }).not.toContain(other);
    expect(listed()[listed().indexOf(page) + 1]).toBe(setting);
  }
  await search.fill('zzz');
  await expect.element(list.getByText('No matches')).toBeVisible();
  expect(listed()).toEqual([]);
  // Escape empties the search, and the full list returns in its old order.
  await userEvent.keyboard('{Escape}');
  await expect.poll(listed).toEqual(all);
});

test('Enter opens the first match, also on a page below another', async () => {
  await router.navigate({ to: '/settings/general' });
  // Dictation isn't the first page of the list, so Enter has to open the first match and not the
  // first entry. Afterwards the search is empty again.
  for (const [query, found] of [
    ['spoken punctuation', 'Dictation'],
    ['lang', 'General'],
  ] as const) {
    await search.fill(query);
    await userEvent.keyboard('{Enter}');
    await expect.element(title).toHaveTextContent(found);
    await expect.element(search).toHaveValue('');
  }
});

test('a setting found by typing opens its page and gets the focus, by keys alone', async () => {
  await router.navigate({ to: '/settings/general' });
  (await search.findElement()).focus();
  await userEvent.keyboard('scale');
  // Two steps lead from the search field to the setting that was found, and Enter opens it like a
  // click.
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(page.getByRole('heading', { name: 'Interface scale' })).toHaveFocus();
  await expect.element(search).toHaveValue('');
});

test('a setting that this copy doesn’t have leads to what its section says', async () => {
  await router.navigate({ to: '/settings/general' });
  await search.fill('update channel');
  await list.getByRole('button', { name: 'Update channel' }).click();
  // The focus goes to the status of the updates, because the control for the channel isn't on the
  // page here.
  await expect.poll(() => document.activeElement?.id).toBe('update-status');
});

test('a setting that the backend can’t offer isn’t found', async () => {
  const asked = answerRequests({
    'GET /watermark/status': { body: { audioseal_available: false, invisible_enabled: false } },
    'GET /api/settings/analytics': { body: { available: false, opted_in: false, prompted: false } },
  });
  // There is no afterEach in these tests to take the answers away, so this test does it, even when
  // it fails.
  onTestFinished(() => void vi.unstubAllGlobals());
  // Drops what earlier tests have cached and asks again, so that the new answers are the ones
  // used.
  await queryClient.resetQueries();
  await router.navigate({ to: '/settings/general' });
  // The request shows that the settings did ask the backend what it can offer before the search is
  // tried.
  await expect.poll(() => asked).toContain('GET /watermark/status');
  for (const [query, name] of [
    ['watermark', 'Inaudible watermark'],
    ['help improve', 'Help improve Ondrelle'],
  ] as const) {
    await search.fill(query);
    await expect.element(list.getByRole('button', { name })).not.toBeInTheDocument();
  }
});

test('a palette turns to its appearance, and a reset leaves the navigation as it is', async () => {
  // Starts from known values, as both stores may still hold what an earlier test has set.
  updateTheme({ mode: 'system', light: 'default', dark: 'default' });
  setWorkspace({ autoCollapseSidebar: false });
  await router.navigate({ to: '/settings/appearance' });
  // Picking a palette from the light group also switches the mode from system to light.
  await page.getByRole('group', { name: 'Light' }).getByRole('button', { name: 'Hearth' }).click();
  await expect
    .element(page.getByRole('button', { name: 'Light', exact: true }))
    .toHaveAttribute('aria-pressed', 'true');
  expect(document.documentElement.dataset['themeId']).toBe('hearth');
  await page.getByRole('button', { name: 'Reset' }).click();
  // The reset doesn't return to the values set above: it gives the signal palette and the dark
  // mode.
  expect(document.documentElement.dataset['themeId']).toBe('signal');
  await expect.element(page.getByRole('button', { name: 'Dark', exact: true })).toHaveAttribute('aria-pressed', 'true');
  // The switch is the reverse of autoCollapseSidebar: false there means checked here, and the
  // reset must not touch it.
  await expect.element(page.getByRole('switch', { name: 'Keep the sidebar open' })).toBeChecked();
});
