/*
 * Edits the lines of an open dub and checks the words, times, voices and undo steps that result.
 * Opening a dub fills the shared session and leaves an empty history, so each test begins that
 * way. The edit functions write to the session, and an edit that changes something becomes a step
 * that undo and redo walk through. A line has words for each language, and the session's target
 * decides which are shown and which typing changes. The last test runs random edits over all of
 * this.
 */
import { expect, test, vi } from 'vitest';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { dubCancelling, dubSession, patch } from '#page/lib/dubbing/dub-session.ts';
import {
  clearDubEditHistory,
  deleteDubSegments,
  editHistory,
  MAX_EDIT_HISTORY,
  redoDubEdit,
  undoDubEdit,
} from '#page/lib/dubbing/edit-history.ts';
import {
  applyDubQc,
  applyDubTranslationRows,
  assignDubSpeakerProfile,
  editDubSegments,
  insertDubSegment,
  keepDubSourceText,
  mergeDubSegment,
  moveResizeDubSegment,
  replaceDubSegmentTexts,
  restoreDubSegments,
  setDubSegmentsSpeaker,
  skipFailedDubTranslations,
  speakInOwnVoice,
  splitDubSegment,
} from '#page/lib/dubbing/line-edits.ts';
import {
  setDubFitOptions,
  setDubMultiTargets,
  setDubProduction,
  setDubQuality,
  setDubTarget,
  switchEditingLanguage,
} from '#page/lib/dubbing/session-settings.ts';
import { setStepController } from '#page/lib/dubbing/step-state.ts';
import { dubLine, openDub, shownLines, typeLine } from '#tests/support/page/dubbing.ts';

const lines = shownLines;
const texts = () => lines().map(({ text }) => text);

test('what is typed into a line in one go is one step; a pause, another line or an undo begins a new one', () => {
  // Steps are told apart by time, so the clock is set by hand. From 0 to 800 is still one go; from
  // 800 to 1601 is 801 milliseconds and begins a new step.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(0);
  openDub([dubLine('1', 'a'), dubLine('2', 'b')]);
  const steps: [string, string, number][] = [
    ['1', 'ab', 0],
    ['1', 'abc', 800],
    ['1', 'abcd', 1601],
    ['2', 'bc', 1602],
  ];
  for (const [id, text, now] of steps) {
    clock.mockReturnValue(now);
    typeLine(id, text);
  }
  // Undo depth first, then redo depth.
  const depth = () => Object.values(editHistory.getState());
  expect(depth()).toEqual([3, 0]);
  undoDubEdit();
  // The clock stands at 1602, one millisecond after 'abcd' was typed, so this would join that step
  // if the undo hadn't closed it. It also discards what could be redone.
  typeLine('1', 'abcde');
  expect(depth()).toEqual([3, 0]);
  undoDubEdit();
  undoDubEdit();
  expect([texts(), depth()]).toEqual([
    ['abc', 'b'],
    [1, 2],
  ]);
  redoDubEdit();
  expect(texts()).toEqual(['abcd', 'b']);
  clearDubEditHistory();
  typeLine('1', 'x');
  expect(depth()).toEqual([1, 0]);
  clock.mockRestore();
});

// Only the idle case names a speed, as that is the one where the setting is taken; in the others
// it is expected to stay undefined.
test.for<[string, () => void, speed?: number]>([
  ['a step runs', () => setStepController(new AbortController())],
  ['a cancel waits for its answer', () => dubCancelling.setState(true, true)],
  ['a step was cut off', () => patch({ recovery: 'generating' })],
  ['there is nothing to edit', () => patch({ phase: 'idle' }), 2],
])('nothing is edited or undone while %s, and only a dub without lines is set up', ([, begin, speed]) => {
  openDub([dubLine('1', 'a')]);
  typeLine('1', 'b');
  begin();
  undoDubEdit();
  typeLine('1', 'c');
  expect([texts(), editHistory.getState()]).toEqual([['b'], { undoDepth: 1, redoDepth: 0 }]);
  setDubProduction({ speed: 2 });
  expect(dubSession.getState().speed).toBe(speed);
});

