/*
 * Translates the lines of a request and answers for them one by one. After the checks, the
 * originals are noted on the dub if there is one, glossary terms are guarded, the texts are
 * translated as one list and the terms are restored. Texts are matched to segments by position, so
 * the translator has to return them in the same order and number. A line that comes back unchanged
 * gets an error of its own, and the others still succeed.
 */
import { noteOriginals } from '../../dubbing/captions.ts';
import { planLine } from '../../dubbing/speaking-time.ts';
import { requireReadyTranslator } from '../../engines/translators.ts';
import { list, optional, text } from '../../http/fields.ts';
import { jsonRoute } from '../../http/route.ts';
import { Refusal } from '../../refusal.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import { guardTerms, type Term } from '../../translation/glossary.ts';
import { translateLines } from '../../translation/translate-lines.ts';

interface Segment {
  id: string;
  text: string;
  slot_seconds?: unknown;
}

/**
 * The times are not checked here, which is why slot_seconds stays unknown and is tested again
 * before use.
 */
const isSegment = (value: unknown): value is Segment =>
  isRecord(value) && typeof value['id'] === 'string' && typeof value['text'] === 'string';

const isTerm = (value: unknown): value is Term =>
  isRecord(value) && typeof value['source'] === 'string' && typeof value['target'] === 'string';

/** These ask for a language model on top of the translator. */
const REFINED = ['cinematic', 'autofit', 'agent'];

const wordsIn = (line: string) => line.toLowerCase().match(/\p{L}{2,}/gu) ?? [];

/** A translator hands back what it doesn't know. Names and single words may well be the same in both languages. */
const isUntouched = (source: string, translated: string) =>
  wordsIn(source).length > 2 && wordsIn(source).join(' ') === wordsIn(translated).join(' ');

export const translate = [
  jsonRoute(
    'POST /dub/translate',
    'Put texts into another language',
    {
      segments: list,
      source_lang: optional(text),
      target_lang: text,
      provider: optional(text),
      job_id: optional(text),
      quality: optional(text),
      dialect: optional(text),
      glossary: optional(list),
    },
    async (call, { segments, source_lang: source, target_lang: target, provider, glossary = [], ...wish }) => {
      const { service } = call;
      if (!segments.every(isSegment)) throw new Refusal(422, 'Each segment needs an id and a text');
      // The reason is given as a code, so that a client can recognise this case and ask for the
      // language.
      if (!source) {
        const code = 'source_language_required';
        throw new Refusal(422, { code }, { code });
      }
      const { category, display_name } = requireReadyTranslator(
        service,
        provider ?? service.preferences.choices.translator ?? 'argos',
      );
      // Being ready is not enough: only translators of the offline category are used by this
      // route.
      if (category !== 'offline') throw new Refusal(409, `${display_name} cannot translate for this service`);
      const dub = wish.job_id ? service.dubs.find(wish.job_id) : undefined;
      // An unknown job_id is no error; the texts are translated without noting their originals.
      if (dub) await noteOriginals(dub, segments);
      // Glossary entries without a source and target text are skipped silently. guard and restore
      // belong together: what one puts into a text before translation, the other must take out
      // again.
      const { guard, restore } = guardTerms(glossary.filter(isTerm));
      const { texts, region } = await service.activity.during('translate', () =>
        translateLines(
          call,
          segments.map((segment) => guard(segment.text)),
          source,
          wish.dialect ?? target,
        ),
      );
      // The part after the hyphen is what the translation has to reach: for "pt-BR" it is BR. If
      // the translator reports the region BR, dialect_applied is true and dialect_used is pt-BR;
      // with no region reported, dialect_used is the plain target.
      const wanted = wish.dialect?.split('-')[1];
      return {
        translated: segments.map(({ id, text: said, slot_seconds: seconds }, at) => {
          const translated = restore(texts[at]!);
          // With equal source and target languages an unchanged line is right, so the check is
          // left out.
          if (source !== target && isUntouched(said, translated))
            return { id, error: `${display_name} does not know the words of this line` };
          return { id, text: translated, ...(typeof seconds === 'number' && planLine(translated, seconds)) };
        }),
        ...(wish.dialect && {
          dialect: wish.dialect,
          dialect_applied: region === wanted,
          dialect_used: region ? `${target.split('-')[0]}-${region}` : target,
        }),
        ...(REFINED.includes(wish.quality ?? '') && { cinematic_skipped: 'no-llm-configured' }),
      };
    },
  ),
];
