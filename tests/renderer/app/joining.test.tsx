/*
 * Puts trial rows into the tables of workspaces, settings pages, settings sections and root parts,
 * then runs the whole app and checks that each is taken up. The rows go in while this module is
 * evaluated, and the app is imported only in `beforeEach`, so it meets tables that are already
 * changed. Pages, commands and sections come from one support module, whose store switches the
 * condition of the settings page and the section that fails. Within a test each step builds on the
 * route and the store state left by the step before.
 */
import { FlaskConical } from 'lucide-react';
import type { ComponentType } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { rootParts } from '#page/app/root-parts.ts';
import { settingsSections } from '#page/app/settings/page-sections.ts';
import { settingsPages, type SettingsPageEntry } from '#page/app/settings/pages.ts';
import { workspaces, type Workspace } from '#page/app/workspaces.ts';
import { latePart } from '#page/components/late-part.tsx';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { takeFaults } from '#tests/support/page/faults.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { trialStore, useTrialAllowed } from '#tests/support/page/trial.tsx';

/**
 * Gives the same module instance as the static import above, so the parts loaded late share
 * `trialStore` with the tests.
 */
const load = () => import('#tests/support/page/trial.tsx');
const title = page.getByRole('heading', { level: 1 });

/**
 * Works on the table in place, because whoever imported the array holds that same array and would
 * not see a new one. Only the first match goes.
 */
function makeWay<Row extends object>(table: readonly Row[], address: keyof Row, taken: Row[keyof Row]): void {
  const at = table.findIndex((row) => row[address] === taken);
  // Without a match `findIndex` gives -1, and `splice(-1, 1)` would take the last row away.
  if (at !== -1) (table as Row[]).splice(at, 1);
}

// Texts that no other row goes by.
/** Real addresses, so that the type check sees these rows as it sees any other. Whatever stands there makes way. */
function join<Row extends object>(table: readonly Row[], address: keyof Row, row: Row): void {
  // An old row with this address goes first, so the address does not stand there twice. The new
  // row lands at the end, whatever place the old one had.
  makeWay(table, address, row[address]);
  (table as Row[]).push(row);
}

join<Workspace>(workspaces, 'path', {
  path: '/integrations',
  title: 'common.popular_label',
  icon: FlaskConical,
  menu: { label: 'common.popular_label', motion: 'tilt' },
  load: async () => (await load()).TrialPage,
  below: [{ path: '/integrations/$name', load: async () => (await load()).TrialDetail }],
  commands: async () => (await load()).useTrialCommands,
});
// It has no menu and no pages below it. It is here for its commands, whose failure must leave
// those of `/integrations` usable.
join<Workspace>(workspaces, 'path', {
  path: '/workflows',
  title: 'common.delete',
  icon: FlaskConical,
  load: async () => (await load()).TrialPage,
  commands: async () => (await load()).useBrokenCommands,
});
// This address comes back as a page below `/settings/openapi`. `join` clears only the address of
// the row it adds, not those under `below`, so the old row has to be taken out here.
makeWay<SettingsPageEntry>(settingsPages, 'to', '/settings/diagnostics');
join<SettingsPageEntry>(settingsPages, 'to', {
  to: '/settings/openapi',
  label: 'common.frontend',
  icon: FlaskConical,
  useShown: useTrialAllowed,
  unremembered: true,
  below: [{ to: '/settings/diagnostics', label: 'common.unknown', icon: FlaskConical }],
});
// Replaces the section lists of these two addresses and leaves the others alone. `TrialFamily`
// stands on both pages, so only the heading "Trial settings" tells the parent from the page below
// it.
Object.assign(settingsSections, {
  '/settings/openapi': [
    { load: async () => (await load()).TrialSettings },
    { load: async () => (await load()).TrialFault },
    { load: async () => (await load()).TrialFamily },
  ],
  '/settings/diagnostics': [{ load: async () => (await load()).TrialFamily }],
} satisfies typeof settingsSections);
(rootParts as ComponentType[]).push(latePart(async () => (await load()).TrialBanner));

beforeEach(async () => {
  await page.viewport(1400, 900);
  bridgeDouble({ backend: { getStatus: async () => ({ stage: 'ready', logTail: [] }) as never } });
  answerRequests({});
  // Imported after the doubles are in place, so that whatever is read while the module loads meets
  // them.
  const { App } = await import('#page/app/app.tsx');
  await render(<App />);
});
afterEach(() => vi.unstubAllGlobals());

test('a workspace brings its pages, its commands and what stands beside every page', async () => {
  location.hash = '#/integrations';
  await expect.element(title).toHaveTextContent('Trial');
  await page.getByRole('link', { name: 'First trial' }).click();
  await expect.element(title).toHaveTextContent('First trial');
  // The link of the workspace stays the current one while a page below it is open.
  await expect.element(page.getByRole('link', { name: 'Popular' })).toHaveAttribute('aria-current', 'page');

  // The commands of another workspace fail: that is told, and takes nothing else along.
  const search = page.getByRole('combobox');
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(page.getByText('Commands fail').first()).toBeInTheDocument();
  await expect.element(search).toHaveFocus();
  expect(takeFaults()).toEqual([expect.stringContaining('Commands fail')]);
  await userEvent.keyboard('run trial{Enter}');
  await expect.element(page.getByText('Trials: 1')).toBeVisible();
});

test('a settings page is there while its condition holds, with its sections and the pages below it', async () => {
  location.hash = '#/settings/openapi';
  await expect.element(title).toHaveTextContent('General');
  // Until now the same address led to General. Changing the store alone brings the page, without
  // another navigation.
  trialStore.setState({ allowed: true });
  await expect.element(title).toHaveTextContent('Interface');
  for (const name of ['Trial settings', 'Trial family'])
    await expect.element(page.getByRole('heading', { name })).toBeVisible();
  // One section fails, and works again after another try.
  expect(takeFaults()).toEqual([expect.stringContaining('A section fails')]);
  // The cause goes first, so that the new try meets a section that can work.
  trialStore.setState({ broken: false });
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByRole('heading', { name: 'Trial mended' })).toBeVisible();

  await page.getByRole('link', { name: 'unknown' }).click();
  await expect.element(title).toHaveTextContent('unknown');
  await expect.element(page.getByRole('heading', { name: 'Trial settings' })).not.toBeInTheDocument();
  // The condition is written on the parent row only, yet the open page below it gives way to
  // General as well.
  trialStore.setState({ allowed: false });
  await expect.element(title).toHaveTextContent('General');
  trialStore.setState({ allowed: true });
  await page.getByRole('link', { name: 'Interface' }).last().click();
  await expect.element(title).toHaveTextContent('Interface');

  // With the remembered route cleared, an unknown address below the trial page leads to that page.
  // It is marked `unremembered`, so `/settings` must lead to General afterwards and not back to
  // it.
  localStorage.removeItem('ondrelle.settings.last-route');
  location.hash = '#/settings/openapi/else';
  await expect.element(title).toHaveTextContent('Interface');
  location.hash = '#/settings';
  await expect.element(title).toHaveTextContent('General');
});
