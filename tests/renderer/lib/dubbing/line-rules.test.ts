/*
 * Exercises the rules by which lines of a dub are merged, split, cast, edited and sent. Most cases
 * build lines with lineOf or spoken, pass them through mergeLines, splitLine or patchLine, and
 * look at words, times and voices of the result. Text is held per language while the parts of a
 * merged line remember who speaks, so a change in one language has to be right in the others too.
 * The tests that call openDub use the page's session instead and read it back through shownLines.
 */
import { isUntranslated } from '#page/lib/dubbing/progress.ts';
import { expect, test } from 'vitest';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { partsOf } from '#page/lib/dubbing/attribution.ts';
import {
  applySpeakerCloneDefaults,
  assignSpeakerProfile,
  castSpeakers,
  nextDubSpeakerId,
} from '#page/lib/dubbing/cast.ts';
import { segmentGenInputs } from '#page/lib/dubbing/generation-inputs.ts';
import { type LinePatch, patchLine, withSource } from '#page/lib/dubbing/line-changes.ts';
import { type DubLine, textIn } from '#page/lib/dubbing/line.ts';
import { sentLines } from '#page/lib/dubbing/sent-lines.ts';
import { setDubTarget } from '#page/lib/dubbing/session-settings.ts';
import { mergeLines, splitLine } from '#page/lib/dubbing/split-merge.ts';
import { dubLine, linesIn, openDub, shownLines, typeLine } from '#tests/support/page/dubbing.ts';

const lineOf = (...line: Parameters<typeof dubLine>): DubLine => linesIn([dubLine(...line)])[0]!;
const spoken = (number: number, text: string, fields: Partial<DubSegment> = {}) =>
  lineOf(`${number}`, text, { speaker_id: `Speaker ${number}`, start: number, end: number + 1, ...fields });
/** Who says which words of a line. */
const casting = (line: DubLine) =>
  partsOf(line, line.source, line.merge_parts).map(({ speaker_id: speaker, textStart, textEnd }) => [
    speaker,
    line.source.slice(textStart, textEnd),
  ]);
/**
 * Folds from the left, so a third line joins a line that already has parts.
 */
const merged = (...lines: DubLine[]) => lines.reduce(mergeLines);

// Carets count characters of the merged text. In 'AAA BBB CCC' the second line starts at 4, so
// caret 5 leaves 'B' on the left and 'BB' on the right. Blanks next to the cut are dropped, while
// one between two speakers of the same half stays, as in 'Yes '. A silent line has no words and
// therefore shows up in neither half.
test.for([
  ['at the joint', [spoken(1, 'Hello'), spoken(2, 'there')], 5, [['Speaker 1', 'Hello']], [['Speaker 2', 'there']]],
  [
    'within the second of three lines',
    [spoken(1, 'AAA'), spoken(2, 'BBB'), spoken(3, 'CCC')],
    5,
    [
      ['Speaker 1', 'AAA'],
      ['Speaker 2', 'B'],
    ],
    [
      ['Speaker 2', 'BB'],
      ['Speaker 3', 'CCC'],
    ],
  ],
  [
    'behind blanks that the lines had at their ends',
    [spoken(1, '  Yes '), spoken(2, 'no  '), spoken(3, 'why')],
    8,
    [
      ['Speaker 1', 'Yes '],
      ['Speaker 2', 'no'],
    ],
    [['Speaker 3', 'why']],
  ],
  ['behind a silent line', [spoken(1, ''), spoken(2, 'One two')], 3, [['Speaker 2', 'One']], [['Speaker 2', 'two']]],
] as [string, DubLine[], number, string[][], string[][]][])(
  'a merged line that is split %s gives everyone their own words',
  ([, lines, caret, left, right]) => {
    const halves = splitLine(merged(...lines), 'es', caret)!;
    expect(halves.map(casting)).toEqual([left, right]);
    // A half takes the speaker of its first part, not the one of the whole line.
    expect(halves.map((half) => half.speaker_id)).toEqual([left[0]![0], right[0]![0]]);
  },
);

