/*
 * Shows the readiness banner with one item that is fine and five that are not, and follows its
 * links to the places where each can be set up.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { CallReadinessItem } from '#shared/wire/calls.ts';
import { ReadinessBanner } from '#page/features/calls/readiness/readiness-banner.tsx';
import { tr } from '#page/i18n/index.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

/**
 * The cast lets a test use an id such as quota, which has no label of its own and is shown as it
 * stands.
 */
const item = (id: string, ok: boolean, detail?: string) => ({ id, ok, detail }) as CallReadinessItem;

test('whatever is lacking has the way to where it is set up', async () => {
  const items = [
    item('credentials', true),
    item('tunnel', false, 'The address has not answered since 9:12.'),
    item('llm', false),
    item('asr', false),
    item('voice', false),
    item('quota', false),
  ];
  const Page = () => <ReadinessBanner items={items} checking={false} onRecheck={vi.fn()} />;
  const fixes = ['/integrations/twilio', '/settings/models/llm', '/personas'];
  // The banner is on each of these pages, so the next link is still there after the last one was
  // followed.
  const pages = Object.fromEntries(['/calls', ...fixes].map((path) => [path, Page]));
  const { router } = await showStudio({ pages, frame: Page });
  await expect.element(page.getByText(tr('calls.readiness_count', { ready: 1, total: 6 }))).toBeVisible();
  await expect.element(page.getByText('The address has not answered since 9:12.')).toBeVisible();
  for (const [label, path] of [
    [tr('calls.ready_tunnel'), '/integrations/twilio'],
    [tr('calls.ready_llm'), '/settings/models/llm'],
    [tr('calls.ready_voice'), '/personas'],
    ['quota', '/integrations/twilio'],
  ] as const) {
    await page.getByRole('link', { name: tr('calls.fix_item', { item: label }) }).click();
    expect(router.state.location.pathname).toBe(path);
  }
  // Guests of a shared studio have no page for that.
  await expect.element(page.getByText(tr('calls.ready_asr'))).toBeVisible();
  // Of six items, the credentials are fine and asr has no page to go to, which leaves four links.
  expect(page.getByRole('link').elements()).toHaveLength(4);
});
