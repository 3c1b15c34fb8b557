/*
 * Decides whether a story can be spoken with the voices that exist, and names the line whose voice
 * was deleted. A line's own profile goes before that of its character, and the main voice serves
 * lines that have neither. Both functions get the list of profiles, as an id in the cast may point
 * to a profile that is gone.
 */
import { expect, test } from 'vitest';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { lineWithLostVoice, storyVoicesReady } from '#page/lib/longform/story-voices.ts';

const profiles = [{ id: 'mara' }, { id: 'ines' }];
/**
 * Ghost refers to an id that is not among the profiles, which stands for a deleted voice.
 */
const cast = [
  { id: 'ida', name: 'Ida', profileId: 'ines' },
  { id: 'ghost', name: 'Ghost', profileId: 'deleted' },
];
const line = (text: string, more: Partial<StoryTrack> = {}): StoryTrack => ({
  id: text,
  text,
  character: '',
  profileId: null,
  ...more,
});

// An unknown name within a line falls back to the main voice, not to the character's: Ida has a
// voice, yet her line with [voice:nobody] is not ready without a main one. Names may be keys of
// voiceCast or ids of profiles.
test.for<[string, boolean, StoryTrack[], string | null, Record<string, string>?]>([
  ['chapters alone', false, [line('# One')], 'mara'],
  ['silence alone', false, [line(' '), line('[pause 1s]')], 'mara'],
  ['the main voice', true, [line('# One'), line('Hello')], 'mara'],
  ['no voice at all', false, [line('Hello')], null],
  ['a deleted main voice', false, [line('Hello')], 'deleted'],
  ['a voice of the character', true, [line('Hello', { character: 'ida' })], null],
  ['a deleted voice of a character', false, [line('Hello'), line('Boo', { character: 'ghost' })], 'mara'],
  ['a deleted voice that another one replaces', true, [line('Boo', { character: 'ghost', profileId: 'ines' })], null],
  ['an unknown voice within a line', true, [line('[voice:nobody] Hello')], 'mara'],
  [
    'an unknown voice within a line, without a main one',
    false,
    [line('[voice:nobody] Hello', { character: 'ida' })],
    null,
  ],
  ['a name that the cast knows', true, [line('[voice:Bo] Hello')], null, { Bo: 'mara' }],
  ['back to the voice of the line', true, [line('[voice:mara]A[voice:default] b', { character: 'ida' })], null],
])('%s: ready %s', ([, ready, lines, voice, voiceCast = {}]) => {
  expect(storyVoicesReady({ lines, cast, voice, voiceCast }, profiles)).toBe(ready);
});

test('whose voice was deleted is told, and whether a line alone has it', () => {
  const found = (...lines: StoryTrack[]) => lineWithLostVoice({ lines, cast }, profiles);
  expect(found(line('Hello', { character: 'ida' }))).toBeUndefined();
  // The first line has no voice at all, but that is not a lost one, so the search goes on to
  // Ghost.
  expect(found(line('Hello'), line('Boo', { character: 'ghost' }))).toEqual({ name: 'Ghost', ownVoice: false });
  expect(found(line('Hi', { character: 'ida', profileId: 'gone' }))).toEqual({ name: 'Ida', ownVoice: true });
});
