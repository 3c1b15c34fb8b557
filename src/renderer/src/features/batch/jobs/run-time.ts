/** How long a dub took: "12.3s", "1m 0s", "1h 2m". */
export function formatDuration(seconds: number): string {
  if (seconds < 59.95) return `${seconds.toFixed(1)}s`;
  const whole = Math.round(seconds);
  const minutes = Math.floor(whole / 60);
  return minutes < 60 ? `${minutes}m ${whole % 60}s` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

const FIRST_MILLISECONDS = 1e12;

/** Some backends tell a time in seconds, others in milliseconds. */
export const millisecondsOf = (time: number): number => (time < FIRST_MILLISECONDS ? time * 1000 : time);
