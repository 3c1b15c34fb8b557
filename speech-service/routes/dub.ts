/*
 * Joins the routes for dubbing into a single list, in the order below.
 */
import { exports } from './dub/exports.ts';
import { intake } from './dub/intake.ts';
import { lines } from './dub/lines.ts';
import { speech } from './dub/speech.ts';
import { translate } from './dub/translate.ts';

export const dub = [...intake, ...lines, ...translate, ...speech, ...exports];
