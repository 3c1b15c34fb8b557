import type { TestProject } from 'vitest/node';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { buildApplication } from '../../scripts/build.mjs';
import { makeSettledProfile } from './settled-profile.ts';

declare module 'vitest' {
  interface ProvidedContext {
    settledProfile?: string;
  }
}

/**
 * End-to-end tests drive the built application: what has changed is built before the first of them. A browser whose
 * profile each application begins with runs once for all of them.
 */
export const setup = async ({ provide }: TestProject): Promise<void> => {
  buildApplication();
  buildApplication({ only: ['listener'] });
  provide('settledProfile', await makeSettledProfile());
};
