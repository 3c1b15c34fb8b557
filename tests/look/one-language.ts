import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

/** Where the application to look at is built. */
const FOLDER = process.env['ONDRELLE_LOOK_FOLDER']!;
const CATALOGUE = 'virtual:catalogue';

export const outDir = (part: string): string => join(FOLDER, part);

/** In place of all translations that a module loads from its folder there is this one, which lies in no folder. */
export function oneLanguage(module: RegExp, folder: string, file: string): Plugin {
  const { code, texts } = JSON.parse(readFileSync(join(FOLDER, file), 'utf8')) as { code: string; texts: object };
  return {
    name: 'one-language',
    enforce: 'pre',
    resolveId: (id) => (id === CATALOGUE ? `\0${id}` : undefined),
    load: (id) => (id === `\0${CATALOGUE}` ? `export default ${JSON.stringify(texts)}` : undefined),
    transform: {
      filter: { id: module },
      handler(source) {
        const changed = source.replace(
          /import\.meta\.glob<[^(]*>\([^)]*\)/,
          `{ '${folder}/${code}.json': () => import('${CATALOGUE}') }`,
        );
        if (changed === source) throw new Error('The catalogues are no longer loaded as this build expects.');
        return changed;
      },
    },
  };
}
