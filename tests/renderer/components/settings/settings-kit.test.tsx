/*
 * Shows settings parts in a small studio whose pages each test supplies, and reads the result off
 * the rendered page. Which routes are registered matters: rows and errors lead to other pages
 * through them.
 */
import { Outlet } from '@tanstack/react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SettingsPageTitleContext } from '#page/components/settings/page-title.ts';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { showStudio } from '#tests/support/page/studio.tsx';

test('a heading shows unless it repeats the title bar above it or its single row, and a row names its controls', async () => {
  const Page = () => (
    <SettingsPageTitleContext value="Storage">
      {['Storage', 'Models', 'Backup', 'Storage'].map((title, at) => (
        <SettingsSection key={at} title={title}>
          <SettingsRow id={`row-${at}`} title={title === 'Backup' ? title : `Move ${title}`}>
            <button type="button">Choose</button>
          </SettingsRow>
        </SettingsSection>
      ))}
    </SettingsPageTitleContext>
  );
  await showStudio({ pages: { '/settings/storage': Page }, frame: Outlet });
  await expect.element(page.getByRole('group', { name: 'Move Models' }).getByRole('button')).toBeVisible();
  const headings = page.getByRole('heading', { level: 2 }).elements();
  // A heading that is not shown stays in the document for assistive technology, so its width tells
  // the cases apart. The first "Storage" repeats the title bar and "Backup" its only row; the last
  // "Storage" no longer stands right under the title, so it shows.
  expect(headings.map((heading) => heading.getBoundingClientRect().width > 1)).toEqual([false, true, false, true]);
});

test('a row that is a link leads to its page, wherever it is pressed', async () => {
  const Page = () => (
    <SettingsSection title="Models">
      <SettingsRow id="llm" title="Language model" description="For corrections" to="/settings/logs" />
    </SettingsSection>
  );
  await showStudio({ pages: { '/settings/models': Page, '/settings/logs': () => 'The other page' }, frame: Outlet });
  const row = (await page.getByText('For corrections').findElement()).closest('[data-slot=settings-row]')!;
  // Presses 20 pixels from the right edge, away from title and description, to prove that the
  // whole row is the link and not just its words.
  await userEvent.click(row, { position: { x: row.clientWidth - 20, y: 10 } });
  await expect.element(page.getByText('The other page')).toBeVisible();
});

test('a failed action can be dismissed, and leads to the log once there is one', async () => {
  const onDismiss = vi.fn();
  const Page = () => <SettingsActionError title="Not saved" detail="errno 28" onDismiss={onDismiss} />;
  const { unmount } = await showStudio({ pages: { '/page': Page }, frame: Outlet });
  await page.getByRole('button', { name: 'Dismiss' }).click();
  expect(onDismiss).toHaveBeenCalledOnce();
  await page.getByText('Technical details').click();
  await expect.element(page.getByText('errno 28')).toBeVisible();
  // No page is registered at /settings/logs in this first studio, so the error must not offer a
  // link that leads nowhere.
  expect(page.getByRole('link').elements()).toEqual([]);
  // The first studio has to go before the second comes, or the queries by text would find two
  // errors.
  await unmount();

  await showStudio({ pages: { '/page': Page, '/settings/logs': () => 'The log' }, frame: Outlet });
  await page.getByText('Technical details').click();
  await page.getByRole('link', { name: 'Logs' }).click();
  await expect.element(page.getByText('The log')).toBeVisible();
});
