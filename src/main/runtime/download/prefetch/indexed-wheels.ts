import { fileNameOf, type LockedWheel } from './locked-wheels.ts';

/** The built packages on a page of an index, as far as it tells their digests. `address` is the page's own. */
export function indexedWheels(page: string, address: string): LockedWheel[] {
  return [...page.matchAll(/<a\s[^>]*?href\s*=\s*(["'])(.+?)\1/gi)].flatMap(([, , link]) => {
    const target = link!.replaceAll('&amp;', '&');
    if (!URL.canParse(target, address)) return [];
    const url = new URL(target, address);
    const sha256 = /^#sha256=([0-9a-f]{64})$/.exec(url.hash)?.[1];
    url.hash = '';
    const filename = fileNameOf(url.pathname);
    const [name, version] = filename?.split('-') ?? [];
    if (!sha256 || !filename?.endsWith('.whl') || !name || !version) return [];
    return [{ name, version, url: url.href, filename, sha256, size: 0 }];
  });
}
