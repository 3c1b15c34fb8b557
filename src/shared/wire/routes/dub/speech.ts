import * as v from 'valibot';
import type { SentLine } from '../../dub-line.ts';
import { type DubIntake, type FittedLines, heard, type Misfit, type QcAnswer, speechManner } from '../../dubbing.ts';
import { flag, number, optional, text, unread } from '../../fields.ts';
import { type Bytes, gives, route } from '../../route.ts';

export const fit = route('POST /dub/agent-fit', {
  summary: 'Have a language model rewrite lines that do not fit their time',
  guests: true,
  json: { segments: v.array(unread<Misfit>()), target_lang: text, translation_instructions: optional(text) },
  gives: gives<FittedLines>(),
});

export const verify = route('POST /dub/qc/{id}', {
  summary: 'Listen to a dub again and compare it with its text',
  guests: true,
  query: { lang: text },
  gives: gives<QcAnswer>(),
});

export const generate = route('POST /dub/generate/{id}', {
  summary: 'Speak the lines of a dub',
  guests: true,
  json: {
    segments: v.array(unread<SentLine>()),
    /** The names of the lines, in their order. */
    segment_ids: optional(v.array(unread<string | number>())),
    /** Only these are spoken anew; without it all are. */
    regen_only: optional(v.array(unread<string | number>())),
    /** By line, the `seg_hashes` of the speech that this project has heard: others have had it spoken where they differ. */
    stored_hashes: optional(v.record(text, text)),
    language: text,
    language_code: text,
    ...speechManner,
    /** For backends that can speak faster and worse. */
    preview: optional(flag),
  },
  gives: gives<Pick<DubIntake, 'task_id'>>(),
});

export const preview = route('POST /dub/preview-segment/{id}', {
  summary: 'Hear one line before the dub is made',
  guests: true,
  json: {
    segment_id: text,
    text,
    language: text,
    instruct: optional(text),
    profile_id: optional(text),
    heard,
    speed: optional(number),
    duration: optional(number),
  },
  gives: gives<Bytes>(),
});
