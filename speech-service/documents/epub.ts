import { posix } from 'node:path';
import { openZip } from './zip.ts';

const attribute = (tag: string, name: string) => new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)["']`).exec(tag)?.[1] ?? '';

const NAMED: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' };

/** The running text of a book, chapter after chapter; `undefined` when the file is no readable book. */
export function readEpub(content: Buffer): string | undefined {
  try {
    const read = openZip(content);
    const open = (name: string) => read?.(name)?.toString('utf8') ?? '';
    const index = attribute(tagsOf(open('META-INF/container.xml'), 'rootfile')[0] ?? '', 'full-path');
    const contents = open(index);
    const files = new Map(tagsOf(contents, 'item').map((tag) => [attribute(tag, 'id'), attribute(tag, 'href')]));
    const order = new Set(tagsOf(contents, 'itemref').map((tag) => files.get(attribute(tag, 'idref')) ?? ''));
    const chapters = [...order].map((href) =>
      plainText(open(posix.join(posix.dirname(index), decodeURIComponent(href)))),
    );
    return chapters.filter(Boolean).join('\n\n') || undefined;
  } catch {
    return undefined;
  }
}

const nameOf = (tag: string) => /^<\/?(?:\w+:)?(\w+)/.exec(tag.slice(0, 60))?.[1]?.toLowerCase() ?? '';

const tagsOf = (page: string, name: string) =>
  [...piecesOf(page)].flatMap(({ tag }) => (nameOf(tag) === name ? [tag] : []));

/** Text and tags in turn. Looks at every character once, however the page is broken. */
function* piecesOf(page: string) {
  for (let at = 0; at < page.length;) {
    const open = page.indexOf('<', at);
    const text = page.slice(at, open < 0 ? page.length : open);
    const close = open < 0 ? -1 : page.indexOf('>', open);
    const end = close < 0 ? page.length : close + 1;
    yield { text, tag: close < 0 ? '' : page.slice(open, end) };
    at = end;
  }
}

const UNSPOKEN = new Set(['head', 'script', 'style']);
const LINES = new Set(['p', 'div', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'li', 'blockquote', 'tr']);

function plainText(page: string) {
  const parts: string[] = [];
  let silent = '';
  for (const { text, tag } of piecesOf(page)) {
    if (!silent) parts.push(text.replace(/\s+/g, ' '));
    const name = nameOf(tag);
    const closes = tag.startsWith('</');
    if (silent) silent = closes && name === silent ? '' : silent;
    else if (!closes && !tag.endsWith('/>') && UNSPOKEN.has(name)) silent = name;
    else if (name === 'br' || (closes && LINES.has(name))) parts.push('\n');
  }
  return parts
    .join('')
    .replace(
      /&(?:#(\d{1,7})|#x([\da-f]{1,6})|(\w{1,10}));/gi,
      (whole, decimal?: string, hex?: string, name?: string) => {
        if (name) return NAMED[name] ?? whole;
        const code = decimal ? Number(decimal) : Number.parseInt(hex ?? '', 16);
        return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
      },
    )
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
    .join('\n\n');
}
