const KB = 1024;
const MB = KB ** 2;
const GB = KB ** 3;

type Write = (value: number, decimals: number, unit: 'KB' | 'MB' | 'GB') => string;

const inEnglish: Write = (value, decimals, unit) => `${value.toFixed(decimals)} ${unit}`;

/** Of the first set-up, which is large: at least kilobytes, and no decimals from 10 GB on. */
export function formatSetupBytes(bytes: number, write = inEnglish): string {
  if (Math.round(bytes / KB) < 1024) return write(Math.max(0, Math.round(bytes / KB)), 0, 'KB');
  if (Math.round(bytes / MB) < 1024) return write(Math.round(bytes / MB), 0, 'MB');
  return write(bytes / GB, Number((bytes / GB).toFixed(1)) < 10 ? 1 : 0, 'GB');
}
