const KEY = 'ks_last_backend_contact';

let last: number | null = null;

/** Any answer counts, whatever its status. Session storage keeps the time over a reload during an outage. */
export function recordBackendContact(now = Date.now()): void {
  last = now;
  try {
    sessionStorage.setItem(KEY, String(now));
  } catch {
    // The module's own value serves until the next reload.
  }
}

export function lastBackendContact(): number | null {
  if (last !== null) return last;
  try {
    const stored = Number(sessionStorage.getItem(KEY) ?? '');
    return Number.isFinite(stored) && stored > 0 ? stored : null;
  } catch {
    return null;
  }
}

/** A coarse age: "40 s", "12 min", "3 h". */
export function contactAge(then: number, now: number): string {
  const seconds = Math.max(0, Math.round((now - then) / 1000));
  if (seconds < 90) return `${seconds} s`;
  const minutes = Math.round(seconds / 60);
  return minutes < 90 ? `${minutes} min` : `${Math.round(minutes / 60)} h`;
}
