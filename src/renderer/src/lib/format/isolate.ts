import { heldTogether } from '#shared/utils/held-together.ts';

/** Holds a text together that stands among others, where the page runs from right to left. */
export const isolate = (text: string): string => (document.dir === 'rtl' ? heldTogether(text) : text);
