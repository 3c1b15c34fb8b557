/** Marks such as [sigh] are Latin letters, by which a browser would take an Arabic line for one that runs to the right. */
const MARK_OR_LETTER = /\[[^[\]]*\]|\p{L}/gu;
const LEFTWARDS = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/** By the first letter that is no part of a mark. */
export function scriptDirection(text: string): 'rtl' | 'auto' {
  for (const [found] of text.matchAll(MARK_OR_LETTER))
    if (!found.startsWith('[')) return LEFTWARDS.test(found) ? 'rtl' : 'auto';
  return 'auto';
}
