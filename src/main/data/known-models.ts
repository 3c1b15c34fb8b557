import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import type { ResetRoots } from '#main/backend/backend-storage.ts';
import { ownershipOf } from '#main/files/ownership.ts';
import { canonical, named, samePath, strictlyWithin } from '#main/files/paths.ts';
import { readJson } from '#node/files/read-json.ts';

/** The built-in speech service keeps each model in the folder of its publisher, with a list of its files. */
const FILE_LIST = 'files.json';
const fileList = v.object({ files: v.pipe(v.array(v.object({ sha256: v.string() })), v.nonEmpty()) });
/** Says that the folder has been given what comes with the service: without it, it is given that again. */
const PROVIDED = '.provided';
const FETCHED = 'models--*';

/** All models in a folder that may hold other things too; undefined: all of it is the application's. */
export async function knownModels(
  { data, models }: Pick<ResetRoots, 'data' | 'models'>,
  home: string,
): Promise<string[] | undefined> {
  const [realModels, realData] = await Promise.all([canonical(models), canonical(data)]);
  if (realModels && realData && strictlyWithin(realModels, realData)) {
    const usual = samePath(realModels, join(realData, 'models'));
    if (usual || (await ownershipOf(data, home)) === 'place') return undefined;
  }
  if ((await ownershipOf(models, home, true)) !== 'contents') return undefined;
  const shared = await Promise.all([named([PROVIDED, FETCHED], models), named([FETCHED], join(models, 'hub'))]);
  return [...shared.flat(), ...(await publishedModels(models))];
}

async function publishedModels(folder: string): Promise<string[]> {
  const publishers = await foldersIn(folder);
  const models = (await Promise.all(publishers.map(foldersIn))).flat();
  return models.filter(hasFileList);
}

async function foldersIn(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  return entries.filter((entry) => entry.isDirectory()).map(({ name }) => join(folder, name));
}

/** Other programs have files of this name, too. */
const hasFileList = (model: string): boolean => readJson(join(model, FILE_LIST), fileList) !== undefined;
