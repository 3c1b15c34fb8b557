// A process of its own: the build tool sets NODE_ENV, which everything started later would inherit.
import { build } from 'vite';

await Promise.all(
  process.argv.slice(2).map((configFile) => build({ configFile, logLevel: 'warn', build: { emptyOutDir: false } })),
);