test('a half has the voice of its own speaker only, also when they have none', () => {
  const line = merged(spoken(1, 'Hello', { profile_id: 'mara', gain: 2 }), spoken(2, 'there'));
  const [left, right] = splitLine(line, 'es', 5)!;
  // 'Hello there' has 11 characters and lasts from 1 to 3, so a cut at 5 ends the left half at 1 +
  // 2 * 5 / 11, about 1.91.
  expect(left).toMatchObject({ profile_id: 'mara', gain: 2, start: 1, end: 1 + (2 * 5) / 11 });
  // The property has to be absent, or the second speaker would seem to have been given the first
  // one's voice. Parts are needed only while a line has more than one speaker.
  expect(right).not.toHaveProperty('profile_id');
  expect(right).not.toHaveProperty('merge_parts');
});

test('the first length of a line is shared by its halves, and nothing is kept that held for all of its words', () => {
  const plan = { suggested_text: 'Shorter' };
  const resized = lineOf('1', 'abcd efgh', { end: 5, speed: 0.8, original_duration: 4, plan, sync_ratio: 1.2 });
  const [left, right] = splitLine(resized, 'es', 3)!;
  expect(left.original_duration! + right.original_duration!).toBeCloseTo(4);
  // Caret 3 of 9 characters is a third, so the left half gets 4/3 of the original 4 and the right
  // one 8/3.
  expect(left.original_duration).toBeCloseTo(4 / 3);
  // The plan and the sync ratio were found for the whole text and say nothing about a half of it.
  expect(left.words).toEqual({});
  const again = mergeLines(left, { ...right, original_duration: undefined });
  // A line without a first length counts with its present one: the right half now lasts two thirds
  // of 5, which is 10/3.
  expect(again.original_duration).toBeCloseTo(4 / 3 + 10 / 3);
  expect(again.words).toEqual({});
  expect(mergeLines(spoken(1, 'a'), spoken(2, 'b'))).not.toHaveProperty('original_duration');
});

// Both halves need words. Behind caret 7 of 'Hello    ' there are only blanks, so there is no
// second half.
test.for([
  ['one character', 'a', 0],
  ['blanks on one side', 'Hello    ', 7],
] as const)('a line of %s can not be split', ([, text, caret]) => {
  expect(splitLine(lineOf('1', text), 'es', caret)).toBeNull();
});

test('a merged line keeps the languages that both lines have, and is still to be translated into those that one of them lacks', () => {
  // Only the second line lacks French. Its source words fill the gap in the merged text, and an
  // error marks the language as unfinished; without that mark 'Salut there' would pass for a
  // translation.
  const hello = spoken(1, 'Hola', { text_original: 'Hello', translations: { es: 'Hola', fr: 'Salut' } });
  const there = spoken(2, 'allí', {
    text_original: 'there',
    translations: { es: 'allí' },
    translate_errors: { fr: 'no' },
  });
  const line = mergeLines(hello, there);
  expect(line.source).toBe('Hello there');
  expect([line.words['es']!.text, line.words['fr']!.text]).toEqual(['Hola allí', 'Salut there']);
  expect(['es', 'fr'].map((code) => isUntranslated(line, code))).toEqual([false, true]);
  // A third line without any translation makes Spanish incomplete as well, though it was complete
  // before.
  const more = mergeLines(line, spoken(3, 'x'));
  expect(Object.entries(more.words).map(([code, { text, error }]) => [code, text, Boolean(error)])).toEqual([
    ['es', 'Hola allí x', true],
    ['fr', 'Salut there x', true],
  ]);
  // A silent line adds nothing, hence the trim, and a skipped one adds its source words as they
  // are.
  for (const complete of [spoken(3, ''), spoken(3, 'Psst', { skipped_langs: ['es', 'fr'] })])
    expect(['es', 'fr'].map((code) => textIn(mergeLines(hello, complete), code))).toEqual([
      `Hola ${complete.source}`.trim(),
      `Salut ${complete.source}`.trim(),
    ]);
});

test('no language is cut before its full stop', () => {
  const line = spoken(1, 'Buenos días', {
    text_original: 'Good morning.',
    translations: { es: 'Buenos días', fr: 'Bonjour.' },
  });
  // The caret belongs to the Spanish text; the other languages are cut at a matching place between
  // words. 'Bonjour.' is a single word, so it goes to the first half whole and the second half is
  // left with empty French text, not with a lone full stop.
  const halves = splitLine(line, 'es', 7)!;
  expect(halves.map(({ source, words }) => [source, words['fr']!.text])).toEqual([
    ['Good', 'Bonjour.'],
    ['morning.', ''],
  ]);
});