test('an edit that changes nothing is no step', () => {
  openDub([dubLine('1', 'ab')]);
  typeLine('1', 'ab');
  typeLine('9', 'x');
  editDubSegments(new Set(['1']), { speed: undefined });
  deleteDubSegments(new Set(['9']));
  moveResizeDubSegment('1', { start: 0, end: 2 });
  // A start below zero leaves the line as it was; the two merges below find no neighbour on either
  // side.
  moveResizeDubSegment('1', { start: -1, end: 2 });
  mergeDubSegment('1');
  mergeDubSegment('1', 'prev');
  replaceDubSegmentTexts([{ id: '1', text: 'ab' }], 'es');
  restoreDubSegments('es');
  skipFailedDubTranslations('es');
  assignDubSpeakerProfile('Nobody', 'mara');
  expect(editHistory.getState().undoDepth).toBe(0);
});

test('lines keep their place and get ids of their own when they are split, merged, added and deleted', () => {
  openDub([dubLine('7', 'Hello there', { end: 2.2 }), dubLine('8', 'you', { start: 3, end: 4 })]);
  // The time is shared out by letters: 5 of 11 characters of 2.2 seconds is 1 second for 'Hello'.
  // The blank at the cut goes.
  splitDubSegment('7', 'es', 5);
  insertDubSegment('7_b');
  insertDubSegment('7_b');
  const shown = () => lines().map(({ id, text, start, end }) => [id, text, start, end]);
  expect(shown()).toEqual([
    ['7_a', 'Hello', 0, 1],
    ['7_b', 'there', 1, 2.2],
    ['7_b_new2', '', 2.2, 4.2],
    ['7_b_new', '', 2.2, 3],
    ['8', 'you', 3, 4],
  ]);
  deleteDubSegments(new Set(['7_b_new', '7_b_new2']));
  mergeDubSegment('8', 'prev');
  moveResizeDubSegment('7_a', { start: 0, end: 0.5 });
  expect(shown()).toEqual([
    ['7_a', 'Hello', 0, 0.5],
    ['7_b', 'there you', 1, 4],
  ]);
});

test('lines that go to another speaker take that voice, except where one was picked for the line', () => {
  openDub([
    dubLine('1', 'a', { profile_id: 'auto:speaker_1' }),
    dubLine('2', 'b', { speaker_id: 'Ann', profile_id: 'ann' }),
    dubLine('3', 'c', { speaker_id: 'Ann', profile_id: 'picked' }),
  ]);
  const cast = () => lines().map(({ speaker_id: speaker, profile_id: voice }) => [speaker, voice]);
  setDubSegmentsSpeaker(new Set(['1', '2', '3']), ' Speaker 4 ');
  expect(cast()).toEqual([
    ['Speaker 4', 'auto:speaker_4'],
    ['Speaker 4', 'auto:speaker_4'],
    ['Speaker 4', 'picked'],
  ]);
  undoDubEdit();
  setDubSegmentsSpeaker(new Set(['1']), 'Ann');
  expect(cast()[0]).toEqual(['Ann', 'ann']);
  speakInOwnVoice(new Set(['1', '3']));
  expect(cast().map(([, voice]) => voice)).toEqual(['auto:ann', 'ann', 'auto:ann']);
  // Whom somebody has cast with the default voice keeps it, and so do lines that join them.
  assignDubSpeakerProfile('Ann', '');
  setDubSegmentsSpeaker(new Set(['2']), 'Bo');
  setDubSegmentsSpeaker(new Set(['2']), 'Ann');
  expect(cast()[1]).toEqual(['Ann', undefined]);
});

