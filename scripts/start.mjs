/*
 * Gives launch the folder dist and the tidy build that fills it.
 */
import { buildApplication } from './build.mjs';
import { launch } from './launch.mjs';

await launch('dist', () => buildApplication({ tidy: true }));
