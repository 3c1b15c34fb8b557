import { defineConfig } from 'vite';
import facts from './package.json' with { type: 'json' };
import { notePackages } from './scripts/package/note-packages.ts';

/**
 * The built-in speech service. The packages that it runs with, its `dependencies`, stay outside the bundle: some are
 * programs of their own, and the synthesizer may not be shipped inside it.
 */
export default defineConfig({
  plugins: [notePackages],
  build: {
    ssr: true,
    target: 'node20',
    outDir: 'dist/speech',
    emptyOutDir: true,
    copyPublicDir: false,
    rolldownOptions: {
      input: {
        index: 'speech-service/index.ts',
        worker: 'speech-service/worker.ts',
        engine: 'speech-service/native/program.ts',
      },
      output: { entryFileNames: '[name].js', chunkFileNames: 'chunks/[name]-[hash].js' },
    },
  },
  ssr: { noExternal: true, external: Object.keys(facts.dependencies) },
});
