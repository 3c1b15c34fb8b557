import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isReachable } from '#main/files/facts.ts';
import { sitePackages } from './site-packages.ts';

/** Names the installed packages that lack files which they say they have. */
export async function incompletePackages(environment: string): Promise<string[]> {
  const incomplete: string[] = [];
  for (const folder of await sitePackages(environment)) {
    for (const info of await readdir(folder).catch((): string[] => [])) {
      if (!info.endsWith('.dist-info')) continue;
      const record = await readFile(join(folder, info, 'RECORD'), 'utf8').catch(() => '');
      if (await lacksFiles(folder, record)) incomplete.push(info.split('-', 1)[0]!);
    }
  }
  return incomplete;
}

/** Each line holds a path, which may be quoted, a digest and a size. */
async function lacksFiles(folder: string, record: string): Promise<boolean> {
  for (const [, path] of record.matchAll(/^"?(.+?)"?,[^,]*,\d*\r?$/gm)) {
    if (!(await isReachable(join(folder, path!)))) return true;
  }
  return false;
}
