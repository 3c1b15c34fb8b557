import { useMemo } from 'react';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import type { DubSession, DubTarget } from '#page/lib/dubbing/session-fields.ts';
import { multiLangTargets } from '#page/lib/dubbing/languages.ts';
import { untranslatedLines } from '#page/lib/dubbing/progress.ts';
import { languageSupported } from '#page/lib/languages/language-support.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';

/** Of the language that the lines are shown in. */
export const useTargetCode = (): string | undefined => useDub(({ target }) => translationTargetCode(target));

/** Every language that one press translates into and speaks: the one that shows comes first. */
export function useTargets(): readonly DubTarget[] {
  const target = useDub((session) => session.target);
  const others = useDub((session) => session.multiTargets);
  return useMemo(() => multiLangTargets(target, translationTargetCode(target), others), [target, others]);
}

/**
 * Whether somebody has to paste or write the rest of a translation, as the engine lacks the language. A language model, which
 * the finer qualities ask, knows them all. What is dubbed already is not translated again.
 */
export const waitsForTranslation = (
  { segments, tracks, quality }: DubSession,
  { lang, code }: DubTarget,
  reach: readonly string[] | undefined,
): boolean =>
  quality === 'fast' &&
  !languageSupported(lang, reach) &&
  !tracks.includes(code) &&
  untranslatedLines(segments, code).length > 0;
