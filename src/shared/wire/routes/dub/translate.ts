import * as v from 'valibot';
import type { SourceLine, TranslateAnswer } from '../../dubbing.ts';
import { soundList, flag, lenient, optional, text, unread } from '../../fields.ts';
import { gives, route } from '../../route.ts';

const term = /* @__PURE__ */ v.object({ source: text, target: text, note: lenient(text) });

export const translate = route('POST /dub/translate', {
  summary: 'Put texts into another language',
  guests: true,
  json: {
    segments: v.array(unread<SourceLine>()),
    source_lang: optional(text),
    target_lang: text,
    provider: optional(text),
    job_id: optional(text),
    quality: optional(text),
    dialect: optional(text),
    glossary: optional(soundList(term)),
    auto_glossary: optional(flag),
    translation_instructions: optional(text),
    /** Whether a language model reads its translations a second time. */
    reflect: optional(flag),
    /** Whether it uses few words, and a shorter wording is offered for each line that still takes too long. */
    condense: optional(flag),
  },
  gives: gives<TranslateAnswer>(),
});
