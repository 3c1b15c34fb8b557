import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import type { PythonRepairPlan } from '#shared/wire/python-runtime.ts';

/** Of modules whose package has another name. */
const IMPORT_PACKAGE_ALIAS: Readonly<Record<string, string>> = {
  faster_whisper: 'faster-whisper',
  pkg_resources: 'setuptools',
  PIL: 'pillow',
};
const SYSTEM_FOLDERS = ['/usr/', '/System/', 'C:\\Windows\\', 'C:\\Program Files\\'].map((path) => path.toLowerCase());

/** Only into an environment of the user's own is anything ever installed. */
export function isVenvInterpreter(path: string): boolean {
  const python = resolve(path);
  if (SYSTEM_FOLDERS.some((folder) => python.toLowerCase().startsWith(folder))) return false;
  return existsSync(join(dirname(dirname(python)), 'pyvenv.cfg'));
}

const packageKey = (name: string) => name.toLowerCase().replaceAll('_', '-');

/** The packages that the backend's project names, as it names them. */
function reviewedPackages(project: string): Map<string, string> {
  const list = /^dependencies[ \t]*=[ \t]*\[([^]*?)^\s*\]\s*$/m.exec(project)?.[1] ?? '';
  const entry = /^[ \t]*(["'])((\w[\w.-]*)(?:[ \t]*(?:[<>=!~]|@[ \t]*https?:\/\/)(?:(?!\1).)*)?)\1/gm;
  return new Map([...list.matchAll(entry)].map(([, , text, name]) => [packageKey(name!), text!.trim()]));
}

/** What would bring the missing modules. Undefined as soon as one of them comes with no reviewed package. */
export async function buildPythonRepairPlan(
  interpreter: string,
  missingModules: readonly string[],
  bundle: string,
): Promise<PythonRepairPlan | undefined> {
  const project = await readFile(join(bundle, 'pyproject.toml'), 'utf8').catch(() => '');
  const reviewed = reviewedPackages(project);
  const packages = new Set<string>();
  for (const module of missingModules) {
    const name = module.split('.')[0]!;
    const found = reviewed.get(packageKey(IMPORT_PACKAGE_ALIAS[name] ?? name));
    if (found === undefined) return undefined;
    packages.add(found);
  }
  return packages.size > 0 ? { interpreter: resolve(interpreter), packages: [...packages].toSorted() } : undefined;
}
