/**
 * Of the settings that host and backend share: the lines that set them, and which of several counts. People write this
 * file too, and what they have written goes on counting.
 */
const RULES = {
  // One that is exported never has named the folder: all at once it would hide the library in use.
  KESTRANE_DATA_DIR: { line: /^KESTRANE_DATA_DIR=(.*)$/s, counts: 0 },
  KESTRANE_TORCH_VARIANT: { line: /^\s*(?:export\s+)?KESTRANE_TORCH_VARIANT\s*=(.*)$/s, counts: -1 },
} as const;
type Setting = keyof typeof RULES;

function linesOf(text: string): string[] {
  const lines = text.split('\n');
  if (lines.at(-1) === '') lines.pop();
  return lines;
}

export const settingLines = (text: string, name: Setting): string[] =>
  linesOf(text).filter((line) => RULES[name].line.test(line));

export function readSetting(text: string, name: Setting): string | undefined {
  const { line, counts } = RULES[name];
  const value = settingLines(text, name).at(counts)?.replace(line, '$1').trim();
  const quoted = value && /^'((?:[^'\\]|\\.)*)'/.exec(value);
  if (quoted) return quoted[1]!.replace(/\\([\\'])/g, '$1');
  // Lines written by hand: double quotes, or a comment at the end.
  return value && (/^"([^"]*)"/.exec(value)?.[1] ?? value.replace(/\s+#.*$/, ''));
}

/** The text with these lines as its only ones for a setting. Everything else stays as it was written. */
export const withSettingLines = (text: string, name: Setting, lines: readonly string[]): string =>
  [...linesOf(text).filter((line) => !RULES[name].line.test(line)), ...lines].map((line) => `${line}\n`).join('');

const written = (value: string) => (/^\w+$/.test(value) ? value : `'${value.replace(/[\\']/g, String.raw`\$&`)}'`);

/** null: it is set no more. */
export const withSetting = (text: string, name: Setting, value: string | null): string =>
  withSettingLines(text, name, value === null ? [] : [`${name}=${written(value)}`]);
