/*
 * Turns a number of bytes into a short size in decimal MB or GB.
 */
import { figure } from '#page/lib/format/figure.ts';
import { sizeIn } from '#page/lib/format/size-in.ts';

const MB = 1_000_000;

/** "2.4 MB", "150 MB"; empty while the size isn't known. */
export function formatFileSize(bytes: number | undefined): string {
  // Zero counts as unknown, too.
  if (!bytes || !Number.isFinite(bytes) || bytes < 0) return '';
  const large = bytes >= 1000 * MB;
  // 2,400,000 bytes give 2.4, which is below 10 and keeps one decimal.
  const size = bytes / (large ? 1000 * MB : MB);
  return sizeIn(large ? 'GB' : 'MB', figure(size, size < 10 ? 1 : 0, { minimumFractionDigits: 0 }));
}
