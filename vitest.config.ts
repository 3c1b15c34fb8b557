import { availableParallelism, totalmem } from 'node:os';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import { chromiumArgs, chromiumPath } from './tests/support/chromium.ts';
import { keepModules } from './tests/support/kept-modules.ts';
import base from './vite.config.ts';

/** How many test files of each kind run at once. About half of them wait at any moment; each may hold a browser. */
const workers = Math.max(2, Math.min(availableParallelism(), Math.round(totalmem() / (3 * 2 ** 30))));

const node = (name: string, more: object) => ({
  extends: true as const,
  test: {
    name,
    environment: 'node' as const,
    include: [`tests/${name}/**/*.test.ts`],
    // Programs take their time to start on a busy machine.
    expect: { poll: { timeout: 25_000 } },
    testTimeout: 60_000,
    hookTimeout: 60_000,
    ...more,
  },
});

export default mergeConfig(
  { ...base, root: import.meta.dirname, publicDir: 'src/renderer/public', build: undefined },
  defineConfig({
    test: {
      maxWorkers: workers,
      // Nobody watches there: what fails once for a busy machine's sake is tried again, what is broken fails twice.
      retry: process.env['CI'] ? 1 : 0,
      reporters: ['default', './scripts/closing-line.ts'],
      projects: [
        node('shared', { pool: 'threads', isolate: false }),
        node('main', { pool: 'forks' }),
        // Some recognise and speak for seconds on all cores, which others need at the same time.
        node('speech', { pool: 'forks', globalSetup: ['tests/support/build-speech.ts'], testTimeout: 180_000 }),
        node('e2e', {
          pool: 'forks',
          globalSetup: ['tests/support/build.ts'],
          testTimeout: 240_000,
          hookTimeout: 240_000,
          sequence: { groupOrder: 1 },
          // An application is several programs, which have to answer each other in time.
          maxWorkers: Math.ceil(workers * 0.75),
        }),
        {
          extends: true,
          plugins: [keepModules()],
          optimizeDeps: { entries: ['src/renderer/src/**/*.{ts,tsx}'], include: ['axe-core'] },
          test: {
            name: 'page',
            setupFiles: ['tests/support/page/setup.ts'],
            // Media and drawing take their time on a busy machine.
            expect: { poll: { timeout: 10_000 } },
            testTimeout: 60_000,
            hookTimeout: 60_000,
            include: ['tests/renderer/**/*.test.{ts,tsx}'],
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwright({ launchOptions: { executablePath: chromiumPath, args: chromiumArgs } }),
              instances: [{ browser: 'chromium' }],
            },
          },
        },
      ],
    },
  }),
);
