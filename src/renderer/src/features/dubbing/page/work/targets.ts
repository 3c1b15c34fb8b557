import { useMemo } from 'react';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import type { DubTarget } from '#page/lib/dubbing/session-fields.ts';
import { multiLangTargets } from '#page/lib/dubbing/languages.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';

/** Of the language that the lines are shown in. */
export const useTargetCode = (): string | undefined => useDub(({ target }) => translationTargetCode(target));

/** Every language that one press translates into and speaks: the one that shows comes first. */
export function useTargets(): readonly DubTarget[] {
  const target = useDub((session) => session.target);
  const others = useDub((session) => session.multiTargets);
  return useMemo(() => multiLangTargets(target, translationTargetCode(target), others), [target, others]);
}
