import type { SourceLine } from '#shared/wire/dubbing.ts';
import { activeTranslator, APERTIUM, requireReadyTranslator } from '../engines/translators.ts';
import type { Call } from '../http/route.ts';
import { say } from '../texts.ts';
import { guardTerms } from '../translation/glossary.ts';
import { translateLines } from '../translation/translate-lines.ts';
import { translateOnline } from '../translation/translate-online.ts';
import { askModel, type ModelWish, type TranslatedFilm } from './ask-model.ts';

interface TranslationWish extends ModelWish {
  /** Another translator than the one in use. */
  provider?: string | undefined;
}

const wordsIn = (line: string) => line.toLowerCase().match(/\p{L}{2,}/gu) ?? [];

/** A translator hands back what it doesn't know. Names and single words may well be the same in both languages. */
const isUntouched = (source: string, translated: string) =>
  wordsIn(source).length > 2 && wordsIn(source).join(' ') === wordsIn(translated).join(' ');

/** Puts the lines of a film into another language, by whatever translates here. */
export async function translateFilm(
  { service, ...call }: Pick<Call, 'service' | 'signal' | 'folder'>,
  lines: readonly SourceLine[],
  wish: TranslationWish,
): Promise<TranslatedFilm> {
  const { source, target, terms = [], provider } = wish;
  const translator = requireReadyTranslator(service, provider ?? activeTranslator(service) ?? APERTIUM);
  const { id, category, display_name: name } = translator;
  if (category === 'llm') return await askModel({ service, ...call }, lines, wish);
  const { guard, restore } = guardTerms(terms);
  const texts = lines.map(({ text }) => guard(text));
  const { texts: translated, region } = await service.activity.during('translate', () =>
    category === 'online'
      ? translateOnline(service.environment, texts, { id, name, source, target }, call.signal)
      : translateLines(call, texts, source, target),
  );
  const mayStay = category === 'online' || source.split('-')[0] === target.split('-')[0];
  return {
    region,
    lack: say('{{name}} does not know the words of this line', { name }),
    refined: false,
    texts: lines.map(({ text: said }, at) => {
      const text = restore(translated[at]!);
      return !mayStay && isUntouched(said, text) ? undefined : text;
    }),
  };
}