test('a merged line lasts from the first beginning to the last end', () => {
  // The lines are given out of order on purpose: the start comes from the second and the end from
  // the first.
  const line = mergeLines(lineOf('1', 'a', { start: 3, end: 5 }), lineOf('2', 'b', { start: 1, end: 2 }));
  expect(line).toMatchObject({ start: 1, end: 5 });
});

test('the cast knows the speakers within merged lines, also after their words were edited', () => {
  const both = merged(spoken(1, 'Hello'), spoken(2, 'there'));
  const edited = withSource(both, 'Hi');
  // After the edit no words are left for Speaker 2, who still has a part in the line and so
  // remains in the cast below.
  expect(casting(edited)).toEqual([['Speaker 1', 'Hi']]);
  expect(castSpeakers([edited, spoken(3, 'x')])).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 3']);
  // The next number follows the highest one in use: with speakers 1, 2 and 4 it is 5, although
  // there are only three. A name without a number takes a place too, so 'Mara' alone leads to
  // Speaker 2.
  expect(nextDubSpeakerId([edited, spoken(4, 'x')])).toBe('Speaker 5');
  expect(nextDubSpeakerId([lineOf('1', 'x', { speaker_id: 'Mara' })])).toBe('Speaker 2');

  const [recast] = assignSpeakerProfile([both], 'Speaker 2', 'new');
  // The voice of the line itself is that of its first speaker, so a choice for Speaker 2 may only
  // reach the second part.
  expect(recast).not.toHaveProperty('profile_id');
  expect(recast!.merge_parts!.map((part) => part.profile_id)).toEqual([undefined, 'new']);
});

test('the voices made from the source go to lines without one', () => {
  const lines = [spoken(1, 'a'), spoken(1, 'b', { profile_id: 'mara' }), lineOf('3', 'c')];
  const cast = applySpeakerCloneDefaults(lines, { 'Speaker 1': { seconds: 4 } });
  expect(cast.map((line) => line.profile_id)).toEqual(['auto:speaker_1', 'mara', undefined]);
  // Without clips the very same array comes back, so nothing looks changed to code that compares
  // by identity.
  expect(applySpeakerCloneDefaults(lines, [])).toBe(lines);
});

test('a line stands for its cue where it says the very words, until somebody has written them', () => {
  const cue = { srt_source: { id: 'c1', text: 'Hello' }, cue_source_id: 'c1' };
  openDub([dubLine('1', 'Hello', { ...cue, translations: { fr: 'Salut' } })]);
  const tied = () => shownLines()[0]!.cue_source_id;
  expect(tied()).toBe('c1');
  setDubTarget('French');
  // The French text 'Salut' differs from the cue's 'Hello', so the line can't stand for the cue
  // while French is shown.
  expect(tied()).toBeUndefined();
  // As after the next start.
  openDub(shownLines(), { target: 'French' });
  setDubTarget('Spanish');
  // The tie has to survive being sent and read again while it didn't show, or it would be lost by
  // a restart in the other language.
  expect(tied()).toBe('c1');
  typeLine('1', 'Hi');
  typeLine('1', 'Hello');
  // The text equals the cue again, but it has been typed by hand, and that ends the tie for good.
  expect(tied()).toBeUndefined();
});

// A known preset turns into instructions ahead of the line's own and leaves no profile id; an
// unknown one is dropped. A speed of 0 and the gain aren't among the inputs.
test.for([
  [{ profile_id: 'preset:excited_child', instruct: ' whisper ' }, { instruct: 'child, high pitch, whisper' }],
  [{ profile_id: 'preset:unknown', instruct: 'whisper' }, { instruct: 'whisper' }],
  [
    { profile_id: 'mara', speed: 0, gain: 2, direction: 'sad' },
    { profile_id: 'mara', direction: 'sad' },
  ],
] as const)('a line with %o is spoken from %o', ([fields, inputs]) => {
  expect(segmentGenInputs(lineOf('1', 'Hi', fields), 'es')).toEqual({
    text: 'Hi',
    instruct: '',
    profile_id: '',
    ...inputs,
  });
});

const plan = { status: 'tight', suggested_text: 'Hola' };
const known = { plan, sync_ratio: 1.3, translate_degraded: 'offline' };

