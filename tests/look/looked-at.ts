/*
 * Reads the laid-out page texts once, while the module loads, for all importers.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { LookedAt } from './languages.ts';
import { built } from './order.ts';

export const { languages, madeUp } = JSON.parse(await readFile(join(built, 'page.json'), 'utf8')) as LookedAt;
