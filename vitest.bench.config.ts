import { defineConfig } from 'vitest/config';

/** Figures are taken one after the other, with the machine to themselves. */
export default defineConfig({
  test: {
    include: ['tests/bench/*.bench.ts'],
    globalSetup: ['tests/support/build.ts'],
    reporters: ['default', './scripts/figures-table.ts'],
    pool: 'forks',
    fileParallelism: false,
    testTimeout: 300_000,
    hookTimeout: 60_000,
  },
});
