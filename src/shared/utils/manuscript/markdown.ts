import { decodeHTML } from 'entities';
import { KNOWN_TAGS } from './expression-tags.ts';
import { EMOTION_TOKEN, PAUSE_TOKEN, READING_TAG, VOICE_TOKEN } from './tokens.ts';
import { type Block, writeManuscript } from './write-manuscript.ts';

const HEADING = /^ {0,3}(#{1,6})[ \t]+(\S.*)$/;
const RULE = /^ {0,3}(?:(?:\*[ \t]*){3,}|(?:-[ \t]*){3,}|(?:_[ \t]*){3,})$/;
const FENCE = /^ {0,3}(```+|~~~+)/;
const FIELD = /^(?:[\w-]+[ \t]*:|[ \t]|- )/;
const TABLE_RULE = /^\|?(?:[ \t]*:?-+:?[ \t]*\|)+[ \t]*:?-*:?$/;
/** What may be the address of a link that is named elsewhere, or a remark. A script's "[Ann]: Hello there." looks alike. */
const ADDRESS = /^ {0,3}\[(?!\^)([^\][]+)\]:[ \t]*(\S+)(?:[ \t]+(?:"[^"]*"|'[^']*'|\([^()]*\)))?[ \t]*$/;
const SURE_TARGET = /^(?:<.*>|#|(?:https?:|mailto:|www\.).+)$/i;
const LIKELY_TARGET = /[./#]\w/;

/** Whether a text has more headings than the manuscript's own kind allows. */
export const isMarkdown = (text: string): boolean => /^ {0,3}#{2,6}[ \t]+\S/m.test(text);

/** A text with its marks as a manuscript. The manuscript's own marks, such as pauses, stay as they are. */
export function readMarkdown(source: string): string {
  const text = withHiddenSigns(withoutFrontMatter(source.replaceAll(/\r\n?/g, '\n')));
  const names = linkNames(text);
  const unmarked = (marked: string) => withoutMarks(marked, names);
  const blocks: Block[] = [];
  let lines: string[] = [];
  let fence = '';
  const end = () => {
    const paragraph = unmarked(lines.join('\n')).trim();
    if (paragraph) blocks.push({ text: paragraph, level: 0 });
    lines = [];
  };
  for (const line of text.split('\n')) {
    const mark = FENCE.exec(line)?.[1] ?? '';
    if (fence ? mark.startsWith(fence) : mark) {
      fence = fence ? '' : mark;
      continue;
    }
    if (fence) {
      lines.push(line);
      continue;
    }
    const [, signs, title] = HEADING.exec(line) ?? [];
    const underline = /^ {0,3}(=+|-{2,})[ \t]*$/.exec(line)?.[1];
    if (signs && title) {
      end();
      blocks.push({ text: unmarked(withoutClosingSigns(title)), level: signs.length });
    } else if (underline && lines.length === 1 && !lines[0]!.includes('|')) {
      blocks.push({ text: unmarked(lines[0]!).trim(), level: underline.startsWith('=') ? 1 : 2 });
      lines = [];
    } else if (!line.trim() || RULE.test(line)) end();
    else if (!names.has(addressName(line)) && !TABLE_RULE.test(line.trim())) lines.push(withoutSigns(line));
  }
  end();
  return writeManuscript(blocks);
}

/** Without the details of the text that some programs write above it. */
function withoutFrontMatter(text: string): string {
  if (!/^---[ \t]*\n/.test(text)) return text;
  const lines = text.split('\n');
  const end = lines.findIndex((line, at) => at > 0 && !FIELD.test(line));
  return /^(?:---|\.\.\.)[ \t]*$/.test(lines[end] ?? '') ? lines.slice(end + 1).join('\n') : text;
}

const withoutClosingSigns = (title: string) =>
  title
    .trimEnd()
    .replace(/(?<=[^#])#+$/, '')
    .trimEnd();

/** What stands in front of a quotation, an item or a row. */
const withoutSigns = (line: string) =>
  line
    .replace(/^(?:[ \t]*>)+[ \t]?/, '')
    .replace(/^[ \t]*[-*+][ \t]+(?:\[[ xX]\][ \t]+)?/, '')
    .replace(/^\[\^[^\]]+\]:[ \t]*/, '')
    .replace(/^[ \t]*\|(.*)\|[ \t]*$/, (_, cells: string) =>
      cells
        .split('|')
        .map((cell) => cell.trim())
        .join(', '),
    );

const SIGN = /[!-/:-@[-`{-~]/g;
const ESCAPED = /\\([!-/:-@[-`{-~])/g;
const REACTION = new RegExp(KNOWN_TAGS.map((tag) => tag.replaceAll(/[[\]]/g, '\\$&')).join('|'), 'gi');
const HIDDEN = 0xe000;

const hide = (signs: string) => signs.replaceAll(SIGN, (sign) => String.fromCharCode(HIDDEN + sign.charCodeAt(0)));

/** Keeps escaped signs and the manuscript's own markup from being taken for marks, until all marks are gone. */
const withHiddenSigns = (text: string) =>
  [VOICE_TOKEN, PAUSE_TOKEN, READING_TAG, EMOTION_TOKEN, REACTION].reduce(
    (rest, token) => rest.replaceAll(token, hide),
    text.replaceAll(ESCAPED, (_, sign: string) => hide(sign)),
  );

const nameOf = (words: string) => words.trim().toLowerCase();
const addressName = (line: string) => nameOf(ADDRESS.exec(line)?.[1] ?? '');

/** The names whose addresses the text tells. */
function linkNames(text: string): ReadonlySet<string> {
  // At the start of a line it may say who speaks.
  const links = text.matchAll(/\[(?<=\S[ \t]*\[)([^\][]+)\](?!:)|\[([^\][]+)\](?=\[\])/g);
  const used = new Set(Array.from(links, ([, named, alone = '']) => nameOf(named ?? alone)));
  const names = text.split('\n').flatMap((line) => {
    const [, name = '', target = ''] = ADDRESS.exec(line) ?? [];
    return SURE_TARGET.test(target) || (LIKELY_TARGET.test(target) && used.has(nameOf(name))) ? [nameOf(name)] : [];
  });
  return new Set(names);
}

/** What is opened and never closed stays, without a search for its end from each place. */
function withoutComments(text: string): string {
  const end = text.lastIndexOf('-->') + 3;
  return text.slice(0, end).replaceAll(/<!--[\s\S]*?-->/g, '') + text.slice(end);
}

/** No expression here may look at the same letters again from each of many marks: a broken file would take minutes. */
function withoutMarks(text: string, names: ReadonlySet<string>): string {
  const plain = withoutComments(text)
    .replaceAll(/!\[[^\][]*\]\([^)\s\]]*(?:\](?!\()[^)\s\]]*)*(?:\s+"[^"]*")?\)/g, '')
    .replaceAll(/\[([^\][]+)\]\([^)\s\]]*(?:\](?!\()[^)\s\]]*)*(?:\s+"[^"]*")?\)/g, '$1')
    .replaceAll(/(!?)\[([^\][]+)\](?:\[([^\][]*)\])?/g, (link, picture: string, words: string, name?: string) => {
      if (!names.has(nameOf(name || words))) return link;
      return picture ? '' : words;
    })
    .replaceAll(/\[\^[^\][]+\]/g, '')
    .replaceAll(/<((?:https?|mailto):[^<>\s]+)>/g, '$1')
    .replaceAll(/<br\s*\/?>/gi, '\n')
    .replaceAll(/<\/?[a-z][\w-]*(?:\s[^<>]*)?>/gi, '')
    .replaceAll(/(`{1,9})([^`]+)\1/g, '$2')
    .replaceAll(/(\*{1,3}|~~)(?=\S)([^*~]*[^*~\s])\1/g, '$2')
    .replaceAll(/(?<![\p{L}\p{N}_])(_{1,3})(?=\S)([^_]*[^_\s])\1(?![\p{L}\p{N}_])/gu, '$2')
    .replaceAll(/(?<![ \t])[ \t]+$|\\$/gm, '');
  return decodeHTML(plain).replaceAll(/[\ue021-\ue07e]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - HIDDEN));
}
