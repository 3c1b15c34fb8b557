/** The media's own length once it is known, until then the caller's; 0 for none and for endless streams. */
export function displayDuration(duration: number, hint?: number) {
  const known = [duration, hint].find((value) => value !== undefined && Number.isFinite(value) && value > 0);
  return known ?? 0;
}
