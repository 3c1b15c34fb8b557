const SEQUENCE = '\u001B[';

/** A line without the sequences that colour it in a terminal. One that is cut off takes the rest of the line along. */
export function stripLogAnsi(line: string): string {
  let start = line.indexOf(SEQUENCE);
  if (start < 0) return line;
  let plain = '';
  let from = 0;
  while (start >= 0) {
    plain += line.slice(from, start);
    from = start + SEQUENCE.length;
    while (from < line.length && !isFinal(line.charCodeAt(from))) from++;
    from++;
    start = line.indexOf(SEQUENCE, from);
  }
  return plain + line.slice(from);
}

const isFinal = (code: number) => code >= 64 && code <= 126;

export type LogSeverity = 'error' | 'warning' | 'success' | 'debug' | 'info';

const token = (words: string) => String.raw`(?:^|[\s[.:_-])(?:${words})(?=$|[\s\].:_-])`;

/** The first that fits decides. */
const SIGNS: readonly [LogSeverity, RegExp][] = [
  ['error', new RegExp(token('critical|fatal|error|exception|traceback|panic'), 'i')],
  ['error', /failed|failure|crashed|unexpectedly stopped|unhandled rejection/i],
  // The name of an exception, which stands alone in the last line of its traceback.
  ['error', /\w(?:Error|Exception)\b/],
  ['warning', new RegExp(`${token('warn|warning')}|deprecated|retrying`, 'i')],
  ['success', /\b(?:ready|completed?|succeeded|healthy|loaded)\b/i],
  ['debug', new RegExp(token('debug|trace'), 'i')],
];

export function logSeverity(line: string): LogSeverity {
  const plain = stripLogAnsi(line);
  return SIGNS.find(([, sign]) => sign.test(plain))?.[0] ?? 'info';
}
