import { useStore } from 'zustand';
import type { TranslationRun } from '#page/lib/dubbing/translation-activity.ts';
import { useTranslationEngines } from '#page/lib/engines/translation-engines.ts';
import { translationTargetLabel } from '#page/lib/languages/language-codes.ts';
import { agentDock } from '../dock.ts';

/** The language and the translator of a run, as people call them. */
export function useRunNames({ target, agent }: TranslationRun): [language: string, translator: string] {
  const { data } = useTranslationEngines();
  const engine = data?.engines.find(({ id }) => id === agent)?.display_name;
  const program = useStore(agentDock, ({ agents }) => agents.find(({ id }) => id === agent)?.label);
  return [translationTargetLabel(target) ?? target, engine ?? program ?? agent];
}
