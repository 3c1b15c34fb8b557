/*
 * Writes a small tree of backend sources whose lock file names the given wheels at the addresses
 * of the servers that offer them.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Wheel } from './wheels.ts';

/** The backend's sources as an installed application carries them, small enough for this. */
export function writeBundle(folder: string, wheels: readonly Wheel[], origins: { packages: string; torch: string }) {
  // A version such as `2.10.0+cpu` gets no entry in the lock.
  const locked = wheels.filter(({ version }) => !version.endsWith('+cpu'));
  const files = {
    'backend/main.py': '# The stand-in for the interpreter runs the built-in speech service instead.\n',
    'config/settings.json': '{}\n',
    'dedirarur/__init__.py': '',
    'pyproject.toml': '[project]\nname = "speech-backend"\nrequires-python = ">=3.11"\n',
    'uv.lock': `version = 1\n${locked.map((wheel) => lockEntry(wheel, origins)).join('')}`,
    'scripts/windows-rocm-recipe.json': '{}\n',
    'scripts/smoke_windows_rocm.py': '',
    'README.md': 'The speech backend.\n',
    LICENSE: 'For tests.\n',
  };
  for (const [name, text] of Object.entries(files)) {
    const path = join(folder, name);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, text);
  }
}

/**
 * A path under `/packages/` gets the first origin, any other the second. `encodeURI` leaves a plus
 * sign alone, so `a+b.whl` is turned into `a%2Bb.whl` afterwards. `uv.mjs` reads the address, hash
 * and size with one pattern, so they must stay in this order on one line.
 */
const lockEntry = (
  { name, version, path, sha256, size }: Wheel,
  { packages, torch }: { packages: string; torch: string },
) => `
[[package]]
name = "${name}"
version = "${version}"
wheels = [
    { url = "${path.startsWith('/packages/') ? packages : torch}${encodeURI(path).replaceAll('+', '%2B')}", hash = "sha256:${sha256}", size = ${size} },
]
`;
