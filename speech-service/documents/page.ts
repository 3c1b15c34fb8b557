import { decodeHTML } from 'entities';
import type { Block } from '#shared/utils/manuscript/write-manuscript.ts';

/** A paragraph or heading of a page, with what tells a list of contents from text. */
export interface PageBlock extends Block {
  /** The names by which links find this place. */
  ids: string[];
  /** Where its own links lead. */
  links: string[];
  /** The outermost list or table that it is in. */
  group: number | undefined;
}

export const attribute = (tag: string, name: string): string =>
  decodeHTML(new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`).exec(tag)?.slice(1).find(Boolean) ?? '');

const nameOf = (tag: string) => /^<\/?(?:\w+:)?(\w+)/.exec(tag.slice(0, 60))?.[1]?.toLowerCase() ?? '';

export const tagsOf = (page: string, name: string): string[] =>
  [...piecesOf(page)].flatMap(({ tag }) => (nameOf(tag) === name && !tag.startsWith('</') ? [tag] : []));

/** A value in quotes may hold the sign that ends a tag. */
const TAG = /<[^<>"']*(?:(?:"[^"<]*"|'[^'<]*')[^<>"']*)*>/y;
const DECLARATIONS = /<!DOCTYPE[^<>[]*\[/iy;
const END_OF_DECLARATIONS = /\]\s*>/g;
const CDATA = '<![CDATA[';

/** Where a tag or anything else that is no text ends, or -1. */
function endOfTag(page: string, open: number): number {
  const after = (last: string) => {
    const close = page.indexOf(last, open);
    return close < 0 ? -1 : close + last.length;
  };
  const endOf = (pattern: RegExp) => {
    pattern.lastIndex = open;
    return pattern.test(page) ? pattern.lastIndex : -1;
  };
  if (page.startsWith('<!--', open)) return after('-->');
  if (page.startsWith(CDATA, open)) return after(']]>');
  if (endOf(DECLARATIONS) >= 0) return endOf(END_OF_DECLARATIONS);
  const end = endOf(TAG);
  return end < 0 ? after('>') : end;
}

/** Text and tags in turn. Looks at every character a few times at most, however the page is broken. */
function* piecesOf(page: string) {
  for (let at = 0; at < page.length;) {
    const open = page.indexOf('<', at);
    const text = page.slice(at, open < 0 ? page.length : open);
    const close = open < 0 ? -1 : endOfTag(page, open);
    const end = close < 0 ? page.length : close;
    const tag = close < 0 ? '' : page.slice(open, end);
    if (tag.startsWith(CDATA)) {
      yield { text, tag: '' };
      yield { text: tag.slice(CDATA.length, -3).replaceAll('&', '&amp;'), tag: '' };
    } else yield { text, tag };
    at = end;
  }
}

/** Readings above the letters, what only a browser needs, and what is said where one can't show something. */
const UNSPOKEN = new Set('head script style rt rp svg math nav canvas audio video object iframe noscript'.split(' '));
const LINES = new Set(
  'p div section article aside header footer figure figcaption li dt dd blockquote pre tr td th hgroup h1 h2 h3 h4 h5 h6'.split(
    ' ',
  ),
);
const GROUPS = new Set(['ul', 'ol', 'dl', 'table']);
/** Signs for the eye: the number of a note, or of a printed page. */
const MARK = /(?:epub:type|role)\s*=\s*["'][^"']*(?:noteref|pagebreak)/;
/** What tells of the edition, not of the story. */
const IMPRINT = /<[^<>]*\s(?:epub:type|role)\s*=\s*["'][^"'<>]*(?:imprint|colophon|copyright-page)/;

export const hasImprint = (page: string): boolean => IMPRINT.test(page);

/** Between the lines of one heading. */
const JOINT = '\0';
const JOINTS = /[\s\0]*\0[\s\0]*/g;

/** The paragraphs and headings of a page. */
export function readPage(page: string): PageBlock[] {
  const blocks: PageBlock[] = [];
  let parts: string[] = [];
  let [ids, links]: [string[], string[]] = [[], []];
  let silent: { name: string; depth: number } | undefined;
  let level = 0;
  /** The element whose lines are one heading. */
  let heading = '';
  let depth = 0;
  let group = 0;

  const end = () => {
    const text = decodeHTML(parts.join(''))
      .split('\n')
      .map((line) => line.replaceAll(/\s+/g, ' ').replaceAll(JOINTS, ': ').trim())
      .filter(Boolean)
      .join('\n');
    if (text) {
      blocks.push({ text, level, ids, links, group: depth > 0 ? group : undefined });
      [ids, links] = [[], []];
    }
    parts = [];
  };

  for (const { text, tag } of piecesOf(page)) {
    if (!silent && text) parts.push(text.replaceAll(/\s+/g, ' '));
    const name = nameOf(tag);
    const closes = tag.startsWith('</');
    const alone = tag.endsWith('/>');
    if (silent) {
      if (name === silent.name && !alone) silent.depth += closes ? -1 : 1;
      if (silent.depth === 0) silent = undefined;
      continue;
    }
    if (!closes) {
      const id = attribute(tag, 'id') || (name === 'a' ? attribute(tag, 'name') : '');
      if (LINES.has(name) && !heading) end();
      if (id) ids.push(id);
      if (!alone && (UNSPOKEN.has(name) || MARK.test(tag) || hasImprint(tag))) silent = { name, depth: 1 };
    }
    if (silent) continue;
    if (name === 'br') parts.push('\n');
    else if (name === 'a' && !alone) {
      const target = closes ? '' : attribute(tag, 'href');
      if (target) links.push(target);
    } else if (GROUPS.has(name) && !alone) {
      if (!heading) end();
      if (!closes && depth++ === 0) group++;
      if (closes) depth = Math.max(0, depth - 1);
    } else if (LINES.has(name) && !alone) {
      const wanted = /^h[1-6]$/.test(name) ? Number(name[1]) : 0;
      if (heading && !(closes && name === heading)) {
        // A chapter's number and its title are one heading.
        if (wanted && !level) level = wanted;
        if (!closes && parts.some((part) => part.trim())) parts.push(JOINT);
      } else if (closes) {
        end();
        heading = '';
        level = 0;
      } else if (wanted || name === 'hgroup') {
        heading = name;
        level = wanted;
      }
    }
  }
  end();
  return blocks;
}
