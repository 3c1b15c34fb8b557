// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { buildApplication } from '../../scripts/build.mjs';

/** Tests that start the speech service as a program need it built. */
export const setup = (): void => buildApplication({ only: ['speech', 'listener'] });