test('translations can be replaced, pasted, skipped or given up for the words of the source', () => {
  const translated = { text_original: 'Hi', translations: { es: 'Hola', fr: 'Salut' } };
  openDub(
    [dubLine('1', 'Hola', translated), dubLine('2', 'Bye', { translate_errors: { es: 'no' }, translate_error: 'no' })],
    { sourceLang: 'EN' },
  );
  expect(replaceDubSegmentTexts([{ id: '1', text: 'Buenas' }], 'es')).toBe(1);
  expect(lines()[0]).toMatchObject({ text_original: 'Hi', translations: { es: 'Buenas', fr: 'Salut' } });
  dubSession.setState({ error: 'Nothing translates into Spanish' });
  // Unmatched rows are passed over and blanks around the text are cut. The result tells whether
  // anything changed, so pasting the same word again gives false.
  const pasted = applyDubTranslationRows('es', [
    { id: '1', matched: false, after: 'x' },
    { id: '2', matched: true, after: ' Adiós ' },
  ]);
  expect([pasted, texts()]).toEqual([true, ['Buenas', 'Adiós']]);
  expect(dubSession.getState().error).toBeNull();
  expect(lines()[1]).not.toHaveProperty('translate_errors');
  expect(applyDubTranslationRows('es', [{ id: '2', matched: true, after: 'Adiós' }])).toBe(false);

  undoDubEdit();
  skipFailedDubTranslations('es');
  expect(lines()[1]).toEqual(dubLine('2', 'Bye', { translation_skipped: true, skipped_langs: ['es'] }));
  restoreDubSegments('es');
  expect(lines()).toMatchObject([{ text: 'Hi', translations: { fr: 'Salut' } }, { text: 'Bye' }]);
  const multiTargets = [{ lang: 'French', code: 'fr' }];
  dubSession.setState({ multiTargets });
  // The target becomes the source language, and that is part of the same step: undo has to bring
  // Spanish back with the words. The other targets stay throughout.
  keepDubSourceText();
  expect(dubSession.getState().target).toBe('English');
  expect(lines()[0]).toEqual(dubLine('1', 'Hi', { translation_skipped: true, skipped_langs: ['en'] }));
  undoDubEdit();
  expect(dubSession.getState()).toMatchObject({ target: 'Spanish', multiTargets });
  redoDubEdit();
  expect(dubSession.getState()).toMatchObject({ target: 'English', multiTargets });
});

test('typing into a line writes the words that it shows: a translation, one that has failed, or the source', () => {
  openDub([
    dubLine('1', 'Hola', { text_original: 'Hi', translations: { es: 'Hola' } }),
    dubLine('2', 'Boat', { translations: { fr: 'Bateau' }, translate_errors: { es: 'no' }, translate_error: 'no' }),
  ]);
  const write = (text: string) => lines().forEach(({ id }) => typeLine(id, text));
  write('Barco');
  const written = { text: 'Barco', text_edited: true, translations: { es: 'Barco' } };
  expect(lines()).toEqual([
    dubLine('1', 'Barco', { ...written, text_original: 'Hi' }),
    dubLine('2', 'Barco', { ...written, text_original: 'Boat', translations: { fr: 'Bateau', es: 'Barco' } }),
  ]);

  setDubTarget('German');
  typeLine('1', 'Schiff');
  setDubTarget('Spanish');
  const both = { ...written, text_original: 'Hi', translations: { es: 'Barco', de: 'Schiff' } };
  // Leaving German stores its edited mark under findings_by_lang, so the mark on the line itself
  // speaks only of Spanish.
  expect(lines()[0]).toEqual(dubLine('1', 'Barco', { ...both, findings_by_lang: { de: { text_edited: true } } }));

  // Where the film's own language shows, and before anything is translated, it is the film's words that are corrected.
  openDub([dubLine('1', 'Hi', { translations: { de: 'Schiff' } })], { sourceLang: 'es' });
  write('Ship');
  // Correcting the source drops the German translation, which belonged to the old words.
  expect(lines()).toEqual([dubLine('1', 'Ship')]);
  openDub([dubLine('1', 'Hi'), dubLine('2', 'Boat')], { sourceLang: 'en' });
  write('Ship');
  expect(lines()).toEqual([dubLine('1', 'Ship'), dubLine('2', 'Ship')]);
});

