/*
 * Checks the helpers behind the support page: how a donation file is read or given up for the
 * bundled figures, how progress and money are worked out, and how sponsors are grouped. fetch is
 * stubbed for each file, so the loader is called directly.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  BUNDLED_PROGRESS,
  formatMoney,
  isGoalMet,
  loadDonationProgress,
  progressPct,
} from '#page/features/support/donation.ts';
import { sponsorGroups } from '#page/features/support/sponsors.ts';

afterEach(() => vi.unstubAllGlobals());

test('the goal shows what its file says, and what came with the page wherever that makes no sense', async () => {
  // Small oddities are mended: "12" becomes 12, -5 becomes 0 and 2.6 sponsors become 3. A goal of
  // 0 or a missing raised discards the whole file.
  const cases: [file: unknown, shown: object][] = [
    [
      { raised: 250, goal: 200 },
      { raised: 250, currency: 'USD', sponsorCount: 0, updated: '' },
    ],
    [
      { raised: '12', goal: 200, sponsorCount: 2.6 },
      { raised: 12, sponsorCount: 3 },
    ],
    [{ raised: -5, goal: 200 }, { raised: 0 }],
    [{ raised: 5, goal: 0 }, BUNDLED_PROGRESS],
    [{ goal: 200 }, BUNDLED_PROGRESS],
    ['no record', BUNDLED_PROGRESS],
  ];
  for (const [body, shown] of cases) {
    vi.stubGlobal('fetch', async () => Response.json(body));
    expect(await loadDonationProgress(AbortSignal.timeout(1000)), JSON.stringify(body)).toMatchObject(shown);
  }
  vi.stubGlobal('fetch', async () => new Response('', { status: 404 }));
  expect(await loadDonationProgress(AbortSignal.timeout(1000))).toBe(BUNDLED_PROGRESS);

  const met = { ...BUNDLED_PROGRESS, raised: 250 };
  // progressPct gives a share, where 1 stands for a goal that is met.
  expect([progressPct(met), isGoalMet(met), isGoalMet(BUNDLED_PROGRESS)]).toEqual([1, true, false]);
  // Whole amounts lose their cents. "XX" isn't a three-letter currency code, and the amount comes
  // out in whole dollars, 12.5 as $13.
  expect([formatMoney(10, 'USD'), formatMoney(12.5, 'USD'), formatMoney(12.5, 'XX')]).toEqual(['$10', '$12.50', '$13']);
});

test('sponsors stand by their tier, and those of an unknown one come last', () => {
  const sponsor = (name: string, tier: string) => ({ name, tier, logoUrl: '', url: '' });
  // "platinum" isn't a known tier, so A moves from first to last, under null.
  const groups = sponsorGroups([sponsor('A', 'platinum'), sponsor('B', 'supporter'), sponsor('C', 'strategic')]);
  expect(groups.map(({ tier, sponsors }) => [tier, sponsors[0]!.name])).toEqual([
    ['strategic', 'C'],
    ['supporter', 'B'],
    [null, 'A'],
  ]);
});
