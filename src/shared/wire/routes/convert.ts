/*
 * One route that takes a recording or film as a form, because a file goes with it. Only `audio`
 * and `profile_id` have to be given.
 */
import { flag, optional, text, upload } from '../fields.ts';
import { gives, route } from '../route.ts';
import type { ConversionResult } from '../takes.ts';

export const convert = route('POST /convert', {
  summary: 'Say a recording or a film again in another voice',
  guests: true,
  form: {
    audio: upload,
    profile_id: text,
    match_duration: optional(flag),
    language: optional(text),
    keep_delivery: optional(flag),
    by_workflow: optional(flag),
  },
  gives: gives<ConversionResult>(),
});
