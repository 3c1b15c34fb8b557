import { mergeConfig } from 'vite';
import page from '../../vite.config.ts';
import { onlyLanguages, outDir } from './catalogues.ts';

export default mergeConfig(page, {
  plugins: [onlyLanguages(/\/i18n\/runtime\.ts$/, './locales', 'page.json')],
  // With the development's page of all that stands before the studio.
  define: { 'import.meta.env.DEV': 'true' },
  build: { outDir: outDir('page') },
});
