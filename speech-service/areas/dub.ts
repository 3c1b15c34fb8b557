/*
 * Joins the intake and translation routes of dubbing into one list.
 */
import { intake } from './dub/intake.ts';
import { translate } from './dub/translate.ts';

export const dub = [...intake, ...translate];
