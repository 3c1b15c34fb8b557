/*
 * Gives the lines of a film to a language model, which answers for the whole film, or to another
 * translator, with the glossary's terms guarded before and restored after. On that second way
 * everything is matched by place: text, translation and error of a line share one index, so no
 * step may drop or reorder lines.
 */
import type { SourceLine } from '#shared/wire/dubbing.ts';
import { activeTranslator, APERTIUM, requireReadyTranslator } from '../engines/translators.ts';
import type { Call } from '../http/route.ts';
import { say } from '../texts.ts';
import { guardTerms } from '../translation/glossary.ts';
import { translateLines } from '../translation/translate-lines.ts';
import { translateOnline } from '../translation/translate-online.ts';
import { findUntouched } from '../translation/untouched.ts';
import { askModel, type ModelWish, type TranslatedFilm } from './ask-model.ts';
import { noteUntranslated } from './note-untranslated.ts';

interface TranslationWish extends ModelWish {
  /** Another translator than the one in use. */
  provider?: string | undefined;
}

/** Puts the lines of a film into another language, by whatever translates here. */
export async function translateFilm(
  { service, ...call }: Pick<Call, 'service' | 'signal' | 'folder'>,
  lines: readonly SourceLine[],
  wish: TranslationWish,
): Promise<TranslatedFilm> {
  const { source, target, terms = [], provider } = wish;
  // The wish goes first, then the translator in use, then APERTIUM. Only a missing provider falls
  // through; an empty name would be passed on.
  const translator = requireReadyTranslator(service, provider ?? activeTranslator(service) ?? APERTIUM);
  const { id, category, display_name: name } = translator;
  // A model gets the lines unguarded, and the whole wish with its terms.
  if (category === 'llm') return await askModel({ service, ...call }, lines, wish);
  const { guard, restore } = guardTerms(terms);
  const texts = lines.map(({ text }) => guard(text));
  const { texts: translated, region } = await service.activity.during('translate', () =>
    category === 'online'
      ? translateOnline(service.environment, texts, { id, name, source, target }, call.signal)
      : translateLines(call, texts, source, target),
  );
  // Restoring comes before the comparison below, which needs the real terms in place of their
  // guards.
  const restored = translated.map((text) => restore(text));
  const said = lines.map(({ text }) => text);
  // Only programs on this computer hand back what they don't know.
  const untouched = category === 'online' ? undefined : findUntouched(said, restored, { source, target });
  // A line holds either an error or a text.
  const results = restored.map((text, at) =>
    untouched?.has(at) ? { error: say('{{name}} does not know the words of this line', { name }) } : { text },
  );
  return noteUntranslated(service, { region, refined: false, lines: results }, target);
}
