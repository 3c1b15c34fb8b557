/*
 * Works out which languages a dub has and which can still join, and writes choices to the dub
 * session. `furtherTargets` is the common ground: the panel shows its result, and adding and
 * removing start from it, so an entry that repeats the main language drops out at the next write.
 */
import { translationTargetCode, TRANSLATION_TARGET_LABELS } from '#page/lib/languages/language-codes.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { dialectMatchesLang } from '#page/lib/dubbing/languages.ts';
import { setDubMultiTargets, setDubTarget, setDubTranslationOptions } from '#page/lib/dubbing/session-settings.ts';
import {
  hasVariantChoices,
  LANGUAGE_VARIANTS,
  variantChoice,
  withVariantChoices,
} from '#page/lib/languages/language-variants.ts';

/** Languages to dub into, some of them by region. */
export const MAIN_CHOICES = withVariantChoices(TRANSLATION_TARGET_LABELS);

type Targets = Pick<DubSession, 'target' | 'multiTargets' | 'dialect'>;

/**
 * For a language with variants, target and dialect together make up the picker's value;
 * `chooseTarget` takes such a value apart again.
 */
export const shownTarget = ({ target, dialect }: Targets): string =>
  hasVariantChoices(target) ? variantChoice(target, dialect) : target;

/** The languages beside the main one, and those that could join them. */
export function furtherTargets({ target, multiTargets }: Targets) {
  const main = translationTargetCode(target);
  const chosen = multiTargets.filter(({ code }) => code !== main);
  const taken = new Set([target, ...chosen.map(({ lang }) => lang)]);
  return { chosen, addable: TRANSLATION_TARGET_LABELS.filter((label) => !taken.has(label)) };
}

/**
 * A variant brings its own dialect. A plain language clears a dialect that doesn't match it and
 * keeps one that does. Whatever becomes the main language leaves the further ones.
 */
export function chooseTarget(choice: string): void {
  const { base: language, dialect: variant } = LANGUAGE_VARIANTS[choice] ?? { base: choice, dialect: undefined };
  const code = translationTargetCode(language);
  setDubTarget(language);
  // Read after `setDubTarget`, so that anything the call changes in these fields is seen.
  const { dialect, multiTargets } = dubSession.getState();
  if (variant || !dialectMatchesLang(dialect, code)) setDubTranslationOptions({ dialect: variant });
  if (code) setDubMultiTargets(multiTargets.filter((target) => target.code !== code));
}

/**
 * Expects a label from `addable`, which is where duplicates are kept out. A label without a code
 * is ignored.
 */
export function addTarget(lang: string): void {
  const code = translationTargetCode(lang);
  if (code) setDubMultiTargets([...furtherTargets(dubSession.getState()).chosen, { lang, code }]);
}

export const removeTarget = (code: string): void =>
  setDubMultiTargets(furtherTargets(dubSession.getState()).chosen.filter((target) => target.code !== code));
