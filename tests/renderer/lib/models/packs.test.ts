/*
 * Works out which models a performance pack holds on this machine, whether they fit on the disk,
 * and which tier to propose. The catalogue is built from the packs' own lists, with 2 GB for each
 * model, so the expected sums follow from how many models a tier has.
 */
import { expect, test } from 'vitest';
import {
  largestFittingTier,
  modelDiskShortfall,
  packModelFamily,
  performancePackRepos,
  recommendedTier,
  resolvePerformanceModelPack,
} from '#page/lib/models/packs.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';

const LARGE = 'Systran/faster-whisper-large-v3';
const LARGE_ON_MLX = 'mlx-community/whisper-large-v3-mlx';

const model = (repo_id: string, more: Partial<CatalogueModel> = {}): CatalogueModel => ({
  repo_id,
  label: repo_id,
  role: 'asr',
  size_gb: 2,
  supported: true,
  ...more,
});
const catalogue = [...new Set(Object.values(performancePackRepos).flat())].map((repoId) => model(repoId));

test('a pack holds what runs here, by the faster variant where there is one', () => {
  const [first] = performancePackRepos.quality;
  const without = (repoId: string) => catalogue.filter(({ repo_id }) => repo_id !== repoId);
  // Leaving supported out differs from false: a model that doesn't say whether it runs here must
  // be left out of the pack, too.
  const { supported: _unknown, ...unproven } = model(LARGE);
  const pack = (models: CatalogueModel[]) => resolvePerformanceModelPack(models, 'quality');

  const installed = pack([...without(first!), model(first!, { installed: true, size_gb: 3 })]);
  // Five models make 11 GB, as the first has 3. It is installed, so 8 GB in four models remain to
  // be fetched.
  expect(installed).toMatchObject({ totalGb: 11, downloadGb: 8 });
  expect(installed.missing).toHaveLength(4);
  expect(pack([...catalogue, model(LARGE_ON_MLX)]).models[1]?.repo_id).toBe(LARGE_ON_MLX);
  expect(pack([...catalogue, model(LARGE_ON_MLX, { supported: false })]).models[1]?.repo_id).toBe(LARGE);
  expect(pack([...without(LARGE), unproven]).models).toHaveLength(4);
});

test('a download needs its headroom, too', () => {
  // The free space is returned unrounded, since 14.96 would read as 15.0 and seem to be enough.
  expect(modelDiskShortfall(5, 14.96)).toEqual({ need: '5.0', headroom: 10, total: '15.0', free: 14.96 });
  // Exactly enough is enough, a third argument replaces the headroom of 10, and neither unknown
  // space nor an empty download is a shortfall.
  const fitting: Parameters<typeof modelDiskShortfall>[] = [
    [5, 15],
    [5, 5, 0],
    [5, undefined],
    [0, 1],
  ];
  expect(fitting.map((sizes) => modelDiskShortfall(...sizes))).toEqual(fitting.map(() => undefined));
});

test('the best tier that fits is proposed', () => {
  // The packs need 6, 8, 10 and 10 GB.
  const cases: [preferred: 'balanced' | 'max', free: number | undefined, tier: string][] = [
    ['max', undefined, 'max'],
    ['max', 20, 'max'],
    ['max', 19, 'balanced'],
    ['balanced', 99, 'balanced'],
    ['max', 1, 'fast'],
  ];
  for (const [preferred, free, tier] of cases)
    expect(largestFittingTier(catalogue, preferred, free), `${preferred} ${free}`).toBe(tier);
});

test('a machine is offered the best pack of models that are recommended for it', () => {
  const recommending = (tier: 'fast' | 'balanced') =>
    catalogue.map((one) => ({ ...one, curated: performancePackRepos[tier].includes(one.repo_id) }));
  expect(recommendedTier(recommending('fast'), 'quality')).toBe('fast');
  expect(recommendedTier(recommending('balanced'), 'quality')).toBe('balanced');
  // The second argument is an upper limit: recommended models can lower the tier but not raise it.
  expect(recommendedTier(recommending('balanced'), 'fast')).toBe('fast');
  // Not every backend recommends any.
  expect(recommendedTier(catalogue, 'quality')).toBe('quality');
});

test('each model of a pack belongs to one family', () => {
  // A dictation_id decides first, then the first family that is known, and then the role, whatever
  // its case.
  const cases: [Partial<CatalogueModel>, string][] = [
    [{ dictation_id: 'tiny', families: ['asr'] }, 'dictation'],
    [{ families: ['other', 'llm'], role: 'tts' }, 'llm'],
    [{ role: 'Translation' }, 'translation'],
    [{ role: 'diarisation' }, 'asr'],
  ];
  for (const [more, family] of cases) expect(packModelFamily(model('a/b', more))).toBe(family);
});
