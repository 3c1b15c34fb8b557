import { nativeCrashExcerpt } from '#shared/utils/crash-report.ts';

export const TRUNCATED = '… (truncated)';
const CUT_END = `\n${TRUNCATED}`;
const MAX_CRASH_TAIL_CHARS = 1200;
/** Beside a root cause: fewer would say nothing. */
const MIN_TAIL_CHARS = 400;

const CHAINED =
  /^(?:The above exception was the direct cause of the following exception|During handling of the above exception, another exception occurred):?$/;

export const cutEnd = (text: string, max: number): string => (text.length > max ? text.slice(0, max) + CUT_END : text);

/** The first exception of a chain, which stands far above the last one. */
function rootCause(text: string): string | undefined {
  const lines = text.split('\n');
  const link = lines.findIndex((line) => CHAINED.test(line.trim()));
  return lines
    .slice(0, Math.max(0, link))
    .findLast((line) => /^\S/.test(line))
    ?.trim();
}

/** What a crash log or the end of a log says in a few lines: its end, unless a fault dump or a chain says more. */
export function clampCrashTail(text: string, max = MAX_CRASH_TAIL_CHARS): string {
  const dump = nativeCrashExcerpt(text);
  if (dump) return dump.length > max ? cutEnd(dump, max - CUT_END.length) : dump;
  if (text.length <= max) return text;
  const end = `${TRUNCATED}\n${text.slice(CUT_END.length - max)}`;
  const cause = rootCause(text);
  if (!cause) return end;
  const beginning = `${cause}\n… (truncated — chained traceback; the line above is the original cause)\n`;
  const room = max - beginning.length;
  if (room < MIN_TAIL_CHARS) return end;
  const tail = text.slice(-room);
  return tail.includes(cause) ? end : beginning + tail;
}
