import { byteUnit } from './byte-unit.ts';
import { isolate } from './isolate.ts';
import { figure } from './figure.ts';

const KB = 1024;
const MB = KB ** 2;
const GB = KB ** 3;

const inUnit = (figure: number | string, unit: Parameters<typeof byteUnit>[0]) =>
  isolate(`${figure} ${byteUnit(unit)}`);

/** "1.20 GB", "25.6 MB", "2 KB". A figure that would round up to 1024 takes the next unit. */
export function fmtBytes(bytes: number | null | undefined): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes < 0) return '—';
  if (bytes === 0) return inUnit(0, 'B');
  if (bytes >= GB || Number((bytes / MB).toFixed(1)) >= 1024) return inUnit(figure(bytes / GB, 2), 'GB');
  if (bytes >= MB || Math.round(bytes / KB) >= 1024) return inUnit(figure(bytes / MB, 1), 'MB');
  return inUnit(Math.round(bytes / KB), 'KB');
}

/** The text for a size given in GB of 1024³ bytes. */
export const fmtGb = (gb: number | null | undefined): string =>
  typeof gb === 'number' && Number.isFinite(gb) ? fmtBytes(Math.round(gb * GB)) : '—';

/** Of a running download, where figures must not flicker: "512 B", "2 KB", "25 MB", "5.0 GB". */
export function formatBytes(bytes: number): string {
  if (bytes >= GB) return inUnit(figure(bytes / GB, 1), 'GB');
  if (bytes >= MB) return inUnit(Math.round(bytes / MB), 'MB');
  if (bytes >= KB) return inUnit(Math.round(bytes / KB), 'KB');
  return inUnit(Math.max(0, Math.round(bytes)), 'B');
}

/** Of what is kept elsewhere: "1023 B", "2 KB", "1.0 MB", "5.0 GB". */
export function storedSize(bytes = 0): string {
  if (bytes < KB) return inUnit(bytes, 'B');
  if (bytes < MB) return inUnit(Math.round(bytes / KB), 'KB');
  return bytes < GB ? inUnit(figure(bytes / MB, 1), 'MB') : inUnit(figure(bytes / GB, 1), 'GB');
}
