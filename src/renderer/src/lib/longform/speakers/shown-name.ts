export interface AttributedLine {
  speaker: string;
  text: string;
}

export const NARRATOR_NAME = 'Narrator';

/** A name as it is shown: "the OLD fox," becomes "Old Fox". */
export type ShownName = (raw: string) => string;

/** `narrators`: what the narrator, who has one name here, is called in other languages. */
export function shownNames(narrators: readonly string[]): ShownName {
  const asNarrator = new Set(narrators.map((name) => name.toLowerCase()));
  return (raw) => {
    const name = raw
      .trim()
      .replace(/^the\s+/i, '')
      .replace(/[.,!?:;"'“”]+$/, '')
      .trim();
    if (!name || asNarrator.has(name.toLowerCase())) return NARRATOR_NAME;
    return name
      .split(/\s+/)
      .map((word) => word.toLowerCase().replace(/^./u, (first) => first.toUpperCase()))
      .join(' ');
  };
}
