import { decodeHTML } from 'entities';
import { type Block, writeManuscript } from './manuscript.ts';

const HEADING = /^ {0,3}(#{1,6})[ \t]+(\S.*?)[ \t]*#*[ \t]*$/;
const RULE = /^ {0,3}(?:(?:\*[ \t]*){3,}|(?:-[ \t]*){3,}|(?:_[ \t]*){3,})$/;
const FENCE = /^ {0,3}(```+|~~~+)/;
const FRONT_MATTER = /^---[ \t]*\n(?:[\w-]+[ \t]*:.*\n|[ \t]+.*\n|- .*\n)*?(?:---|\.\.\.)[ \t]*\n/;
const TABLE_RULE = /^[ \t]*\|?(?:[ \t]*:?-+:?[ \t]*\|)+[ \t]*:?-*:?[ \t]*$/;
/** The address of a link that is named elsewhere. */
const ADDRESS = /^ {0,3}\[(?!\^)[^\]]+\]:[ \t]*\S+/;

/** Whether a text has more headings than the manuscript's own kind allows. */
export const isMarkdown = (text: string): boolean => /^ {0,3}#{2,6}[ \t]+\S/m.test(text);

/** A text with its marks as a manuscript. The manuscript's own marks, such as pauses, stay as they are. */
export function readMarkdown(source: string): string {
  const blocks: Block[] = [];
  let lines: string[] = [];
  let fence = '';
  const end = () => {
    const text = unmarked(lines.join('\n')).trim();
    if (text) blocks.push({ text, level: 0 });
    lines = [];
  };
  for (const line of source.replaceAll(/\r\n?/g, '\n').replace(FRONT_MATTER, '').split('\n')) {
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
      blocks.push({ text: unmarked(title), level: signs.length });
    } else if (underline && lines.length === 1 && !lines[0]!.includes('|')) {
      blocks.push({ text: unmarked(lines[0]!).trim(), level: underline.startsWith('=') ? 1 : 2 });
      lines = [];
    } else if (!line.trim() || RULE.test(line)) end();
    else if (!ADDRESS.test(line) && !TABLE_RULE.test(line)) lines.push(withoutSigns(line));
  }
  end();
  return writeManuscript(blocks);
}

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

const ESCAPED = /\\([!-/:-@[-`{-~])/g;
/** Keeps an escaped sign from being taken for a mark, until all marks are gone. */
const HIDDEN = 0xe000;

function unmarked(text: string): string {
  const plain = text
    .replaceAll(ESCAPED, (_, sign: string) => String.fromCharCode(HIDDEN + sign.charCodeAt(0)))
    .replaceAll(/<!--[\s\S]*?-->/g, '')
    .replaceAll(/!\[[^\]]*\](?:\([^)\s]*(?:\s+"[^"]*")?\)|\[[^\]]*\])/g, '')
    .replaceAll(/\[([^\][]+)\](?:\([^)\s]*(?:\s+"[^"]*")?\)|\[[^\]]*\])/g, '$1')
    .replaceAll(/\[\^[^\]]+\]/g, '')
    .replaceAll(/<((?:https?|mailto):[^<>\s]+)>/g, '$1')
    .replaceAll(/<br\s*\/?>/gi, '\n')
    .replaceAll(/<\/?[a-z][\w-]*(?:\s[^<>]*)?>/gi, '')
    .replaceAll(/(`+)([^`]+)\1/g, '$2')
    .replaceAll(/(\*{1,3}|~~)(?=\S)([^*~]*[^*~\s])\1/g, '$2')
    .replaceAll(/(?<![\p{L}\p{N}_])(_{1,3})(?=\S)([^_]*[^_\s])\1(?![\p{L}\p{N}_])/gu, '$2')
    .replaceAll(/[ \t]+$|\\$/gm, '');
  return decodeHTML(plain).replaceAll(/[\ue021-\ue07e]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - HIDDEN));
}
