import { posix } from 'node:path';
import { openZip } from './zip.ts';

const attribute = (tag: string, name: string) => new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)["']`).exec(tag)?.[1] ?? '';

const NAMED: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' };

/** The running text of a book, chapter after chapter; `undefined` when the file is no readable book. */
export function readEpub(content: Buffer): string | undefined {
  try {
    const read = openZip(content);
    const open = (name: string) => read?.(name)?.toString('utf8') ?? '';
    const index = attribute(/<rootfile\s[^>]*>/.exec(open('META-INF/container.xml'))?.[0] ?? '', 'full-path');
    const contents = open(index);
    const files = new Map(
      [...contents.matchAll(/<(?:\w+:)?item\s[^>]*>/g)].map(([tag]) => [attribute(tag, 'id'), attribute(tag, 'href')]),
    );
    const chapters = [...contents.matchAll(/<(?:\w+:)?itemref\s[^>]*>/g)].map(([tag]) => {
      const href = files.get(attribute(tag, 'idref')) ?? '';
      return plainText(open(posix.join(posix.dirname(index), decodeURIComponent(href))));
    });
    return chapters.filter(Boolean).join('\n\n') || undefined;
  } catch {
    return undefined;
  }
}

function plainText(page: string) {
  return page
    .replace(/<(head|script|style)\b[\s\S]*?<\/\1>/gi, '')
    .replace(/\s+/g, ' ')
    .replace(/<\/(p|div|h[1-6]|li|blockquote|tr)>|<br\s*\/?>/gi, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(?:#(\d+)|#x([\da-f]+)|(\w+));/gi, (whole, decimal?: string, hex?: string, name?: string) =>
      name ? (NAMED[name] ?? whole) : String.fromCodePoint(decimal ? Number(decimal) : Number.parseInt(hex ?? '', 16)),
    )
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
    .join('\n\n');
}
