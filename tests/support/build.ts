// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { buildApplication } from '../../scripts/build.mjs';

/** End-to-end tests drive the built application: what has changed is built before the first of them. */
export const setup = (): void => {
  buildApplication();
  buildApplication({ only: ['listener'] });
};
