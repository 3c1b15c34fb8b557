import { defineConfig } from 'vite';
import { notePackages } from './scripts/package/note-packages.ts';
// Read here too, so that a wrong address of the cloud ends the build.
import './src/main/account/account-config.ts';

export default defineConfig({
  plugins: [notePackages],
  publicDir: 'src/main/public',
  build: {
    ssr: true,
    target: 'node20',
    outDir: 'dist/main',
    emptyOutDir: true,
    rolldownOptions: {
      input: {
        index: 'src/main/index.ts',
        'ask-running': 'src/main/ask-running.ts',
        'desktop-bridge': 'src/main/desktop-bridge/index.ts',
        'repair-mcp-server': 'src/main/agents/tool-server/index.ts',
        'workers/word': 'src/main/user-files/word-worker.ts',
      },
      output: { entryFileNames: '[name].js', chunkFileNames: 'chunks/[name]-[hash].js' },
    },
  },
  ssr: { noExternal: true },
});
