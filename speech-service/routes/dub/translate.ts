/*
 * Translates the lines of a film and tells, for lines with a known slot, how well the new text
 * fits. The source language is settled first, then the original wording is noted with the dub, if
 * there is one, and then either a language model or the ordinary translator does the work. Both
 * take the same wish and answer in the same form, so the rows are built in one way.
 */
import * as v from 'valibot';
import { readAs } from '#shared/utils/stored.ts';
import { sourceLine, type TranslationAnswerRow } from '#shared/wire/dubbing.ts';
import * as routes from '#shared/wire/routes/dub/translate.ts';
import { askModel } from '../../dubbing/ask-model.ts';
import { noteOriginals } from '../../dubbing/captions.ts';
import { wordingWithin } from '../../dubbing/shorten.ts';
import { planLine } from '../../dubbing/speaking-time.ts';
import { sourceLanguageOf } from '../../dubbing/transcribe.ts';
import { translateFilm } from '../../dubbing/translate.ts';
import { serve } from '../../http/serve.ts';
import { Refusal } from '../../refusal.ts';
import { codeOfNamed } from '#shared/utils/code-of-named.ts';
import { say } from '../../texts.ts';

/** These ask for a language model, whichever translator is in use. */
const REFINED = ['cinematic', 'autofit', 'agent'];

export const translate = serve(routes, {
  translate: async (
    call,
    { segments: sent, source_lang: told, target_lang: target, provider, glossary: terms = [], dialect, ...wish },
  ) => {
    const { service } = call;
    const segments = readAs(v.array(sourceLine), sent);
    if (!segments) throw new Refusal(422, say('Each line needs an id and a text'));
    const dub = wish.job_id ? service.dubs.find(wish.job_id) : undefined;
    // A language named by the caller wins over the one known from the dub. Without a name and
    // without a dub nothing is left to go by, and the request is refused.
    const source = told ? codeOfNamed(told) : dub && sourceLanguageOf(dub);
    if (!source) {
      const code = 'source_language_required';
      throw new Refusal(422, { code }, { code });
    }
    // Happens before translating, so the originals are noted even if the translation then fails.
    if (dub) await noteOriginals(dub, segments);
    const isRefined = REFINED.includes(wish.quality ?? '');
    const hasModel = isRefined && service.languageModels.can('cinematic_translation');
    // A refined quality without a model that can do it falls back to translateFilm instead of
    // failing; cinematic_skipped below reports that.
    const { lines, region, refined } = await (hasModel ? askModel : translateFilm)(call, segments, {
      source,
      target: dialect ?? target,
      terms,
      provider,
      findsTerms: wish.auto_glossary,
      instructions: wish.translation_instructions,
      reviews: wish.reflect,
      isBrief: wish.condense,
      fits: wish.quality === 'autofit',
    });
    // For target "es" and dialect "es-MX", a region of "MX" gives dialect_applied true and
    // dialect_used "es-MX". Without a region they are false and "es". Both stay undefined when no
    // dialect was asked for.
    return {
      translated: segments.map(({ id, slot_seconds: seconds }, at): TranslationAnswerRow => {
        // Answers are matched to lines by position, so the translator must return one entry for
        // each segment, in the same order.
        const line = lines[at]!;
        // A failed line carries its own error, and the other lines are still answered.
        if (line.text === undefined) return { id, error: line.error };
        const { text, shorter = text } = line;
        if (seconds === undefined) return { id, text };
        const { rate_ratio, plan } = planLine(text, seconds);
        if (!wish.condense || plan.status === 'fits') return { id, text, rate_ratio, plan };
        // A shorter wording from the translator is preferred. If there is none, one is sought for
        // the slot, and if that changes nothing, no suggestion is made.
        const offered = shorter === text ? wordingWithin(seconds, text, target).text : shorter;
        return { id, text, rate_ratio, plan: { ...plan, suggested_text: offered === text ? undefined : offered } };
      }),
      dialect,
      dialect_applied: dialect ? region === dialect.split('-')[1] : undefined,
      dialect_used: dialect && (region ? `${target.split('-')[0]}-${region}` : target),
      cinematic_skipped: isRefined && !refined ? 'no-llm-configured' : undefined,
    };
  },
});
