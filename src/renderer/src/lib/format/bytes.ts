import { figure } from './figure.ts';
import { rounded } from './plain-figure.ts';
import { sizeIn } from './size-in.ts';

const KB = 1024;
const MB = KB ** 2;
const GB = KB ** 3;

/** "1.20 GB", "25.6 MB", "2 KB". A figure that would round up to 1024 takes the next unit. */
export function fmtBytes(bytes: number | null | undefined): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes < 0) return '—';
  if (bytes === 0) return sizeIn('B', 0);
  if (bytes >= GB || rounded(bytes / MB, 1) >= 1024) return sizeIn('GB', figure(bytes / GB, 2));
  if (bytes >= MB || Math.round(bytes / KB) >= 1024) return sizeIn('MB', figure(bytes / MB, 1));
  return sizeIn('KB', Math.round(bytes / KB));
}

/** The text for a size given in GB of 1024³ bytes. */
export const fmtGb = (gb: number | null | undefined): string =>
  typeof gb === 'number' && Number.isFinite(gb) ? fmtBytes(Math.round(gb * GB)) : '—';

/** Of a running download, where figures must not flicker: "512 B", "2 KB", "25 MB", "5.0 GB". */
export function formatBytes(bytes: number): string {
  if (bytes >= GB) return sizeIn('GB', figure(bytes / GB, 1));
  if (bytes >= MB) return sizeIn('MB', Math.round(bytes / MB));
  if (bytes >= KB) return sizeIn('KB', Math.round(bytes / KB));
  return sizeIn('B', Math.max(0, Math.round(bytes)));
}

/** Of what is kept elsewhere: "1023 B", "2 KB", "1.0 MB", "5.0 GB". */
export function storedSize(bytes = 0): string {
  if (bytes < KB) return sizeIn('B', bytes);
  if (bytes < MB) return sizeIn('KB', Math.round(bytes / KB));
  return bytes < GB ? sizeIn('MB', figure(bytes / MB, 1)) : sizeIn('GB', figure(bytes / GB, 1));
}
