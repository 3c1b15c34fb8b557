import { defineConfig } from 'vite';

/** The built-in speech service. Its packages stay outside the bundle: the synthesizer may not be shipped inside it. */
export default defineConfig({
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
  ssr: { external: true },
});
