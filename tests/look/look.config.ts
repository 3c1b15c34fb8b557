/*
 * Runs the look files one by one in forked processes, allowing each test an hour.
 */
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['tests/look/*.look.ts'],
    reporters: ['dot'],
    pool: 'forks',
    // Each has several applications open.
    fileParallelism: false,
    testTimeout: 3_600_000,
    hookTimeout: 300_000,
  },
});
