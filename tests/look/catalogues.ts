import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import type { LookedAt } from './languages.ts';

/** Where the application to look at is built. */
const FOLDER = process.env['ONDRELLE_LOOK_FOLDER']!;
const CATALOGUE = 'virtual:catalogue/';

export const outDir = (part: string): string => join(FOLDER, part);

/** In place of all translations that a module loads from its folder there are these, which lie in no folder. */
export function onlyLanguages(module: RegExp, folder: string, file: string): Plugin {
  const { languages } = JSON.parse(readFileSync(join(FOLDER, file), 'utf8')) as LookedAt;
  const texts = new Map(languages.map((language) => [`\0${CATALOGUE}${language.code}`, language.texts]));
  const files = languages.map(({ code }) => `'${folder}/${code}.json': () => import('${CATALOGUE}${code}')`);
  return {
    name: 'only-languages',
    enforce: 'pre',
    resolveId: (id) => (id.startsWith(CATALOGUE) ? `\0${id}` : undefined),
    load: (id) => (texts.has(id) ? `export default ${JSON.stringify(texts.get(id))}` : undefined),
    transform: {
      filter: { id: module },
      handler(source) {
        const changed = source.replace(/import\.meta\.glob<[^(]*>\([^)]*\)/, `{ ${files.join()} }`);
        if (changed === source) throw new Error('The catalogues are no longer loaded as this build expects.');
        return changed;
      },
    },
  };
}
