import { expect, test } from 'vitest';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { partsFor } from '#page/lib/dubbing/attribution.ts';
import {
  applySpeakerCloneDefaults,
  assignSpeakerProfile,
  castSpeakers,
  nextDubSpeakerId,
} from '#page/lib/dubbing/cast.ts';
import { cueSourceId, settleCueSources, withOriginalCueSource } from '#page/lib/dubbing/cue-sources.ts';
import { segmentGenInputs } from '#page/lib/dubbing/generation-inputs.ts';
import { lineIn } from '#page/lib/dubbing/line-language.ts';
import { patchSegment } from '#page/lib/dubbing/patch-segment.ts';
import { mergeLines, splitLine } from '#page/lib/dubbing/split-merge.ts';
import { dubLine } from '#tests/support/page/dubbing.ts';

const spoken = (number: number, text: string, fields: Partial<DubSegment> = {}) =>
  dubLine(`${number}`, text, { speaker_id: `Speaker ${number}`, start: number, end: number + 1, ...fields });
/** Who says which words of a line. */
const casting = (line: DubSegment) =>
  partsFor(line).map(({ speaker_id: speaker, textStart, textEnd }) => [speaker, line.text.slice(textStart, textEnd)]);
const merged = (...lines: DubSegment[]) => lines.reduce(mergeLines);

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
] as [string, DubSegment[], number, string[][], string[][]][])(
  'a merged line that is split %s gives everyone their own words',
  ([, lines, caret, left, right]) => {
    const halves = splitLine(merged(...lines), caret)!;
    expect(halves.map(casting)).toEqual([left, right]);
    expect(halves.map((half) => half.speaker_id)).toEqual([left[0]![0], right[0]![0]]);
  },
);

test('a half has the voice of its own speaker only, also when they have none', () => {
  const line = merged(spoken(1, 'Hello', { profile_id: 'mara', gain: 2 }), spoken(2, 'there'));
  const [left, right] = splitLine(line, 5)!;
  expect(left).toMatchObject({ profile_id: 'mara', gain: 2, start: 1, end: 1 + (2 * 5) / 11 });
  expect(right).not.toHaveProperty('profile_id');
  expect(right).not.toHaveProperty('merge_parts');
});

test('the first length of a line is shared by its halves, and nothing is kept that held for all of its words', () => {
  const plan = { suggested_text: 'Shorter' };
  const resized = dubLine('1', 'abcd efgh', { end: 5, speed: 0.8, original_duration: 4, plan, sync_ratio: 1.2 });
  const [left, right] = splitLine(resized, 3)!;
  expect(left.original_duration! + right.original_duration!).toBeCloseTo(4);
  expect(left.original_duration).toBeCloseTo(4 / 3);
  expect(left).not.toHaveProperty('plan');
  const again = mergeLines(left, { ...right, original_duration: undefined });
  expect(again.original_duration).toBeCloseTo(4 / 3 + 10 / 3);
  expect(again).not.toHaveProperty('sync_ratio');
  expect(mergeLines(spoken(1, 'a'), spoken(2, 'b'))).not.toHaveProperty('original_duration');
});

test.for([
  ['one character', 'a', 0],
  ['blanks on one side', 'Hello    ', 7],
] as const)('a line of %s can not be split', ([, text, caret]) => {
  expect(splitLine(dubLine('1', text), caret)).toBeNull();
});

test('a merged line keeps the languages that both lines have, and has failed in those that one of them lacks', () => {
  const hello = spoken(1, 'Hola', { text_original: 'Hello', translations: { es: 'Hola', fr: 'Salut' } });
  const there = spoken(2, 'allí', {
    text_original: 'there',
    translations: { es: 'allí' },
    translate_errors: { fr: 'no' },
  });
  const line = mergeLines(hello, there);
  expect(line).toMatchObject({ text: 'Hola allí', text_original: 'Hello there', translations: { es: 'Hola allí' } });
  expect(line.translate_errors).toEqual({ fr: 'no' });
  const more = mergeLines(line, spoken(3, 'x'));
  expect([more.translations, Object.keys(more.translate_errors!)]).toEqual([undefined, ['es', 'fr']]);
  for (const complete of [spoken(3, ''), spoken(3, 'Psst', { skipped_langs: ['es', 'fr'] })])
    expect(mergeLines(hello, complete)).toEqual(
      expect.objectContaining({
        translations: { es: `Hola ${complete.text}`.trim(), fr: `Salut ${complete.text}`.trim() },
      }),
    );
});

test('a merged line lasts from the first beginning to the last end', () => {
  const line = mergeLines(dubLine('1', 'a', { start: 3, end: 5 }), dubLine('2', 'b', { start: 1, end: 2 }));
  expect(line).toMatchObject({ start: 1, end: 5 });
});

test('the cast knows the speakers within merged lines, also after their words were edited', () => {
  const both = merged(spoken(1, 'Hello'), spoken(2, 'there'));
  const edited = patchSegment(both, { text: 'Hi' });
  expect(edited).not.toHaveProperty('merge_parts');
  expect(castSpeakers([edited, spoken(3, 'x')])).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 3']);
  expect(nextDubSpeakerId([edited, spoken(4, 'x')])).toBe('Speaker 5');
  expect(nextDubSpeakerId([dubLine('1', 'x', { speaker_id: 'Mara' })])).toBe('Speaker 2');

  const [recast] = assignSpeakerProfile([both], 'Speaker 2', 'new');
  expect(recast).not.toHaveProperty('profile_id');
  expect(recast!.merge_parts!.map((part) => part.profile_id)).toEqual([undefined, 'new']);
});

