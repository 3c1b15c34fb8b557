import { momentFormat } from '#page/lib/format/formatters.ts';

const LONGEST_DIGEST = 14;

/** "sha256:4f0c1a…9e2b": enough to compare by eye. */
export function shortHash(value: string | null | undefined): string {
  if (!value) return '';
  const parts = value.split(':', 2);
  const digest = parts.at(-1) ?? '';
  const short = digest.length > LONGEST_DIGEST ? `${digest.slice(0, 6)}…${digest.slice(-4)}` : digest;
  return parts.length > 1 ? `${parts[0]}:${short}` : short;
}

/** Nothing for no date; one that can't be read stays as it was sent. */
export function formatLicenceDate(value: string | null | undefined, locale: string): string | undefined {
  if (!value) return undefined;
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return value;
  try {
    return momentFormat(locale).format(date);
  } catch {
    return date.toISOString();
  }
}
