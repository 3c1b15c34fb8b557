import { mergeConfig } from 'vite';
import page from '../../vite.config.ts';
import { oneLanguage, outDir } from './one-language.ts';

export default mergeConfig(page, {
  plugins: [oneLanguage(/\/i18n\/runtime\.ts$/, './locales', 'page.json')],
  // With the development's page of all that stands before the studio.
  define: { 'import.meta.env.DEV': 'true' },
  build: { outDir: outDir('page') },
});