test('the voices made from the source go to lines without one', () => {
  const lines = [spoken(1, 'a'), spoken(1, 'b', { profile_id: 'mara' }), dubLine('3', 'c')];
  const cast = applySpeakerCloneDefaults(lines, { 'Speaker 1': { seconds: 4 } });
  expect(cast.map((line) => line.profile_id)).toEqual(['auto:speaker_1', 'mara', undefined]);
  expect(applySpeakerCloneDefaults(lines, [])).toBe(lines);
});

test('a line is tied to its cue only while it has the very words, and once untied only by going back to its source', () => {
  const cue = dubLine('1', 'Hello', { srt_source: { id: 'c1', text: 'Hello' }, cue_source_id: 'c1' });
  const lines = [cue, dubLine('2', 'x')];
  expect(settleCueSources(lines)).toBe(lines);
  const [edited] = settleCueSources([{ ...cue, text: 'Hi' }]);
  const typedBack = { ...edited!, text: 'Hello' };
  expect([cueSourceId(cue), cueSourceId(typedBack)]).toEqual(['c1', undefined]);
  expect(withOriginalCueSource(typedBack)).toEqual(cue);
});

test.for([
  [{ profile_id: 'preset:excited_child', instruct: ' whisper ' }, { instruct: 'child, high pitch, whisper' }],
  [{ profile_id: 'preset:unknown', instruct: 'whisper' }, { instruct: 'whisper' }],
  [
    { profile_id: 'mara', speed: 0, gain: 2, direction: 'sad' },
    { profile_id: 'mara', direction: 'sad' },
  ],
] as const)('a line with %o is spoken from %o', ([fields, inputs]) => {
  expect(segmentGenInputs(dubLine('1', 'Hi', fields))).toEqual({ text: 'Hi', instruct: '', profile_id: '', ...inputs });
});

const worked = {
  plan: {},
  translate_error: 'no',
  sync_ratio: 1,
  qc_drift: 2,
  merge_parts: [],
  merge_parts_original: [],
  agent_generated_lang: 'es',
  agent_generated_langs: ['fr', 'es'],
};
test.for([
  [
    { speed: 2 },
    {
      agent_generated_langs: ['fr'],
      merge_parts: [],
      merge_parts_original: [],
    },
  ],
  [{ text: 'new' }, { agent_generated_langs: ['fr'], merge_parts_original: [] }],
  [
    { direction: 'sad' },
    { plan: {}, translate_error: 'no', agent_generated_lang: 'es', agent_generated_langs: ['fr', 'es'] },
  ],
  [{ speaker_id: 'Mara' }, { ...worked, merge_parts: undefined, merge_parts_original: undefined }],
] as [Partial<DubSegment>, Partial<DubSegment>][])('an edit of %o leaves %o', ([patch, left]) => {
  const line = dubLine('1', 'old');
  expect(patchSegment({ ...line, ...worked }, { ...patch, id: 'other' })).toEqual({ ...line, ...patch, ...left });
});

test('a new translation ends the error of its language', () => {
  const line = dubLine('1', 'a', { translate_errors: { es: 'no', fr: 'no' }, translations: { fr: 'b' } });
  const once = patchSegment(line, { translations: { fr: 'b', es: 'c' } });
  expect(once.translate_errors).toEqual({ fr: 'no' });
  expect(patchSegment(once, { translations: {} })).not.toHaveProperty('translate_errors');
});

test('a line shows in a language by its translation or in the words of its source, with who speaks them', () => {
  const both = merged(
    spoken(1, 'Hello', { srt_source: { id: 'c1', text: 'Hello there' }, translations: { es: 'Hola' } }),
    spoken(2, 'there', { translations: { es: 'allí' } }),
  );
  const spanish = lineIn({ ...both, agent_generated_langs: ['es'] }, 'es', 'en');
  expect(spanish).toMatchObject({ text: 'Hola allí', agent_generated_lang: 'es' });
  expect(spanish).not.toHaveProperty('merge_parts');
  const source = lineIn(spanish, 'fr', 'es');
  expect(source).toMatchObject({ text: 'Hello there', cue_source_id: 'c1' });
  expect(source).not.toHaveProperty('agent_generated_lang');
  expect(casting(source)).toEqual(casting(both));
});

test('what is known of a line’s words goes and comes with their language, until the line itself changes', () => {
  const plan = { status: 'tight', suggested_text: 'Hola' };
  const translations = { es: 'Buenos días', fr: 'Bonjour' };
  const spanish = dubLine('1', 'Buenos días', { translations, plan, sync_ratio: 1.3 });
  const french = lineIn(spanish, 'fr', 'es');
  expect(french).not.toHaveProperty('plan');
  expect(french).not.toHaveProperty('sync_ratio');
  const back = (patch: Partial<DubSegment>) => lineIn(patchSegment(french, patch), 'es', 'fr');
  expect(back({ text: 'Salut', translations: { ...translations, fr: 'Salut' } })).toMatchObject({
    plan,
    sync_ratio: 1.3,
  });
  expect([back({ gain: 2 }).plan, back({ gain: 2 }).sync_ratio]).toEqual([plan, undefined]);
  expect(back({ speed: 2 }).plan).toBeUndefined();
});
