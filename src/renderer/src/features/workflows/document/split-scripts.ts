/** The scripts in a text, which lines of nothing but three hyphens part. One between two such lines is empty. */
export const splitScripts = (text: string): string[] =>
  text.split(/^[^\S\n]*---[^\S\n]*$/m).map((script) => script.trim());
