import { join } from 'node:path';
import type { Conditions } from '#speech/control/conditions.ts';

const LISTENER = join(import.meta.dirname, '../../dist/listener/known-takes.js') as `${string}.js`;

/** For the control variable: a speech service that understands whatever it has spoken itself, at once and without a mistake. */
export const speechControl = (conditions: Partial<Conditions> = {}) =>
  JSON.stringify({ listener: LISTENER, ...conditions } satisfies Partial<Conditions>);
