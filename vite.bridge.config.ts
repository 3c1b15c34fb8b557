import { defineConfig } from 'vite';
import { OLDEST_BROWSER } from './src/shared/config/oldest-browser.ts';

/** The script that puts the bridge into every page of the application. It runs by itself, without modules. */
export default defineConfig({
  build: {
    target: OLDEST_BROWSER,
    outDir: 'dist/bridge',
    emptyOutDir: true,
    copyPublicDir: false,
    lib: { entry: 'src/bridge/index.ts', formats: ['iife'], name: 'bridge', fileName: () => 'index.js' },
  },
});
