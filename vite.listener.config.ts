import { defineConfig } from 'vite';

/** What understands the speech service's own takes, for its tests. */
export default defineConfig({
  build: {
    ssr: 'tests/support/known-takes.ts',
    target: 'node20',
    outDir: 'dist/listener',
    emptyOutDir: true,
    copyPublicDir: false,
  },
  ssr: { external: true },
});