test('why nothing was translated is no longer told once somebody types the translation', () => {
  const error = 'Nothing translates into Spanish';
  openDub([dubLine('1', 'Hi')], { sourceLang: 'en', target: 'English', error });
  // With English as both source and target this is a correction, not a translation, and the error
  // stays.
  typeLine('1', 'Hello');
  expect(dubSession.getState().error).toBe(error);
  setDubTarget('Spanish');
  typeLine('1', 'Hola');
  expect(dubSession.getState().error).toBeNull();
});

test('undo and redo show the language whose words they change, and no other where the change is seen anyway', () => {
  const translations = { es: 'Hola', de: 'Hallo' };
  openDub([dubLine('1', 'Hola', { text_original: 'Hi', translations })], {
    target: 'Spanish',
    multiTargets: [{ lang: 'German', code: 'de' }],
  });
  const shown = () => [dubSession.getState().target, ...texts()];
  const spanish = { lang: 'Spanish', code: 'es' };
  const german = { lang: 'German', code: 'de' };
  typeLine('1', 'Buenas');
  for (const [step, text] of [
    [undoDubEdit, 'Hola'],
    [redoDubEdit, 'Buenas'],
  ] as const) {
    // Editing German swaps it with Spanish, which moves into the other targets; the step has to
    // swap them back to show its change.
    switchEditingLanguage(german);
    expect(shown()).toEqual(['German', 'Hallo']);
    expect(step().map(({ id }) => id)).toEqual(['1']);
    expect(shown()).toEqual(['Spanish', text]);
    expect(dubSession.getState().multiTargets).toEqual([german]);
  }
  // New times can be seen in either language, so undoing them leaves German in front.
  moveResizeDubSegment('1', { start: 0, end: 1 });
  switchEditingLanguage(german);
  undoDubEdit();
  expect(shown()).toEqual(['German', 'Hallo']);
  expect(dubSession.getState().multiTargets).toEqual([spanish]);
});

test('whether a line’s words fit is open again once it has other times', () => {
  // The plan and the rate depend on the time a line has and are dropped with it; how the words
  // were translated does not.
  openDub([dubLine('1', 'x', { plan: { status: 'tight' }, rate_ratio: 1.2, translate_degraded: 'offline' })]);
  moveResizeDubSegment('1', { start: 0, end: 4 });
  expect(lines()[0]).toMatchObject({ end: 4, translate_degraded: 'offline' });
  expect(lines()[0]).not.toHaveProperty('plan');
  expect(lines()[0]).not.toHaveProperty('rate_ratio');
});

test('a finding about the speech goes to its line, and by position only where no line has that id', () => {
  openDub([dubLine('a', 'x'), dubLine('3', 'y'), dubLine('b', 'z'), dubLine('c', 'w')]);
  // The number 3 is compared with the id '3', the second line, though position 3 is line 'c'. No
  // line has the id '0', so position 0, line 'a', is meant.
  applyDubQc(
    [
      { seg_id: 3, drift: 1, measured_start: null },
      { seg_id: '0', drift: 2 },
    ],
    'es',
  );
  expect(lines().map((line) => line.qc_drift)).toEqual([2, 1, undefined, undefined]);
  expect(editHistory.getState().undoDepth).toBe(0);
});

test('settings change only while no step is at work, and the language always', () => {
  openDub([dubLine('1', 'Hi', { translations: { fr: 'Salut' } })], { agentCli: 'codex', quality: 'agent' });
  const german = { lang: 'German', code: 'de' };
  // One language for each code: 'Deutsch' repeats 'de'. A blank name and the code 'long' are left
  // out too.
  setDubMultiTargets([german, { lang: 'Deutsch', code: 'de' }, { lang: ' ', code: 'fr' }, { lang: 'X', code: 'long' }]);
  setDubFitOptions({ gap_guard_s: 1, audio_rate_cap: 2 });
  // An undefined value removes the option; once the last has gone, fitOptions itself is undefined.
  setDubFitOptions({ gap_guard_s: undefined });
  expect(dubSession.getState()).toMatchObject({ multiTargets: [german], fitOptions: { audio_rate_cap: 2 } });
  setDubFitOptions({ audio_rate_cap: undefined });
  // Leaving the agent quality also drops agentCli.
  setDubQuality('fast');
  patch({ phase: 'translating' });
  setDubProduction({ steps: 20 });
  setDubTarget('French');
  const { fitOptions, agentCli, steps, target } = dubSession.getState();
  expect([fitOptions, agentCli, steps, target, texts()]).toEqual([
    undefined,
    undefined,
    undefined,
    'French',
    ['Salut'],
  ]);
});

