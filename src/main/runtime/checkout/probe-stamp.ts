/*
 * Remembers in a file inside the environment that the packages of a checkout have loaded. The
 * stamp lists paths with their sizes and modification times; `devProbeStamped` builds it afresh
 * and compares the texts, so that any difference asks for a new test.
 */
import { readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { runtimeEnvironment } from '#main/backend/runtime-layout.ts';
import { isReachable } from '#main/files/facts.ts';
import { sitePackages } from '#main/runtime/install/site-packages.ts';

const stampFile = (root: string) => join(runtimeEnvironment(root), '.ondrelle-dev-probe');

/**
 * A missing file becomes an `absent` entry and no error, so that its later appearance changes the
 * stamp too.
 */
const factsOf = (path: string): Promise<string> =>
  stat(path).then(
    ({ size, mtimeMs }) => `${path}:${size}:${Math.round(mtimeMs)}`,
    () => `${path}:absent`,
  );

/** All that decides whether the packages of a checkout load: while it stays the same, they need not be tried again. */
async function stampOf(root: string, interpreter: string): Promise<string> {
  const environment = runtimeEnvironment(root);
  const [ofWindows, ...ofOthers] = (await sitePackages(environment)) as [string, ...string[]];
  // If the first folder exists, it alone counts; otherwise all the others do, present or not.
  const packages = (await isReachable(ofWindows)) ? [ofWindows] : ofOthers;
  const project = ['uv.lock', 'pyproject.toml'].map((name) => join(root, name));
  const items = [...project, join(environment, 'pyvenv.cfg'), interpreter, ...packages];
  return (await Promise.all(items.map(factsOf))).join('\n');
}

export async function devProbeStamped(root: string, interpreter: string): Promise<boolean> {
  const written = await readFile(stampFile(root), 'utf8').catch(() => undefined);
  return written === (await stampOf(root, interpreter));
}

/** Without it, the next start only takes longer. */
export async function writeDevProbeStamp(root: string, interpreter: string): Promise<void> {
  await writeFile(stampFile(root), await stampOf(root, interpreter)).catch(() => {});
}
