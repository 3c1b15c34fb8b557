import { activeTranslator, requireReadyTranslator } from '../engines/translators.ts';
import type { Call } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { guardTerms, type Term } from '../translation/glossary.ts';
import { translateLines } from '../translation/translate-lines.ts';

export interface TranslationWish {
  source: string;
  /** Its region counts where the translator knows several. */
  target: string;
  terms?: readonly Term[];
  /** Another translator than the one in use. */
  provider?: string | undefined;
}

const wordsIn = (line: string) => line.toLowerCase().match(/\p{L}{2,}/gu) ?? [];

/** A translator hands back what it doesn't know. Names and single words may well be the same in both languages. */
const isUntouched = (source: string, translated: string) =>
  wordsIn(source).length > 2 && wordsIn(source).join(' ') === wordsIn(translated).join(' ');

/** Puts the lines of a film into another language; `undefined` stands for a line whose words are not known. */
export async function translateFilm(
  { service, ...call }: Pick<Call, 'service' | 'signal' | 'folder'>,
  texts: readonly string[],
  { source, target, terms = [], provider }: TranslationWish,
) {
  const { category, display_name: translator } = requireReadyTranslator(
    service,
    provider ?? activeTranslator(service) ?? 'argos',
  );
  if (category !== 'offline') throw new Refusal(409, `${translator} cannot translate for this service`);
  const { guard, restore } = guardTerms(terms);
  const { texts: translated, region } = await service.activity.during('translate', () =>
    translateLines(call, texts.map(guard), source, target),
  );
  const isSame = source.split('-')[0] === target.split('-')[0];
  return {
    translator,
    region,
    texts: texts.map((said, at) => {
      const text = restore(translated[at]!);
      return !isSame && isUntouched(said, text) ? undefined : text;
    }),
  };
}