test('after 200 random edits and changes of language, undo and redo lose nothing, and no language stands under another', () => {
  // A fixed seed gives the same numbers in each run, so a failure can be repeated. The first draw
  // is 11 * 16807 = 184877, which for 30 lines picks index 17.
  let seed = 11;
  const random = (below: number) => (seed = (seed * 16_807) % 2_147_483_647) % below;
  const targets = [
    { label: 'Spanish', code: 'es' },
    { label: 'French', code: 'fr' },
    { label: 'German', code: 'de' },
  ];
  // Counting up varies the lengths: the first call for 'en' gives 'nn nnn'.
  let words = 0;
  /** Each letter tells its language. */
  const say = (code: string) => `${code[1]!.repeat(1 + (++words % 9))} ${code[1]!.repeat(1 + (++words % 7))}`;
  const spoken = (id: number): DubSegment => {
    const [source, es, fr] = [say('en'), say('es'), say('fr')];
    const timing = { start: id * 3, end: id * 3 + 2 };
    return dubLine(`${id}`, es, { ...timing, text_original: source, translations: { es, fr } });
  };
  openDub(Array.from({ length: 30 }, (_, id) => spoken(id)));

  /** A translation may have begun with the words of its source. */
  const misplaced = () =>
    dubSession.getState().segments.flatMap(({ source, words: { es, fr, de } }) =>
      [
        [source, /[^n ]/],
        [es?.text, /[^ns ]/],
        [fr?.text, /[^nr ]/],
        [de?.text, /[^ne ]/],
      ].flatMap(([text = '', foreign]) => ((foreign as RegExp).test(text as string) ? [text] : [])),
    );
  const switchLanguage = () => {
    setDubTarget(targets[random(3)]!.label);
  };
  const edit = () => {
    const line = lines()[random(lines().length)]!;
    // New words have to be written in the letters of the language on show, or the test itself
    // would misplace them.
    const { code } = targets.find(({ label }) => label === dubSession.getState().target)!;
    const edits = [
      () => typeLine(line.id, `${line.text} ${say(code)}`),
      () => splitDubSegment(line.id, code, random(line.text.length + 1)),
      () => mergeDubSegment(line.id, random(2) ? 'next' : 'prev'),
      () => insertDubSegment(line.id),
      () => applyDubTranslationRows(code, [{ id: line.id, matched: true, after: say(code) }]),
      switchLanguage,
    ];
    edits[random(edits.length)]!();
  };
  for (let round = 0; round < 200; round++) {
    edit();
    expect(misplaced()).toEqual([]);
  }
  // Some edits leave no step, such as merging the first line backwards, so this goes on until the
  // history has as many steps as are undone below.
  while (editHistory.getState().undoDepth < MAX_EDIT_HISTORY) edit();

  const before = lines();
  for (let step = 0; step < MAX_EDIT_HISTORY; step++) {
    undoDubEdit();
    expect(misplaced()).toEqual([]);
  }
  expect(lines()).not.toEqual(before);
  for (let step = 0; step < MAX_EDIT_HISTORY; step++) redoDubEdit();
  expect(lines()).toEqual(before);
  // Switching between undos lets the next one meet a language on show that needn't be the one its
  // step was made in.
  for (let step = 0; step < 20; step++) {
    undoDubEdit();
    switchLanguage();
    expect(misplaced()).toEqual([]);
  }
});
