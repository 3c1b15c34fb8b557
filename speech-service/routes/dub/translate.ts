import * as v from 'valibot';
import { readAs } from '#shared/utils/stored.ts';
import { sourceLine, type TranslateAnswer, type TranslationAnswerRow } from '#shared/wire/dubbing.ts';
import type { BodyOf } from '#shared/wire/route.ts';
import * as routes from '#shared/wire/routes/dub/translate.ts';
import { noteOriginals } from '../../dubbing/captions.ts';
import { planLine } from '../../dubbing/speaking-time.ts';
import { translateFilm } from '../../dubbing/translate.ts';
import type { Call } from '../../http/route.ts';
import { serve } from '../../http/serve.ts';
import { Refusal } from '../../refusal.ts';
import type { Term } from '../../translation/glossary.ts';
import { findTerms } from '../../translation/find-terms.ts';
import { AT_ONCE, rewriteLines } from '../../translation/rewrite-lines.ts';
import { languageName } from '../../translation/translate-lines.ts';

type Wish = BodyOf<typeof routes.translate>;

/** These ask for a language model on top of the translator. */
const REFINED = ['cinematic', 'autofit', 'agent'];

interface ModelWish extends Pick<Wish, 'auto_glossary' | 'dialect' | 'translation_instructions'> {
  source: string;
  target: string;
  terms: readonly Term[];
}

const inWords = ({ source, target, note }: Term) =>
  `"${source.trim()}" as "${target.trim()}"${note?.trim() ? ` (${note.trim()})` : ''}`;

/** Translates as somebody would who knows the whole film. */
async function askModel(
  { service, signal }: Pick<Call, 'service' | 'signal'>,
  segments: readonly v.InferOutput<typeof sourceLine>[],
  wish: ModelWish,
): Promise<TranslateAnswer> {
  const { source, target, dialect, translation_instructions: instructions } = wish;
  const terms = [...wish.terms];
  // Lines that go to the model together are translated alike anyway.
  if (wish.auto_glossary && segments.length > AT_ONCE) {
    const texts = segments.map((segment) => segment.text);
    terms.push(...((await findTerms(service.languageModels, texts, { source, target, known: terms }, signal)) ?? []));
  }
  const task = [
    `Translate these lines of a film from ${languageName(source)} into ${languageName(dialect ?? target)}, to be spoken by actors.`,
    'Keep each within its "slot_seconds" when said aloud, and follow its "direction" if it has one.',
    terms.length > 0 ? `Always translate ${terms.map(inWords).join(', ')}.` : '',
    instructions ?? '',
  ];
  const { texts, failed } = await service.activity.during('translate', () =>
    rewriteLines(service.languageModels, 'cinematic_translation', task.join(' '), segments, signal),
  );
  if (failed && texts.size === 0) throw new Refusal(502, 'The language model did not answer as it should. Try again');
  return {
    translated: segments.map(({ id, text: said, slot_seconds: seconds }): TranslationAnswerRow => {
      const translated = said.trim() ? texts.get(id) : said;
      if (translated === undefined) return { id, error: 'The language model left this line out' };
      return { id, text: translated, ...(seconds !== undefined && planLine(translated, seconds)) };
    }),
    dialect,
    dialect_applied: dialect ? true : undefined,
    dialect_used: dialect,
  };
}

export const translate = serve(routes, {
  translate: async (
    call,
    { segments: sent, source_lang: source, target_lang: target, provider, glossary: terms = [], ...wish },
  ) => {
    const { service } = call;
    const segments = readAs(v.array(sourceLine), sent);
    if (!segments) throw new Refusal(422, 'Each segment needs an id and a text');
    if (!source) {
      const code = 'source_language_required';
      throw new Refusal(422, { code }, { code });
    }
    const dub = wish.job_id ? service.dubs.find(wish.job_id) : undefined;
    if (dub) await noteOriginals(dub, segments);
    const isRefined = REFINED.includes(wish.quality ?? '');
    if (isRefined && service.languageModels.can('cinematic_translation'))
      return await askModel(call, segments, { ...wish, source, target, terms });
    const { translator, texts, region } = await translateFilm(
      call,
      segments.map(({ text }) => text),
      { source, target: wish.dialect ?? target, terms, provider },
    );
    const wanted = wish.dialect?.split('-')[1];
    return {
      translated: segments.map(({ id, slot_seconds: seconds }, at): TranslationAnswerRow => {
        const translated = texts[at];
        if (translated === undefined) return { id, error: `${translator} does not know the words of this line` };
        return { id, text: translated, ...(seconds !== undefined && planLine(translated, seconds)) };
      }),
      dialect: wish.dialect,
      dialect_applied: wish.dialect ? region === wanted : undefined,
      dialect_used: wish.dialect && (region ? `${target.split('-')[0]}-${region}` : target),
      cinematic_skipped: isRefined ? 'no-llm-configured' : undefined,
    };
  },
});
