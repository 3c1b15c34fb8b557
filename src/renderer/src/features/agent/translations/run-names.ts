/*
 * Resolves the language code and the translator's id of a translation run into names for display,
 * drawing on the engine list and on the agents known to the dock.
 */
import { useStore } from 'zustand';
import type { TranslationRun } from '#page/lib/dubbing/translation-activity.ts';
import { useTranslationEngines } from '#page/lib/engines/translation-engines.ts';
import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { agentDock } from '../dock.ts';

/** The language and the translator of a run, as people call them. */
export function useRunNames({ target, agent }: TranslationRun): [language: string, translator: string] {
  const { i18n } = useTranslation();
  const { data } = useTranslationEngines();
  const engine = data?.engines.find(({ id }) => id === agent)?.display_name;
  // The engine's display name wins over this label, and the bare id stands in while neither list
  // knows it, as before the first scan has filled the dock.
  const program = useStore(agentDock, ({ agents }) => agents.find(({ id }) => id === agent)?.label);
  return [languageLabel(target, i18n.language), engine ?? program ?? agent];
}
