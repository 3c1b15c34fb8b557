import type { WatchEntry } from '#shared/wire/desktop.ts';

/** A name that is nothing but an ending has none. */
const VIDEO = /.\.(?:mp4|m4v|mov|mkv|webm|avi|mpg|mpeg|wmv)$/is;

/** A file that was written anew has another one. */
const keyOf = ({ name, size, mtime }: WatchEntry) => `${name}\0${size}\0${mtime}`;

/** Tells from listings of a folder which films are new in it and whole: those that two listings show alike. */
export function createIngestTracker() {
  const seen = new Set<string>();
  /** The key of each film at the last listing, by its name. */
  const pending = new Map<string, string>();
  return {
    /** What is there already is never released. */
    prime(entries: readonly WatchEntry[]): void {
      for (const entry of entries) seen.add(keyOf(entry));
    },
    next(entries: readonly WatchEntry[]): WatchEntry[] {
      const videos = entries.filter(({ name }) => VIDEO.test(name));
      const released = videos.filter((entry) => {
        const key = keyOf(entry);
        const isWhole = !seen.has(key) && pending.get(entry.name) === key;
        if (isWhole) seen.add(key);
        if (seen.has(key)) pending.delete(entry.name);
        else pending.set(entry.name, key);
        return isWhole;
      });
      const present = new Set(videos.map(({ name }) => name));
      for (const name of pending.keys()) if (!present.has(name)) pending.delete(name);
      return released;
    },
    /** Takes back one that could not be handed on yet: the next listing releases it again. */
    unsee(entry: WatchEntry): void {
      seen.delete(keyOf(entry));
      pending.set(entry.name, keyOf(entry));
    },
    /** Begins anew with one whose upload failed: two listings release it again. */
    retry(entry: WatchEntry): void {
      seen.delete(keyOf(entry));
      pending.delete(entry.name);
    },
  };
}
