/*
 * Reports how much space the app takes, how full its disks are and what to warn of, and clears
 * temporary files on request. The report measures the folders by category, then finds the volumes
 * they lie on, and derives the warnings from both. Warnings come last because they rely on the
 * sizes, and on the free space after a pretended value has been put in.
 */
import { existsSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import * as routes from '#shared/wire/routes/storage.ts';
import type { StorageCategory, StorageReport, StorageVolume, StorageWarning } from '#shared/wire/storage.ts';
import { GIB } from '#shared/utils/sizes.ts';
import { serve } from '../../http/serve.ts';
import { measure, together, volumeOf, type Measured } from '../../machine/disk.ts';
import type { Service } from '../../service.ts';

/** Below this, takes and downloads begin to fail. */
export const MIN_FREE_GB = 2;
/**
 * A volume has to be fuller than this: exactly 95 percent gives no warning.
 */
const FULL_PERCENT = 95;
const LARGEST_MODELS = 5;

/** The parts of the data folder that take most of it. */
const PARTS = {
  outputs: 'outputs',
  voices: 'voices',
  dubs: 'dub_jobs',
  batch: 'batch',
  narration: 'narration',
  logs: 'kestrane.log',
};

/** A model's folder lies in that of whoever publishes it. */
async function largestModels({ shelf: { modelsDir } }: Service) {
  // What can't be read as a folder counts as empty, so a stray file or a missing models folder
  // doesn't fail the report.
  const namesIn = (folder: string) => readdir(folder).catch(() => []);
  const publishers = await Promise.all(
    (await namesIn(modelsDir)).map(async (publisher) =>
      (await namesIn(join(modelsDir, publisher))).map((model) => `${publisher}/${model}`),
    ),
  );
  // A model is named by both folders, as publisher/model, and that name is also its path below the
  // models folder.
  const models = publishers.flat().map(async (name) => ({ name, bytes: (await measure(join(modelsDir, name))).bytes }));
  return (await Promise.all(models)).sort((one, other) => other.bytes - one.bytes).slice(0, LARGEST_MODELS);
}

async function describeStorage(service: Service): Promise<StorageReport> {
  const { settings, shelf, scratch, conditions } = service;
  const { dataDir } = settings;
  const engines = [join(dataDir, 'engines'), join(dataDir, 'reviewed')];
  // These have categories of their own. The measure of the data folder is told of them, as the
  // engines lie within it and would otherwise count twice.
  const apart = [shelf.modelsDir, scratch.place, ...engines];
  const children = Object.entries(PARTS).map(async ([id, name]) => ({ id, ...(await measure(join(dataDir, name))) }));
  const category = (
    id: string,
    path: string,
    size: Measured,
    more: Pick<StorageCategory, 'items' | 'children'> = {},
  ): StorageCategory & { path: string } => ({
    id,
    ...size,
    path,
    exists: existsSync(path),
    ...more,
  });
  // The engines show the path of their first folder, but their size is that of both together.
  const categories = [
    category('hf_cache', shelf.modelsDir, await measure(shelf.modelsDir), { items: await largestModels(service) }),
    category('data', dataDir, await measure(dataDir, apart), { children: await Promise.all(children) }),
    category('engines', engines[0]!, together(await Promise.all(engines.map((folder) => measure(folder))))),
    category('temp', scratch.place, await measure(scratch.place)),
  ];
  // A models folder on an unplugged disk has none.
  const found = await Promise.all([dataDir, shelf.modelsDir].map((folder) => volumeOf(folder).catch(() => undefined)));
  // The path of the volume is the key, so a data folder and a models folder on the same disk give
  // one volume, not two.
  const volumes = [
    ...new Map(found.filter((volume) => volume !== undefined).map((disk) => [disk.path, disk])).values(),
  ];
  // Done before the warnings are made, so that they follow the pretended free space.
  if (conditions.diskFreeGb !== undefined) for (const disk of volumes) pretendFree(disk, conditions.diskFreeGb * GIB);
  // Each warning is laid over the defaults. One about an unreadable folder keeps the zeros and the
  // plain severity, while a disk that is nearly full brings its own figures.
  return {
    volumes,
    categories,
    warnings: [
      ...volumes.flatMap(warningOf),
      ...categories.filter(({ complete }) => !complete).map(({ path }) => ({ kind: 'unreadable', path })),
    ].map((warning) => ({ severity: 'warning', free_gb: 0, min_free_gb: MIN_FREE_GB, used_percent: 0, ...warning })),
  };
}

function pretendFree(disk: StorageVolume, bytes: number) {
  // Free space can't exceed the size of the disk. With 100 GiB in total and 3 pretended free, 97
  // are used, which is 97 percent.
  disk.free_bytes = Math.min(disk.total_bytes, bytes);
  disk.used_bytes = disk.total_bytes - disk.free_bytes;
  // Rounded to one decimal: a third gives 333 and then 33.3.
  disk.used_percent = Math.round((disk.used_bytes / disk.total_bytes) * 1000) / 10;
}

function warningOf({
  path,
  free_bytes,
  used_percent,
}: StorageVolume): (Pick<StorageWarning, 'kind' | 'path'> & Partial<StorageWarning>)[] {
  // The rounded figure is also the one compared, so the warning agrees with what is shown. With
  // 1.96 GiB free it is 2, which is a warning but not critical.
  const free_gb = Math.round((free_bytes / GIB) * 10) / 10;
  const facts = { path, free_gb, used_percent };
  // The first match wins, so a volume gives one warning at most: critical below 2, plain below 4,
  // and only with more room than that does the percentage count.
  if (free_gb < MIN_FREE_GB) return [{ kind: 'low_disk', severity: 'critical', ...facts }];
  if (free_gb < 2 * MIN_FREE_GB) return [{ kind: 'low_disk', ...facts }];
  return used_percent > FULL_PERCENT ? [{ kind: 'volume_pressure', ...facts }] : [];
}

export const storageSettings = serve(routes, {
  report: ({ service }) => describeStorage(service),
  // The scratch folder itself decides what is idle, and its answer is the reply.
  clearTemporary: ({ service }) => service.scratch.clearIdle(),
});
