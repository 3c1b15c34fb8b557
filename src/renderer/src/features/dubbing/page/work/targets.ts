import { useMemo } from 'react';
import { dubSession, useDub, type DubTarget } from '#page/lib/dubbing/dub-session.ts';
import { multiLangTargets } from '#page/lib/dubbing/languages.ts';
import { setDubMultiTargets, setDubTarget } from '#page/lib/dubbing/session-settings.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';

/** Of the language that the lines are shown in. */
export const useTargetCode = (): string | undefined => useDub(({ target }) => translationTargetCode(target));

/** Every language that one press translates into and speaks: the one that shows comes first. */
export function useTargets(): readonly DubTarget[] {
  const target = useDub((session) => session.target);
  const others = useDub((session) => session.multiTargets);
  return useMemo(() => multiLangTargets(target, translationTargetCode(target), others), [target, others]);
}

/** Shows the lines in another of the languages. The one that showed stays among them. */
export function switchEditingLanguage({ lang, code }: DubTarget): void {
  const { target, multiTargets } = dubSession.getState();
  const shown = translationTargetCode(target);
  if (!shown || code === shown) return;
  setDubMultiTargets([...multiTargets.filter((other) => other.code !== code), { lang: target, code: shown }]);
  setDubTarget(lang, code);
}
