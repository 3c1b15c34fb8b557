const KB = 1024;
const MB = KB ** 2;
const GB = KB ** 3;

/** Of the first set-up, which is large: at least kilobytes, and no decimals from 10 GB on. */
export function formatSetupBytes(bytes: number): string {
  if (Math.round(bytes / KB) < 1024) return `${Math.max(0, Math.round(bytes / KB))} KB`;
  if (Math.round(bytes / MB) < 1024) return `${Math.round(bytes / MB)} MB`;
  const size = (bytes / GB).toFixed(1);
  return `${Number(size) < 10 ? size : Math.round(bytes / GB)} GB`;
}
