import { posix } from 'node:path';
import { decodeHTML } from 'entities';
import { decodeTextBytes } from '#shared/utils/decode-text.ts';
import { writeManuscript } from '#shared/utils/manuscript/write-manuscript.ts';
import { attribute, type PageBlock, readPage, tagsOf } from './page.ts';
import { openZip } from './zip.ts';

/** The files of a book, and the one that lists them. */
function openBook(content: Buffer) {
  const read = openZip(content);
  const open = (name: string) => decodeTextBytes(read?.(name) ?? new Uint8Array());
  const index = attribute(tagsOf(open('META-INF/container.xml'), 'rootfile')[0] ?? '', 'full-path');
  return { open, index, contents: open(index) };
}

/** What a book calls itself, if it does. */
export function readEpubTitle(content: Buffer): string | undefined {
  try {
    const [, title = ''] = /<(?:\w+:)?title(?:\s[^<>]*)?>([^<]+)</.exec(openBook(content).contents) ?? [];
    return decodeHTML(title).replaceAll(/\s+/g, ' ').trim() || undefined;
  } catch {
    return undefined;
  }
}

/** A book as a manuscript; `undefined` when the file is no readable book. */
export function readEpub(content: Buffer): string | undefined {
  try {
    const { open, index, contents } = openBook(content);
    const items = new Map(tagsOf(contents, 'item').map((tag) => [attribute(tag, 'id'), tag]));
    const order = new Set(tagsOf(contents, 'itemref').map((tag) => items.get(attribute(tag, 'idref')) ?? ''));
    const pages = [...order]
      .filter((tag) => tag && !/\bnav\b/.test(attribute(tag, 'properties')))
      .map((tag) => {
        const name = posix.join(posix.dirname(index), decodeURIComponent(attribute(tag, 'href')));
        return { name, blocks: readPage(open(name)) };
      });
    return writeManuscript(withoutContents(pages)) || undefined;
  } catch {
    return undefined;
  }
}

interface Page {
  name: string;
  blocks: PageBlock[];
}

const FEWEST_ENTRIES = 3;
/** Entries of a list of contents are short, whatever else stands in it. */
const LONGEST_ENTRY = 80;

/** The text of all pages, without the list of the chapters that follow: each of their names comes again. */
function withoutContents(pages: readonly Page[]): PageBlock[] {
  const chapters = new Set(
    pages.flatMap(({ name, blocks }) => [
      name,
      ...blocks.flatMap(({ level, ids }) => (level > 0 ? ids.map((id) => `${name}#${id}`) : [])),
    ]),
  );
  return pages.flatMap(({ name, blocks }) => {
    const targetOf = (link: string) => {
      const [file = '', id] = link.split('#');
      const path = file ? posix.join(posix.dirname(name), safeDecode(file)) : name;
      return id === undefined ? path : `${path}#${safeDecode(id)}`;
    };
    const leads = ({ links }: PageBlock) => links.some((link) => chapters.has(targetOf(link)));
    const kept: PageBlock[] = [];
    for (let at = 0; at < blocks.length;) {
      const together = runAt(blocks, at);
      const entries = together.filter(leads).length;
      const length = together.reduce((sum, { text }) => sum + text.length, 0);
      if (entries < FEWEST_ENTRIES || entries < together.length / 5 || length > together.length * LONGEST_ENTRY)
        kept.push(...together);
      // The list's own heading would be left without text.
      else if (kept.at(-1)?.level) kept.pop();
      at += together.length;
    }
    return kept;
  });
}

/** A whole list or table, or paragraphs in a row that are nothing but links; else the one block. */
function runAt(blocks: readonly PageBlock[], at: number): readonly PageBlock[] {
  const first = blocks[at]!;
  const belongs = ({ group, onlyLink, level }: PageBlock) =>
    first.group === undefined ? first.onlyLink && onlyLink && group === undefined && !level : group === first.group;
  let end = at + 1;
  while (end < blocks.length && belongs(blocks[end]!)) end++;
  return blocks.slice(at, end);
}

function safeDecode(text: string) {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
