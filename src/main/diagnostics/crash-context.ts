import type { CrashContext } from '#shared/wire/backend.ts';

const PREFIX = 'ONDRELLE_CRASH_CONTEXT=';
const IDENTIFIER = /^[\w.:-]{1,80}$/;
const WORDS = ['detail', 'engine', 'device'] as const;
const FIGURES = ['ram_free_gb', 'ram_total_gb', 'swap_free_gb', 'swap_total_gb', 'seconds_before_exit'] as const;

/**
 * The fields of the known form. A log line can come from anything that the backend loads, and this goes into reports:
 * what looks like a path or free text is dropped.
 */
export function checkedCrashContext(value: unknown): CrashContext | null {
  const fields = (value ?? {}) as Record<string, unknown>;
  const word = (key: string) => {
    const text = fields[key];
    return typeof text === 'string' && IDENTIFIER.test(text) ? text : undefined;
  };
  const kind = word('kind');
  if (kind === undefined) return null;
  const context: CrashContext = { kind };
  for (const key of WORDS) {
    const text = word(key);
    if (text !== undefined) context[key] = text;
  }
  for (const key of FIGURES) {
    const figure = fields[key];
    if (typeof figure === 'number' && Number.isFinite(figure) && figure >= 0) context[key] = figure;
  }
  return context;
}

/** What the backend announces just before risky work in machine code. */
export function parseCrashContext(line: string): CrashContext | null {
  const text = line.trim();
  if (!text.startsWith(PREFIX)) return null;
  try {
    const context = checkedCrashContext(JSON.parse(text.slice(PREFIX.length)));
    delete context?.seconds_before_exit;
    return context;
  } catch {
    return null;
  }
}
