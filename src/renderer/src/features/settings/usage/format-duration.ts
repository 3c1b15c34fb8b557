/** "59 s", "12 m 4 s", "27 h 46 m". */
export function formatDuration(value: unknown): string {
  // What is no number, or negative, becomes 0. Rounding comes first, so 59.6 gives "1 m 0 s".
  const seconds = Math.max(0, Math.round(Number(value) || 0));
  if (seconds < 60) return `${seconds} s`;
  const minutes = Math.floor(seconds / 60);
  return minutes < 60 ? `${minutes} m ${seconds % 60} s` : `${Math.floor(minutes / 60)} h ${minutes % 60} m`;
}
