import * as v from 'valibot';
import type { TranslateAnswer } from '../../dubbing.ts';
import { flag, number, optional, text } from '../../fields.ts';
import { gives, route } from '../../route.ts';

const line = /* @__PURE__ */ v.object({
  id: text,
  text,
  direction: optional(text),
  start: optional(number),
  end: optional(number),
  /** How much time there is to say it. */
  slot_seconds: optional(number),
});

const term = /* @__PURE__ */ v.object({ source: text, target: text, note: optional(text) });

export const translate = route('POST /dub/translate', {
  summary: 'Put texts into another language',
  guests: true,
  json: {
    segments: v.array(line),
    source_lang: optional(text),
    target_lang: text,
    provider: optional(text),
    job_id: optional(text),
    quality: optional(text),
    dialect: optional(text),
    glossary: optional(v.array(term)),
    auto_glossary: optional(flag),
    translation_instructions: optional(text),
    /** Whether translations are looked over again, and shorter ones offered, by backends that can. */
    reflect: optional(flag),
    condense: optional(flag),
  },
  gives: gives<TranslateAnswer>(),
});
