/*
 * Converts dub lines between the flat shape that is exchanged and stored, where one language
 * occupies `text`, and the session's shape, where `source` stands alone and `words` holds what is
 * known per language. `readLine` goes inward and `writeLine` outward, and both need the code of
 * the language that shows, since the flat shape alone doesn't name it. `sentLines` turns the
 * target into that code and calls `writeLine` just for lines it can't find in `last`, the module's
 * memory of its previous result.
 */
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { translationTargetCode } from '../languages/language-codes.ts';
import { sameEnds } from '../same-ends.ts';
import { speakersOnly } from './attribution.ts';
import { matchingCue } from './cue-sources.ts';
import { NO_FINDINGS } from './findings.ts';
import { cueIn, type DubLine, partsIn, textIn, type Words, withWords, wordsIn } from './line.ts';
import { unlessEmpty, withFields } from './line-fields.ts';
import type { DubSession } from './session-fields.ts';

/** What the film says. Only a translation stands in a line that is silent there. */
const sourceOf = ({ text_original: original, text, translations = {} }: DubSegment): string =>
  original || (Object.values(translations).includes(text) ? '' : text);

/**
 * A line as backends, drafts and projects have it: one language shows in `text`, with what is known of it beside. Where
 * that may be another one than is said, its translation counts.
 */
export function readLine(sent: DubSegment, code = '', isTextSure = true): DubLine {
  const {
    text,
    text_original: _source,
    translations: stored = {},
    translate_error: error,
    translate_errors: errors = error ? { [code]: error } : {},
    translation_skipped: isSkipped,
    skipped_langs: skipped = isSkipped ? [code] : [],
    agent_generated_lang: byAgent,
    agent_generated_langs: byAgents = [],
    findings_by_lang: findings = {},
    merge_parts: parts,
    merge_parts_original: sourceParts,
    cue_source_id: cue,
    ...others
  } = sent;
  const source = sourceOf(sent);
  // With the source "Hello", stored `{ de: 'Hallo' }`, code `de` and an unsure `text` of "Hola",
  // this gives "Hallo"; without the German entry it falls back to "Hello", and `isOwn` is then
  // false.
  const said = isTextSure ? text : (stored[code] ?? source);
  const isOwn = Boolean(stored[code] || said !== source);
  const translations = withFields(stored, { [code]: isOwn ? said : undefined });
  // Parts and findings were made for `text`, so they are dropped when something else is said:
  // their positions would not fit the other words.
  const spokenBy = said === text ? parts : undefined;
  const besides = Object.entries(others).filter(([field]) => Object.hasOwn(NO_FINDINGS, field));
  const shown: Words = said === text ? Object.fromEntries(besides) : {};
  const tied = matchingCue({ ...others, text: source });
  const codes = new Set([code, ...Object.keys({ ...translations, ...errors, ...findings }), ...skipped]);
  // The line itself keeps only what belongs to the source. If `text` is a translation, its parts
  // go to that language below, and the source takes its own or just the speakers. A cue that came
  // with a shown source counts only if it still matches.
  const line = withFields(withFields(others, NO_FINDINGS) as unknown as DubLine, {
    source,
    merge_parts: isOwn ? (sourceParts ?? speakersOnly(parts)) : (spokenBy ?? speakersOnly(sourceParts)),
    cue_source_id: isOwn || cue === tied ? tied : undefined,
    words: {},
  });
  return [...codes].reduce((read, language) => {
    // A language may be here for its error or skip alone. Its findings are then undefined, and
    // spreading that adds nothing.
    const known: Words =
      language === code ? { ...shown, merge_parts: isOwn ? spokenBy : undefined } : findings[language]!;
    const translation = translations[language];
    return withWords(read, language, {
      ...known,
      text: translation,
      error: errors[language],
      isSkipped: skipped.includes(language) || undefined,
      // An agent can only have written what is there.
      isByAgent: (translation !== undefined && [byAgent, ...byAgents].includes(language)) || undefined,
    });
  }, line);
}

function writeLine(line: DubLine, code: string): DubSegment {
  const { source, words, merge_parts: sourceParts, cue_source_id: _cue, ...others } = line;
  // Words under the empty code, used while no language is known, leave only through `text`.
  // `readLine` finds them again because they differ from the source.
  const languages = Object.entries(words).filter(([language]) => language);
  const byLanguage = <Value>(read: (words: Words, language: string) => Value | undefined) =>
    unlessEmpty(
      Object.fromEntries(
        languages.flatMap(([language, known]) => {
          const value = read(known, language);
          return value === undefined ? [] : [[language, value]];
        }),
      ) as Record<string, Value>,
    );
  const listed = (read: (words: Words) => boolean | undefined) =>
    unlessEmpty(languages.flatMap(([language, known]) => (read(known) ? [language] : [])));
  const besides = ({ text: _text, error: _error, isSkipped: _skipped, isByAgent: _agent, ...found }: Words) => found;
  const { error, isSkipped, isByAgent } = wordsIn(line, code);
  return withFields<DubSegment>(
    { ...others, ...besides(wordsIn(line, code)), text: textIn(line, code), text_original: source },
    {
      translations: byLanguage(({ text }) => text),
      translate_error: error,
      translate_errors: byLanguage((known) => known.error),
      translation_skipped: isSkipped,
      skipped_langs: listed((known) => known.isSkipped),
      agent_generated_lang: isByAgent ? code : undefined,
      agent_generated_langs: listed((known) => known.isByAgent),
      findings_by_lang: byLanguage((known, language) => (language === code ? undefined : unlessEmpty(besides(known)))),
      merge_parts: partsIn(line, code),
      merge_parts_original: sourceParts,
      cue_source_id: cueIn(line, code),
    },
  );
}

/**
 * One result is remembered for the whole module, and lines are compared by identity. A line
 * changed in place would be given in its old form, and whoever changes a returned array or segment
 * changes what later calls get.
 */
let last: { code: string; lines: readonly DubLine[]; sent: DubSegment[] } = { code: '', lines: [], sent: [] };

/**
 * The session's lines for backends, drafts and projects. A change replaces a few of thousands, and may move those behind
 * them: all others are given as before.
 */
export function sentLines({ segments: lines, target }: Pick<DubSession, 'segments' | 'target'>): DubSegment[] {
  const code = translationTargetCode(target) ?? '';
  if (last.code === code && last.lines === lines) return last.sent;
  // The language decides what stands in `text`, so nothing made for another code can be used
  // again.
  const known = last.code === code ? last : { lines: [], sent: [] };
  const { head, tail } = sameEnds(known.lines, lines);
  const shift = lines.length - known.lines.length;
  const changed = lines.slice(head, lines.length - tail).map((line, index) => {
    const at = head + index;
    // Old A B C D E and new A X Y C Z E give a head and tail of 1 and a shift of 1. C is now at 3,
    // where D was, so it is looked up at 3 - 1 = 2 and its segment is reused.
    const place = known.lines[at] === line ? at : at - shift;
    return known.lines[place] === line ? known.sent[place]! : writeLine(line, code);
  });
  // Counting from the length matters when `tail` is 0: `slice(-0)` would append all the old
  // segments instead of none.
  const sent = [...known.sent.slice(0, head), ...changed, ...known.sent.slice(known.sent.length - tail)];
  last = { code, lines, sent };
  return sent;
}
