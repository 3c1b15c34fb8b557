const KB = 1024;
const MB = KB ** 2;
const GB = KB ** 3;

/** "1.20 GB", "25.6 MB", "2 KB". A figure that would round up to 1024 takes the next unit. */
export function fmtBytes(bytes: number | null | undefined): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes < 0) return '—';
  if (bytes === 0) return '0 B';
  if (bytes >= GB || Number((bytes / MB).toFixed(1)) >= 1024) return `${(bytes / GB).toFixed(2)} GB`;
  if (bytes >= MB || Math.round(bytes / KB) >= 1024) return `${(bytes / MB).toFixed(1)} MB`;
  return `${Math.round(bytes / KB)} KB`;
}

/** The text for a size given in GB of 1024³ bytes. */
export const fmtGb = (gb: number | null | undefined): string =>
  typeof gb === 'number' && Number.isFinite(gb) ? fmtBytes(Math.round(gb * GB)) : '—';

/** Of a running download, where figures must not flicker: "512 B", "2 KB", "25 MB", "5.0 GB". */
export function formatBytes(bytes: number): string {
  if (bytes >= GB) return `${(bytes / GB).toFixed(1)} GB`;
  if (bytes >= MB) return `${Math.round(bytes / MB)} MB`;
  if (bytes >= KB) return `${Math.round(bytes / KB)} KB`;
  return `${Math.max(0, Math.round(bytes))} B`;
}

/** Of what is kept elsewhere: "1023 B", "2 KB", "1.0 MB", "5.0 GB". */
export function storedSize(bytes = 0): string {
  if (bytes < KB) return `${bytes} B`;
  if (bytes < MB) return `${Math.round(bytes / KB)} KB`;
  return bytes < GB ? `${(bytes / MB).toFixed(1)} MB` : `${(bytes / GB).toFixed(1)} GB`;
}