// Each patch clears only what it makes untrue: speed drops the plan, the sync ratio and the
// agent's marks, gain just the sync ratio, and an effect nothing.
test.for<[LinePatch, Partial<DubSegment>]>([
  [{ speed: 2 }, { translate_degraded: 'offline' }],
  [{ gain: 2 }, { plan, translate_degraded: 'offline', agent_generated_lang: 'es', agent_generated_langs: ['es'] }],
  [{ effect_preset: 'hall' }, { ...known, agent_generated_lang: 'es', agent_generated_langs: ['es'] }],
])('an edit of %o leaves %o, in every language', ([patch, left]) => {
  const line = dubLine('1', 'Hola', { text_original: 'Hi', translations: { es: 'Hola', fr: 'Salut' } });
  const [before] = linesIn([{ ...line, ...known, agent_generated_langs: ['es'], findings_by_lang: { fr: known } }]);
  // One patched line is sent for both targets, which shows whether the edit reached the findings
  // of the language that isn't on show.
  const [after, inFrench] = ['Spanish', 'French'].map(
    (target) => sentLines({ segments: [patchLine(before!, patch)], target })[0]!,
  );
  // The agent's marks name Spanish only, so they are taken out of what French is expected to have.
  const { agent_generated_lang: _agent, agent_generated_langs: _agents, ...findings } = left;
  const { findings_by_lang: _others, ...shown } = after!;
  expect(shown).toEqual({ ...line, ...patch, ...left });
  expect(inFrench).toMatchObject({ text: 'Salut', ...findings });
  // toMatchObject lets extra fields pass, so counting the keys catches a finding that should have
  // been cleared. The one key added for agents covers the mark that may remain in the French
  // output.
  expect(Object.keys(inFrench!)).toHaveLength(
    Object.keys({ ...line, ...patch, ...findings, findings_by_lang: 1, ...(_agents && { agents: 1 }) }).length,
  );
});

test('new words in one language leave those of others with what is known of them', () => {
  const translations = { es: 'Buenos días', fr: 'Bonjour' };
  openDub([dubLine('1', 'Buenos días', { text_original: 'Hi', translations, ...known })]);
  setDubTarget('French');
  // The plan was made for the Spanish words and mustn't be shown beside the French ones.
  expect(shownLines()[0]).not.toHaveProperty('plan');
  typeLine('1', 'Salut');
  setDubTarget('Spanish');
  expect(shownLines()[0]).toMatchObject({ text: 'Buenos días', ...known });
});

test('who speaks which words is known in each language, also after the next start', () => {
  const [one, other] = linesIn([
    dubLine('1', 'Hola', { speaker_id: 'Ann', text_original: 'Hello', translations: { es: 'Hola', fr: 'Salut' } }),
    dubLine('2', 'a ti', { speaker_id: 'Ben', text_original: 'you', translations: { es: 'a ti', fr: 'à toi aussi' } }),
  ]);
  // Sending and reading the merged line again proves that the borders between speakers are kept
  // for each language and not just in memory.
  const restarted = linesIn(sentLines({ segments: [mergeLines(one!, other!)], target: 'Spanish' }))[0]!;
  // Caret 4 is the joint in 'Hola a ti'. A cut by proportion would miss it in French: 4 of 9
  // characters match about 7.6 of 17, while 'Salut' ends at 5.
  const halves = splitLine(restarted, 'es', 4)!;
  expect(halves.map(({ speaker_id: speaker }) => speaker)).toEqual(['Ann', 'Ben']);
  const says = (line: DubLine) => ['en', 'es', 'fr'].map((code) => textIn(line, code));
  expect(halves.map(says)).toEqual([one!, other!].map(says));
});

test('a line that is cut within somebody’s words is cut in all languages, between two words', () => {
  const translations = { es: 'Uno dos. Tres', fr: 'Un deux. Trois', ja: 'いち', de: '' };
  const [line] = linesIn([dubLine('1', 'Uno dos. Tres', { text_original: 'One two. Three', translations })]);
  const halves = splitLine(line!, 'es', 8)!;
  expect(halves.map(({ source, words }) => [source, words['es']?.text, words['fr']?.text])).toEqual([
    ['One two.', 'Uno dos.', 'Un deux.'],
    ['Three', 'Tres', 'Trois'],
  ]);
  // Without blanks there is no word border to check, so it is only required that no character gets
  // lost or doubled.
  expect(halves.map(({ words }) => words['ja']?.text).join('')).toBe('いち');
});
