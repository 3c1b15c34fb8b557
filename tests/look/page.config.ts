import { mergeConfig, type Plugin } from 'vite';
import page from '../../vite.config.ts';
import { languageOf } from './languages.ts';

const { ONDRELLE_LOOK_FOLDER: folder, ONDRELLE_LOOK_LANGUAGE: language } = process.env;
const { code, texts } = languageOf(language!);

const CATALOGUE = 'virtual:catalogue';

/** The page has this language beside English, and no others. */
const onlyLanguage: Plugin = {
  name: 'only-language',
  enforce: 'pre',
  resolveId: (id) => (id === CATALOGUE ? `\0${id}` : undefined),
  load: (id) => (id === `\0${CATALOGUE}` ? `export default ${JSON.stringify(texts)}` : undefined),
  transform: {
    filter: { id: /\/i18n\/runtime\.ts$/ },
    handler(source) {
      const changed = source.replace(
        /import\.meta\.glob<\w+>\([^)]*\)/,
        `{ './locales/${code}.json': () => import('${CATALOGUE}') }`,
      );
      if (changed === source) throw new Error('The page no longer loads its catalogues as this build expects.');
      return changed;
    },
  },
};

export default mergeConfig(page, { plugins: [onlyLanguage], build: { outDir: `${folder}/page` } });
