import { useSyncExternalStore } from 'react';

interface Claim {
  stop: () => void;
  source: string;
  group: string | undefined;
}

let active: readonly Claim[] = [];
const listeners = new Set<() => void>();

function tell() {
  for (const listener of listeners) {
    try {
      listener();
    } catch {
      // One listener's fault is not the others'.
    }
  }
}

export function stopActivePlayback() {
  if (active.length === 0) return;
  const stopped = active;
  // Emptied first: a player that stops releases its claim, which must find nothing to do.
  active = [];
  for (const claim of stopped) {
    try {
      claim.stop();
    } catch {
      // The others still have to fall silent.
    }
  }
  tell();
}

/**
 * Takes the page's playback: whatever plays is stopped, unless all of it belongs to the same group.
 * Returns the release, which may be called at any time and more than once.
 */
export function claimPlayback(stop: () => void, source: string, group?: string) {
  if (group === undefined || active.some((claim) => claim.group !== group)) stopActivePlayback();
  const claim: Claim = { stop, source, group };
  active = [...active, claim];
  tell();
  return () => {
    if (!active.includes(claim)) return;
    active = active.filter((other) => other !== claim);
    tell();
  };
}

export function activePlaybackSource() {
  return active.at(-1)?.source ?? null;
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** The source of the newest playback, or null while nothing plays. */
export function usePlaybackSource() {
  return useSyncExternalStore(subscribe, activePlaybackSource, () => null);
}
