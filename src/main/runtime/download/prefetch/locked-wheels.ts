/** A built package that the lock names, or the page of an index. */
export interface LockedWheel {
  name: string;
  version: string;
  url: string;
  filename: string;
  sha256: string;
  /** 0 when that isn't told. */
  size: number;
}

const WHEEL = /\{\s*url = "([^"\s]+\.whl)",\s*hash = "sha256:([0-9a-f]{64})"(?:,\s*size = (\d+))?/g;

export function lockedWheels(lock: string): LockedWheel[] {
  return lock.split(/^\[\[package\]\]/m).flatMap((block) => {
    const name = /^name = "(.+?)"/m.exec(block)?.[1];
    const version = /^version = "(.+?)"/m.exec(block)?.[1];
    if (!name || !version) return [];
    return [...block.matchAll(WHEEL)].flatMap(([, url, sha256, size]) => {
      const filename = fileNameOf(url!);
      return filename ? [{ name, version, url: url!, filename, sha256: sha256!, size: Number(size ?? 0) }] : [];
    });
  });
}

/** It becomes the name of a file here, so it must not lead elsewhere. */
export function fileNameOf(url: string): string | undefined {
  try {
    const name = decodeURIComponent(url.slice(url.lastIndexOf('/') + 1));
    return /[/\\:]/.test(name) ? undefined : name;
  } catch {
    return undefined;
  }
}
