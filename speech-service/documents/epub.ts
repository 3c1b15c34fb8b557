import { posix } from 'node:path';
import { decodeHTML } from 'entities';
import { openZip } from '#node/zip/open-zip.ts';
import { decodeTextBytes } from '#shared/utils/decode-text.ts';
import { readTextBytes } from '#shared/utils/guess-encoding.ts';
import { bookWithin } from '#shared/utils/manuscript/book-within.ts';
import { writeManuscript } from '#shared/utils/manuscript/write-manuscript.ts';
import { languageInUse, say } from '../texts.ts';
import { withChapters } from '#shared/utils/manuscript/chapter-lines.ts';
import { attribute, hasImprint, type PageBlock, readPage, tagsOf } from './page.ts';

/** A page says in its first line how its letters are written, if not in UTF-8. */
function decodePage(bytes: Uint8Array): string {
  const start = Buffer.from(bytes.subarray(0, 200)).toString('latin1');
  const [, encoding] = /^\s*<\?xml\s[^<>]*?encoding\s*=\s*["'](?!utf-16)([\w.:-]+)/i.exec(start) ?? [];
  try {
    // Asked for it whole, some Node.js versions take Windows-1252 for Latin-1.
    if (encoding) return new TextDecoder(encoding, { fatal: true }).decode(bytes, { stream: true });
  } catch {
    // It is written in another way than it says.
  }
  return readTextBytes(bytes, languageInUse()) ?? decodeTextBytes(bytes);
}

/** The files of a book, and the one that lists them. */
function openBook(content: Buffer) {
  const read = openZip(content);
  const open = (name: string) => {
    const bytes = read?.(name);
    // Without one of its pages a book would pass for whole.
    if (!bytes) throw new Error(say('A file of the book is missing'));
    return decodePage(bytes);
  };
  const index = attribute(tagsOf(open('META-INF/container.xml'), 'rootfile')[0] ?? '', 'full-path');
  return { open, index, contents: open(index) };
}

/** The elements of this name that hold nothing but text. */
const textsOf = (page: string, name: string) =>
  [...page.matchAll(new RegExp(String.raw`(<(?:\w+:)?${name}(?:\s[^<>]*)?>)([^<]+)<`, 'g'))].map(
    ([, tag = '', text = '']) => ({ tag, text: decodeHTML(text).replaceAll(/\s+/g, ' ').trim() }),
  );

/** Who wrote a book. Whoever translated or drew it may be named beside them. */
function authorsIn(contents: string): string {
  const roles = textsOf(contents, 'meta').filter(({ tag }) => attribute(tag, 'property') === 'role');
  const authors = textsOf(contents, 'creator').filter(({ tag }) => {
    const id = attribute(tag, 'id');
    const own = roles.filter((role) => id && attribute(role.tag, 'refines') === `#${id}`).map(({ text }) => text);
    const said = [attribute(tag, 'opf:role'), ...own].filter(Boolean);
    return said.length === 0 || said.includes('aut');
  });
  return authors.map(({ text }) => text).join(', ');
}

/** What a book calls itself, and who wrote it, if it tells. */
export function readEpubDetails(content: Buffer): { title?: string | undefined; author?: string | undefined } {
  try {
    const { contents } = openBook(content);
    return { title: textsOf(contents, 'title')[0]?.text || undefined, author: authorsIn(contents) || undefined };
  } catch {
    return {};
  }
}

interface ReadEpub {
  /** `undefined` when the file is no readable book. */
  text: string | undefined;
  /** What the file marks as telling of the edition only was left out. */
  lacksImprint?: boolean;
}

/** A book as a manuscript. */
export function readEpub(content: Buffer): ReadEpub {
  try {
    const { open, index, contents } = openBook(content);
    const items = new Map(tagsOf(contents, 'item').map((tag) => [attribute(tag, 'id'), tag]));
    const order = new Set(tagsOf(contents, 'itemref').map((tag) => items.get(attribute(tag, 'idref')) ?? ''));
    const guide = tagsOf(contents, 'reference').filter((tag) => /colophon|copyright-page/.test(attribute(tag, 'type')));
    const imprints = new Set(guide.map((tag) => attribute(tag, 'href')));
    let lacksImprint = false;
    const pages = [...order]
      .filter((tag) => tag && !/\bnav\b/.test(attribute(tag, 'properties')))
      .map((tag) => {
        const href = attribute(tag, 'href');
        const name = posix.join(posix.dirname(index), safeDecode(href));
        const page = open(name);
        const isImprint = imprints.has(href);
        lacksImprint ||= isImprint || hasImprint(page);
        return { name, blocks: isImprint ? [] : readPage(page) };
      });
    const book = bookWithin(writeManuscript(withoutContents(pages)));
    return { text: withChapters(book.text) || undefined, lacksImprint: lacksImprint || book.lacksImprint };
  } catch {
    return { text: undefined };
  }
}

interface Page {
  name: string;
  blocks: PageBlock[];
}

const FEWEST_ENTRIES = 3;
const LONGEST_TITLE = 80;

const wordsOf = (text: string) =>
  text
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu)
    ?.join(' ') ?? '';
