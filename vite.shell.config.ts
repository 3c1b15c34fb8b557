import { defineConfig } from 'vite';
import { OLDEST_BROWSER } from './src/shared/config/oldest-browser.ts';

/** The shell's files beside the host: the script that starts every page, and the browser's helper extension. */
export default defineConfig({
  publicDir: 'src/shell/chromium/files',
  build: {
    target: OLDEST_BROWSER,
    outDir: 'dist/shell',
    emptyOutDir: true,
    lib: {
      entry: 'src/shell/chromium/page/start.ts',
      formats: ['iife'],
      name: 'shellPage',
      fileName: () => 'start.js',
    },
  },
});
