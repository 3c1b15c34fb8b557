import { translationEngineReady, useTranslationEngines } from '#page/lib/engines/translation-engines.ts';

/** The translation engine in use, and whether it can translate. While nothing is known, nothing stands in the way. */
export function useActiveTranslator() {
  const { data } = useTranslationEngines();
  const engine = data?.engines.find(({ id }) => id === data.active);
  return {
    engine,
    isKnown: data !== undefined,
    isReady: !data || (engine !== undefined && translationEngineReady(engine)),
  };
}
