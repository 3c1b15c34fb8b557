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
    /** Whether translations are looked over again, and shorter ones offered, by backends that can. */
    reflect: optional(flag),
    condense: optional(flag),
  },
  gives: gives<TranslateAnswer>(),
});
