import { readFile } from 'node:fs/promises';
import { relative } from 'node:path';
import { gzipSync } from 'node:zlib';
import { build, type Plugin, type Rolldown } from 'vite';
import { figure } from '#tests/support/figure.ts';

// The test runner's own word would bring the libraries' development editions.
process.env['NODE_ENV'] = 'production';

const PACKAGE_IMPORT = /^import (?!type\b)([^'"]+) from ['"]([^.#'"][^'"]*)['"];/gm;
const ENGLISH = '#page/i18n/locales/en.ts';

/** What the page loads before it shows anything: the entry with all that it needs at once. */
async function startChunks(options: Parameters<typeof build>[0]): Promise<Rolldown.OutputChunk[]> {
  const built = await build({ configFile: 'vite.config.ts', logLevel: 'error', ...options });
  const { output } = (Array.isArray(built) ? built[0] : built) as Rolldown.RolldownOutput;
  const chunks = output.filter((file) => file.type === 'chunk');
  const needed = new Set(chunks.filter((chunk) => chunk.isEntry || chunk.facadeModuleId?.endsWith('/src/start.tsx')));
  for (const chunk of needed) {
    for (const name of chunk.imports) {
      const found = chunks.find((one) => one.fileName === name);
      if (found) needed.add(found);
    }
  }
  return [...needed];
}

const zipped = (chunks: Rolldown.OutputChunk[]) => gzipSync(chunks.map((chunk) => chunk.code).join('\n')).length;

/** A page that takes the same things from the same packages, and the English texts, and does nothing with them. */
async function librariesAlone(start: Rolldown.OutputChunk[]): Promise<string> {
  const own = start.flatMap((chunk) => chunk.moduleIds).filter((id) => /^[^\0]*\/src\/.*\.tsx?$/.test(id));
  const lines: string[] = [`import * as english from '${ENGLISH}';`];
  const names = ['english'];
  for (const file of own) {
    const text = await readFile(file, 'utf8');
    for (const [, clause = '', from] of text.matchAll(PACKAGE_IMPORT)) {
      const [, main, star, list = ''] = /^(\w+)?,?\s*(?:\* as (\w+))?\s*(?:\{([^}]*)\})?$/.exec(clause.trim()) ?? [];
      const taken = list.split(',').flatMap((item) => /^\s*(?!type\b)(\w+)/.exec(item)?.[1] ?? []);
      // Of a whole package only what is called counts, as in the bundle. Types have capital letters.
      const called = star
        ? [...text.matchAll(new RegExp(`\\b${star}\\.([a-z]\\w*)`, 'g'))].map(([, name]) => name!)
        : [];
      for (const name of new Set([...(main ? ['default'] : []), ...called, ...taken])) {
        const local = `_${names.length}`;
        lines.push(`import { ${name} as ${local} } from '${from}';`);
        names.push(local);
      }
    }
  }
  return `${lines.join('\n')}\nglobalThis.kept = [${names.join()}];`;
}

/** Where to look when the figure is missed: what could come after the first screen is most likely among these. */
const largest = (chunks: Rolldown.OutputChunk[]) =>
  chunks
    .flatMap((chunk) => Object.entries(chunk.modules))
    .filter(([id]) => /^[^\0]*\/src\/(?!.*i18n\/locales\/).*\.tsx?$/.test(id))
    .map(([id, { code }]) => ({ module: relative('', id), kB: gzipSync(code ?? '').length / 1000 }))
    .toSorted((one, other) => other.kB - one.kB)
    .slice(0, 20);

const AT_MOST = 1.15;

figure('the start bundle, against its libraries and the English texts alone', { atMost: AT_MOST }, async () => {
  const start = await startChunks({ build: { write: false } });
  const code = await librariesAlone(start);
  const reference: Plugin = {
    name: 'reference',
    enforce: 'pre',
    // Beside the page's own code, so that names of packages and rooms mean the same.
    resolveId: (id) => (id === 'reference' ? `${process.cwd()}/src/renderer/src/reference.ts` : null),
    load: (id) => (id.endsWith('/reference.ts') ? code : null),
  };
  const alone = await startChunks({
    plugins: [reference],
    build: { write: false, rolldownOptions: { input: 'reference' } },
  });
  const [own, bare] = [zipped(start), zipped(alone)];
  console.log(`${(own / 1000).toFixed(0)} kB, libraries and texts ${(bare / 1000).toFixed(0)} kB`);
  if (own / bare > AT_MOST) console.table(largest(start));
  return own / bare;
});
