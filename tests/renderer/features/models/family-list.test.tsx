/*
 * Shows the family list with made-up rows and checks their order, folding and search. Each row
 * gets its rank flags from a small number, and a context value tells the list whether a store of
 * all models is shown as well.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FamilyListItem } from '#page/features/models/families/family-list-item.ts';
import { FamilyList } from '#page/features/models/families/family-list.tsx';
import { ModelStoreShownContext } from '#page/features/models/families/model-store-shown.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const [NEITHER, RECOMMENDED, READY, BOTH, ACTIVE] = [0, 1, 2, 3, 4];

/**
 * READY and BOTH set the ready flag, RECOMMENDED and BOTH the recommended one. NEITHER matches no
 * comparison, so all three flags stay false.
 */
const row = (name: string, rank: number | undefined, more: Partial<FamilyListItem> = {}): FamilyListItem => ({
  key: `engine:${name}`,
  anchorId: `engine-${name}`,
  name,
  search: [name],
  rank: {
    active: rank === ACTIVE,
    ready: rank === READY || rank === BOTH,
    recommended: rank === RECOMMENDED || rank === BOTH,
  },
  ...more,
});

const shown = (items: FamilyListItem[], storeShown = false) =>
  showStudio({
    pages: {
      '/settings/models': () => (
        <ModelStoreShownContext value={storeShown}>
          <FamilyList title="Speech" items={items} />
        </ModelStoreShownContext>
      ),
    },
  });

const names = () =>
  page
    .getByRole('heading', { level: 3 })
    .elements()
    .map(({ textContent }) => textContent);

test('what is used and ready stands first, what cannot run is folded away, and a search opens the row that holds the find', async () => {
  await shown([
    row('Plain', NEITHER),
    row('Ready', READY),
    row('Chosen', ACTIVE),
    row('Advised', RECOMMENDED),
    row('Best', BOTH),
    row('Foreign', READY, { folded: true }),
    row('Many', NEITHER, { body: <p>Owl and wren</p>, childSearch: ['bird/Owl', null] }),
  ]);
  await expect.element(page.getByText('Not available (1)')).toBeVisible();
  // Active comes first, then ready and recommended together, ready alone, and recommended alone.
  // Plain and Many tie and keep the order they were given in, while the folded row is absent
  // although it is ready.
  expect(names()).toEqual(['Chosen', 'Best', 'Ready', 'Advised', 'Plain', 'Many']);
  expect(page.getByText('Owl and wren').elements()).toEqual([]);

  const search = page.getByRole('searchbox', { name: 'Search' }).last();
  // Padding and capitals must not matter, since this has to find "bird/Owl". The null beside it
  // must be passed over.
  await search.fill(' OWL ');
  await expect.element(page.getByText('Owl and wren')).toBeVisible();
  expect(names()).toEqual(['Many']);
  await search.fill('nothing like it');
  await expect.element(page.getByText('No matches')).toBeVisible();
  // Escape ends the search, and a row that only the search had opened closes again.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('Owl and wren')).not.toBeInTheDocument();

  // Opened by hand this time, so the row must still be open after a search that hid it.
  await page.getByText('Many', { exact: true }).click();
  await search.fill('plain');
  await search.clear();
  await expect.element(page.getByText('Owl and wren')).toBeVisible();
});

test('below a list of all models, rows that only install one are left out', async () => {
  await shown([row('Owl', READY, { installOnly: true })], true);
  await expect.element(page.getByText('No engines or models here yet')).toBeVisible();
  expect(names()).toEqual([]);
});
