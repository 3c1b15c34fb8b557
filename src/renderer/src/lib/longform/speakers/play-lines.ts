import { isPartName } from '#shared/utils/manuscript/chapter-names.ts';
import { TAG_VERBS } from './english-speaker.ts';
import { type Clues, toldSpeaker } from './told-speaker.ts';

/** French has a blank before the colon, which word processors make one that doesn't break. */
const SCREENPLAY = /^(\p{L}[\p{L}\p{M}0-9 \u00A0\u202F._'’-]{0,30})(?::\s+|：\s*)(\S.*)$/u;
const NO_ROLE = new RegExp(`^(?:i|we|he|she|they|it) |\\b(?:${TAG_VERBS.join('|')}|https?)(?: |$)`, 'i');

/** The name of a character and its words in a play: "Old man: Hello", but not "He said: No" or "Then he saw it all: fog". */
export function roleLine(line: string, clues: Clues): [name: string, text: string] | null {
  const [, name = '', text = ''] = SCREENPLAY.exec(line) ?? [];
  const words = name.trim().split(/\s+/);
  const isRole =
    !NO_ROLE.test(name.trim()) &&
    !isPartName(name.trim()) &&
    !toldSpeaker(`${name}:`, 'before', clues) &&
    (words.length <= 3 || words.every((word) => /^[\p{Lu}0-9]/u.test(word)));
  return name && isRole ? [name, text.trim()] : null;
}
