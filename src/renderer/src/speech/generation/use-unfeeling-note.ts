/*
 * Builds a function that, given an engine's name, words a note of up to three sentences. The names
 * come from the backends of the tts family, sorted by what expressionCaps says of their emotion.
 */
import { useTranslation } from '#page/i18n/index.ts';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import type { ExpressionCaps } from '#shared/wire/engines.ts';
import { engineShortName, expressionCaps } from './expression-caps.ts';

/** Says of an engine that it takes no emotion, and which of the others do. */
export function useUnfeelingNote(): (engine: string) => string {
  const { t, i18n } = useTranslation();
  const { data } = useEngines();
  const backends = engineFamilyState(data, 'tts')?.backends ?? [];
  // Engines that share a short name are named once, and the list is joined in the page's language.
  const namesOf = (emotion: ExpressionCaps['emotion']) =>
    new Intl.ListFormat(i18n.language).format([
      ...new Set(backends.filter((engine) => expressionCaps(engine).emotion === emotion).map(engineShortName)),
    ]);
  return (engine) => {
    // With no engine of a sort the joined list is empty, and filter(Boolean) then leaves its
    // sentence out.
    const [graded, directed] = [namesOf('graded'), namesOf('direction')];
    return [
      t('expression.unsupported', { engine }),
      graded && t('expression.graded_engines', { engines: graded }),
      directed && t('expression.directed_engines', { engines: directed }),
    ]
      .filter(Boolean)
      .join(' ');
  };
}
