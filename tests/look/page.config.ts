import { mergeConfig } from 'vite';
import page from '../../vite.config.ts';
import { oneLanguage, outDir } from './one-language.ts';

export default mergeConfig(page, {
  plugins: [oneLanguage(/\/i18n\/runtime\.ts$/, './locales', 'page.json')],
  build: { outDir: outDir('page') },
});
