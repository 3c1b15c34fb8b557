const FIRST_LETTER = /^(?:\[[^\]]*\]|\P{L})*?(\p{L})/u;
const LEFTWARDS = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/** Marks such as [sigh] are Latin letters, by which a browser would take an Arabic line for one that runs to the right. */
export const scriptDirection = (text: string): 'rtl' | 'auto' =>
  LEFTWARDS.test(FIRST_LETTER.exec(text)?.[1] ?? '') ? 'rtl' : 'auto';
