/** The scripts of a text, which lines of three hyphens divide. */
export const splitScripts = (text: string): string[] =>
  text.split(/^[^\S\n]*---[^\S\n]*$/m).map((script) => script.trim());
