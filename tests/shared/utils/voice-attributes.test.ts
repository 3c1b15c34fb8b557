/*
 * Covers the way between a voice description in words and picks by category. A description is read
 * into states, single picks change those states, and states plus typed words become a description
 * again. "Auto" stands for no pick throughout, and an English accent and a Chinese dialect exclude
 * each other at each step. The last test is about the seed that goes with a design.
 */
import { expect, test } from 'vitest';
import {
  applyVdState,
  buildDesignInstruct,
  instructToVdStates,
  MAX_SEED,
  mergeDescribedAttrs,
  pickDesignSeed,
  PRESETS,
  type VdStates,
} from '#shared/utils/voice-attributes.ts';

/**
 * Leaves out what is at "Auto", so that the expectations name just the real picks.
 */
const picked = (states: VdStates) => Object.fromEntries(Object.entries(states).filter(([, value]) => value !== 'Auto'));
const auto = instructToVdStates();

test('a description becomes picks; the first of each kind, and of accent and dialect, wins', () => {
  expect(Object.keys(auto)).toEqual(['Gender', 'Age', 'Pitch', 'Style', 'EnglishAccent', 'ChineseDialect']);
  // "low pitch" comes before "high pitch" and wins, and the British accent shuts out the dialect
  // behind it. The full-width comma separates too, and "low" alone matches nothing.
  const cases: [string, object][] = [
    [
      'Female, low pitch, high pitch,british accent,四川话, auto, calm',
      { Gender: 'female', Pitch: 'low pitch', EnglishAccent: 'british accent' },
    ],
    ['四川话\uff0cbritish accent', { ChineseDialect: '四川话' }],
    ['calm, low', {}],
  ];
  for (const [instruct, picks] of cases) expect(picked(instructToVdStates(instruct)), instruct).toEqual(picks);
});

test('a described voice keeps only exact values, and no dialect beside an accent', () => {
  // Unlike typed words, these values must match to the letter: "Male" is dropped here, while
  // "Female" is understood in a description.
  expect(
    picked(
      mergeDescribedAttrs({ Gender: 'Male', Age: 'child', EnglishAccent: 'indian accent', ChineseDialect: '东北话' }),
    ),
  ).toEqual({ Age: 'child', EnglishAccent: 'indian accent' });
  // Anything that isn't a plain record gives all "Auto" instead of throwing. As map also passes
  // the index, a second parameter must not change the result.
  expect([undefined, null, ['male'], 'male'].map(mergeDescribedAttrs)).toEqual([auto, auto, auto, auto]);
});

test('an accent and a dialect give way to each other', () => {
  const british = { ...auto, Gender: 'male', EnglishAccent: 'british accent' };
  const dialect = applyVdState(british, 'ChineseDialect', '东北话');
  // The cleared category is reported by name, and is null when there was nothing to clear.
  expect(dialect.clearedCategory).toBe('EnglishAccent');
  expect(picked(dialect.vdStates)).toEqual({ Gender: 'male', ChineseDialect: '东北话' });
  expect(applyVdState(auto, 'ChineseDialect', '东北话').clearedCategory).toBeNull();
  // Going back to "Auto" is no pick, so the dialect stays.
  expect(applyVdState(dialect.vdStates, 'EnglishAccent', 'Auto')).toEqual({ ...dialect, clearedCategory: null });
});

test('picks come before typed words', () => {
  const nothing = { unsupported: [], duplicates: [], conflicts: [] };
  // Accent and dialect are both set, which applyVdState would not leave so; the builder has to
  // settle it by itself.
  const both = {
    ...auto,
    Gender: 'male',
    Pitch: 'low pitch',
    EnglishAccent: 'british accent',
    ChineseDialect: '四川话',
  };
  // The picked pitch makes the typed "High Pitch" a duplicate, "calm" belongs to no category, and
  // "whisper" fills the style that was still free. The dialect loses to the accent and is told as
  // a conflict.
  expect(buildDesignInstruct(both, 'High Pitch, calm, whisper')).toEqual({
    instruct: 'male, low pitch, british accent, whisper',
    unsupported: ['calm'],
    duplicates: ['High Pitch'],
    conflicts: ['四川话'],
  });
  expect(buildDesignInstruct({}, ' ,\uff0c ')).toEqual({ instruct: '', ...nothing });
  expect(PRESETS.map(({ attrs }) => buildDesignInstruct(attrs))).toContainEqual({
    instruct: 'female, young adult, moderate pitch, 四川话',
    ...nothing,
  });
});

test('seeds are drawn anew unless one is kept', () => {
  expect(pickDesignSeed(true, 7)).toBe(7);
  // Keeping a seed when there is none yet still draws one.
  expect(pickDesignSeed(true, null, () => 0)).toBe(0);
  // The largest number below 1 that a double can hold: even then the seed stays below MAX_SEED.
  expect(pickDesignSeed(false, 7, () => 1 - 2 ** -53)).toBe(MAX_SEED - 1);
});
