/*
 * Turns raw download jobs into what the page shows: a stage, a percentage, a reason and a place to
 * mend a failure, for one job or for several as one. What has arrived counts for more than the
 * state the job reports. The last test checks how models are sorted to family pages and engines.
 */
import { expect, test } from 'vitest';
import { familyModels, modelsForEngine } from '#page/lib/models/catalogue.ts';
import { describeInstall, describeInstallGroup, type ModelInstallJob } from '#page/lib/models/install-view.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';

const job = (state: string, more: Partial<ModelInstallJob> = {}): ModelInstallJob => ({
  repo_id: 'a/b',
  state,
  ...more,
});

test('a download’s stage and share come from what has arrived', () => {
  // Without any bytes a download still counts as queued, and with bytes a queued one counts as
  // downloading. 999 of 1000 is 99.9 % and is rounded down, so 100 appears only when nothing is
  // left to fetch.
  const cases: [job: ModelInstallJob, view: object][] = [
    [job('done'), { stage: 'ready', pct: 100 }],
    [job('downloading'), { stage: 'queued', pct: null }],
    [job('queued', { bytes_done: 10 }), { stage: 'downloading', pct: null, totalBytes: null }],
    [job('downloading', { bytes_done: 999, total_bytes: 1000, rate: 5 }), { stage: 'downloading', pct: 99, rate: 5 }],
    [
      job('downloading', { bytes_done: 1000, total_bytes: 1000, rate: 5 }),
      { stage: 'finishing', pct: 100, rate: null },
    ],
    [job('downloading', { phase: 'cancelling' }), { stage: 'cancelling' }],
    [job('install_cancelled', { error: 'x' }), { stage: 'cancelled', reason: null, detail: null }],
  ];
  for (const [from, view] of cases) expect(describeInstall(from)).toMatchObject(view);
});

test('a failure says what happened and where it is mended', () => {
  // The reason skips the traceback line and joins runs of spaces. It is cut to 160 characters with
  // the ellipsis included: "No room " has 8, then 151 times x, then "…".
  const error = `\n  Traceback (most recent call last):\r\n  No   room ${'x'.repeat(300)}`;
  const view = describeInstall(job('failed', { error, docs_topic: 'HF_MIRROR_GATED', retry_at: 1200 }));
  expect(view).toMatchObject({ problem: 'mirror_gated', retryAt: 1200, recovery: { to: '/settings/models' } });
  expect(view.reason).toMatch(/^No room x+…$/);
  expect(view.reason).toHaveLength(160);
  expect(describeInstall(job('failed', { docs_topic: 'AUDIO_IO_FAILED' }))).toMatchObject({
    problem: null,
    reason: null,
    recovery: { to: '/settings/storage' },
  });
  // Each plain object inherits toString, so a bare lookup by topic would find a function here
  // instead of nothing.
  expect(describeInstall(job('failed', { docs_topic: 'toString' }))).toMatchObject({ problem: null, recovery: null });
});

test('several downloads read as one', () => {
  const running = job('downloading', { bytes_done: 25, total_bytes: 100, rate: 25 });
  const finishing = job('downloading', { bytes_done: 100, total_bytes: 100 });
  // The finished job has no sizes and adds nothing: 125 of 200 bytes are 62.5 %, shown as 62, and
  // the 75 left at 25 a second take 3 seconds.
  expect(describeInstallGroup([job('done'), finishing, running])).toMatchObject({
    stage: 'downloading',
    pct: 62,
    rate: 25,
    etaSeconds: 3,
  });
  expect(describeInstallGroup([finishing, job('queued')])).toMatchObject({ stage: 'queued', totalBytes: null });
  expect(describeInstallGroup([job('done'), job('failed')])).toBeNull();
});

test('models find their page and their engine', () => {
  const model = (repo_id: string, more: Partial<CatalogueModel> = {}): CatalogueModel => ({
    repo_id,
    label: repo_id,
    role: 'asr',
    ...more,
  });
  const ids = (models: CatalogueModel[]) => models.map(({ repo_id }) => repo_id);
  const models = [
    model('plain', { role: 'ASR' }),
    model('typist', { dictation_id: 'd' }),
    model('who', { role: 'Diarization' }),
    model('both', { families: ['diarisation'] }),
  ];
  // A dictation_id takes a model off the page of its role, while a family is added to the role.
  expect(ids(familyModels(models, 'asr'))).toEqual(['plain', 'both']);
  expect(ids(familyModels(models, 'dictation'))).toEqual(['typist']);
  expect(ids(familyModels(models, 'diarisation'))).toEqual(['who', 'both']);

  const engines = { engines: ['e'] };
  const linked = [model('C', engines), model('A', engines), model('B'), model('D')];
  // Models from the third argument come first and in its order; linked ones follow, without
  // repeating A.
  expect(ids(modelsForEngine('e', linked, [{ repo_id: 'B' }, { repo_id: 'A' }]))).toEqual(['B', 'A', 'C']);
  expect(ids(modelsForEngine('nllb', [model('facebook/nllb-200-distilled-600M')]))).toHaveLength(1);
});
