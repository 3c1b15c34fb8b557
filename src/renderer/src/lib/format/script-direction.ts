/** Marks such as [sigh] are Latin letters, by which a browser would take an Arabic line for one that runs to the right. */
const MARK_OR_LETTER = /\[[^[\]]*\]|\p{L}/gu;
const LEFTWARDS = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/** Of what runs to the left, the quickest to find in a novel. Of letters that take two places it has the first. */
const ANY_LEFTWARDS = /[\u0590-\u08FF\u200F\uD802\uD803\uD83A\uD83B\uFB1D-\uFDFF\uFE70-\uFEFC]/;

/**
 * By the first letter that is no part of a mark. "auto" lets each paragraph run its own way, for which the browser breaks
 * the whole of it into lines again with every key press: only where some of it runs to the left.
 */
export function scriptDirection(text: string): 'rtl' | 'ltr' | 'auto' {
  for (const [found] of text.matchAll(MARK_OR_LETTER))
    if (!found.startsWith('[')) return LEFTWARDS.test(found) ? 'rtl' : ANY_LEFTWARDS.test(text) ? 'auto' : 'ltr';
  return 'auto';
}
