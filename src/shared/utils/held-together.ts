const BEGIN = '\u2068';
const END = '\u2069';

/**
 * Holds a text together that stands among others. In a sentence that runs from right to left, "6.0 MB", a path or a name in
 * Latin letters would else be torn apart and shown in the wrong order.
 */
export const heldTogether = (text: string): string =>
  // What begins with a mark is a row of parts already held together, and itself runs with the sentence.
  text && !text.startsWith(BEGIN) ? `${BEGIN}${text}${END}` : text;

/** For what is kept or leaves the page: other programs may show the invisible marks. */
export const withoutMarks = (text: string): string => text.replaceAll(BEGIN, '').replaceAll(END, '');
