import { randomBytes } from 'node:crypto';
import { mkdir, realpath, rm, stat, writeFile } from 'node:fs/promises';
import { isAbsolute, join } from 'node:path';
import { grantPath } from '#node/files/path-grant.ts';
import { run } from '#node/programs/run.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import type { Authorization } from '#shared/wire/files.ts';

export type MediaTool = 'ffmpeg' | 'ffprobe';

/**
 * Lets the backend use one path that the user picked: the page never names a path to it, only this token, and the
 * backend finds the path in a file that only the host can have written.
 */
async function writeAuthorization(
  dataDirectory: string,
  kind: MediaTool | 'models_dir',
  path: string,
  scope?: string,
): Promise<Authorization> {
  return { authorization: await grantPath(await realpath(dataDirectory), path, { kind, scope }), path };
}

/** The picked program has to say itself that it is the tool. */
export async function authorizeMediaTool(
  dataDirectory: string,
  selected: string,
  kind: MediaTool,
): Promise<Authorization> {
  if (!isAbsolute(dataDirectory) || !isAbsolute(selected)) throw new Error('Expected absolute paths');
  const program = await realpath(selected);
  if (!(await stat(program)).isFile()) throw new Error('Expected an executable file');
  const { code, output, errors } = await run(program, ['-version'], { timeoutMs: 5000 });
  if (code !== 0 || !`${output}${errors}`.trimStart().startsWith(`${kind} version `))
    throw new KnownFailure('Selected executable does not match the media tool', { kind: 'wrong_tool' });
  return await writeAuthorization(dataDirectory, kind, program);
}

/** An empty selection gives the folder back to the backend's default. */
export async function authorizeModelsDirectory(dataDirectory: string, selected: string): Promise<Authorization> {
  assertDataDirectory(dataDirectory);
  if (selected === '') return await writeAuthorization(dataDirectory, 'models_dir', '');
  assertModelsDirectory(selected);
  await mkdir(selected, { recursive: true });
  const folder = await realFolder(selected);
  const probe = join(folder, `.ondrelle-write-test-${randomBytes(8).toString('hex')}`);
  try {
    await writeFile(probe, 'ok', { flag: 'wx', mode: 0o600 });
  } catch (error) {
    throw new KnownFailure('Directory is not writable', { kind: 'folder_closed' }, { cause: error });
  } finally {
    await rm(probe, { force: true }).catch(() => {});
  }
  return await writeAuthorization(dataDirectory, 'models_dir', folder);
}

/** For looking up one engine's local models: nothing is created or written there. */
export async function authorizeModelsDirectoryReadOnly(
  dataDirectory: string,
  selected: string,
  engine: string,
): Promise<Authorization> {
  assertDataDirectory(dataDirectory);
  if (!/^[a-z\d-]+$/.test(engine)) throw new Error('Invalid engine');
  assertModelsDirectory(selected);
  const folder = await realFolder(selected);
  return await writeAuthorization(dataDirectory, 'models_dir', folder, `local-model-discover:${engine}`);
}

function assertDataDirectory(path: string): void {
  if (!isAbsolute(path)) throw new Error('Expected an absolute data directory');
}

function assertModelsDirectory(path: string): void {
  if (!isAbsolute(path)) throw new Error('Expected an absolute models directory');
}

async function realFolder(path: string): Promise<string> {
  const folder = await realpath(path);
  if (!(await stat(folder)).isDirectory()) throw new Error('Expected a directory');
  return folder;
}