const NUMBER = /^(?:\d+|[ivxlcdm]+)$/;
/** What a list of contents says about a chapter besides its title: which one it is, and on what page. */
const COUNTED = /^(?:(?:\p{L}+ )?(?:\d+|[ivxlcdm]+) )?(.+?)(?: (?:\d+|[ivxlcdm]+))?$/u;

/** The text of all pages, without the list of the chapters: only what comes again as a title where its links lead. */
function withoutContents(pages: readonly Page[]): PageBlock[] {
  const titles = new Map<string, string>();
  for (const { name, blocks } of pages) {
    const headings = blocks.filter(({ level }) => level > 0);
    const first = blocks.slice(0, 1).filter(({ text }) => text.length <= LONGEST_TITLE);
    const own = headings.length > 0 ? headings : first;
    titles.set(name, own.map(({ text }) => ` ${wordsOf(text)} `).join('\n'));
    for (const { text, ids } of headings) for (const id of ids) titles.set(`${name}#${id}`, ` ${wordsOf(text)} `);
  }
  return pages.flatMap(({ name, blocks }) => {
    const titleAt = (link: string) => {
      const [file = '', id = ''] = link.split('#');
      const path = file ? posix.join(posix.dirname(name), safeDecode(file)) : name;
      return titles.get(`${path}#${safeDecode(id)}`) ?? titles.get(path) ?? '';
    };
    const kept: PageBlock[] = [];
    for (let at = 0; at < blocks.length;) {
      const together = runAt(blocks, at);
      at += together.length;
      const aims = [...new Set(together.flatMap(({ links }) => links.map(titleAt)))].join('\n');
      const others = together.filter(({ text }) => {
        const words = wordsOf(text);
        return !NUMBER.test(words) && !aims.includes(` ${COUNTED.exec(words)?.[1] ?? words} `);
      });
      const entries = together.length - others.length;
      // Among as many other texts, such as who the persons of a play are, the links are part of these.
      if (!aims || entries < FEWEST_ENTRIES || others.length * 2 > entries) kept.push(...together);
      else {
        // In a long list a few chapters have another name than later on, and a column has one.
        const rest = others.length * 8 > entries ? others : others.filter(({ text }) => text.length > LONGEST_TITLE);
        // The list's own heading would be left without text.
        if (rest.length === 0 && kept.at(-1)?.level) kept.pop();
        kept.push(...rest);
      }
    }
    return kept;
  });
}

/** A whole list or table, or paragraphs with links in a row; else the one block. */
function runAt(blocks: readonly PageBlock[], at: number): readonly PageBlock[] {
  const { group } = blocks[at]!;
  const belongs = (block: PageBlock) =>
    block.group === group && (group !== undefined || (block.links.length > 0 && !block.level));
  let end = at;
  while (end < blocks.length && belongs(blocks[end]!)) end++;
  return blocks.slice(at, Math.max(end, at + 1));
}

function safeDecode(text: string) {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
