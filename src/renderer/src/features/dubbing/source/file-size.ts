const MB = 1_000_000;

/** "12.4 MB" in the reader's own way; empty while the size isn't known. */
export function formatFileSize(bytes: number | undefined, locale: string): string {
  if (!bytes || !Number.isFinite(bytes) || bytes < 0) return '';
  const large = bytes >= 1000 * MB;
  const size = bytes / (large ? 1000 * MB : MB);
  try {
    const unit = large ? 'gigabyte' : 'megabyte';
    return new Intl.NumberFormat(locale, { style: 'unit', unit, maximumFractionDigits: size < 10 ? 1 : 0 }).format(
      size,
    );
  } catch {
    return `${size.toFixed(1)} ${large ? 'GB' : 'MB'}`;
  }
}
