/*
 * Restores saved dubbing drafts from raw, partly broken data and checks what survives: the phase,
 * the settings, the lines and their translations. Several tests plant faults in an otherwise good
 * draft and compare the restored session, or the lines as they would be sent. One test goes
 * through the real storage instead, by changing the session and reading its draft back. The last
 * checks which failures are blamed on the source.
 */
import { expect, test } from 'vitest';
import { ApiError } from '#page/lib/api/api-error.ts';
import { readDubDraft } from '#page/lib/dubbing/dub-draft.ts';
import { dubSession, patch } from '#page/lib/dubbing/dub-session.ts';
import { initial, type DubPhase } from '#page/lib/dubbing/session-fields.ts';
import { dubInputIssue } from '#page/lib/dubbing/input-issues.ts';
import { isProviderErrorText } from '#page/lib/dubbing/provider-errors.ts';
import { restoreDubDraft } from '#page/lib/dubbing/restore-draft.ts';
import { sentLines } from '#page/lib/dubbing/sent-lines.ts';
import { flushDocuments } from '#page/lib/storage/open-documents.ts';
import { dubLine, linesIn, openDub } from '#tests/support/page/dubbing.ts';

const restored = (fields: object) => restoreDubDraft({ segments: [dubLine('1', 'Hi')], ...fields });
const ERROR_PAGE = '<!DOCTYPE html><html>Error 503 (Server Error)</html>';
const INVALID = 'translation provider returned invalid output';

test.for([null, 'broken', [1], { target: 'French' }, { segments: {} }])('a draft of %o begins anew', (raw) => {
  // toBe asks for the very initial object, not a copy that looks like it.
  expect(restoreDubDraft(raw)).toBe(initial);
});

// Work that can be taken up again is named in recovery. Generating needs a task id for that,
// transcribing a usable job id: 'a/b' is refused, and recovery goes with it. Preparing without
// lines falls back to idle, as there is nothing to edit yet.
test.for<[DubPhase, object, object]>([
  ['translating', { taskId: 't' }, { phase: 'editing', recovery: null }],
  ['generating', { taskId: 't' }, { phase: 'editing', recovery: 'generating' }],
  ['generating', { taskId: null }, { recovery: null }],
  ['preparing', { taskId: 't', segments: [] }, { phase: 'idle', recovery: 'preparing' }],
  ['transcribing', {}, { recovery: 'transcribing' }],
  ['transcribing', { jobId: 'a/b' }, { jobId: null, recovery: null }],
  ['editing', { recovery: 'preparing' }, { recovery: null }],
  ['cleaning', { taskId: 't' }, { phase: 'editing', recovery: null }],
  ['done', {}, { phase: 'done', recovery: null }],
])('a session that was cut off while %s with %o is %o', ([phase, fields, expected]) => {
  expect(restored({ jobId: 'job-1', phase, ...fields })).toMatchObject(expected);
});

test('what is sound of a draft stays', () => {
  // Guidance of 0 is a valid value and mustn't be lost as falsy.
  const sound = {
    fitOptions: { gap_guard_s: 1 },
    steps: 64,
    guidance: 0,
    multiTargets: [{ lang: 'German', code: 'de' }],
  };
  const fingerprintsByLang = { es: { 1: 'a' } };
  // The third line is expected without its speaker and voice, which arrive below as an object and
  // a number; its unknown field own stays.
  const { speaker_id: _, profile_id: _voice, ...line } = dubLine('3', 'Ho');
  const draft = restored({
    ...sound,
    fitOptions: { gap_guard_s: 1, min_audio_rate: 3, other: 1 },
    multiTargets: [{ lang: 'German', code: 'de' }, { lang: 'X', code: 'long' }, 3],
    fingerprintsByLang: { es: { 1: 'a', 2: 3 }, fr: { 1: 4 }, de: [] },
    numSpeakers: 2.5,
    speed: 9,
    translationInstructions: 'x'.repeat(6000),
    timingStrategy: 'other',
    dialectUsed: 'pt-BR',
    segments: [
      dubLine('1', 'Hi', { end: 7, text_original: undefined }),
      { id: '2', start: 0, end: 1 },
      {
        ...dubLine('3', 'Ho'),
        speaker_id: { a: 1 },
        profile_id: 7,
        translations: { es: 5 },
        merge_parts: [null],
        own: 1,
      },
    ],
  });
  expect(draft).toMatchObject({ ...sound, fingerprintsByLang, duration: 7, timingStrategy: 'strict_slot' });
  expect(sentLines(draft)).toEqual([dubLine('1', 'Hi', { end: 7 }), { ...line, own: 1 }]);
  expect([draft.numSpeakers, draft.speed, draft.dialectUsed]).toEqual([undefined, undefined, undefined]);
  expect(draft.translationInstructions).toHaveLength(5000);
});

// Reversed times are swapped, a negative start becomes 0, and an unusable one falls to the end
// time. A line without length gets 0.3 seconds, yet one of 0.1 seconds is left alone.
test.for([
  [3, 2, [2, 3]],
  [4, 4, [4, 4.3]],
  [-1, 2, [0, 2]],
  ['x', 2, [2, 2.3]],
  [1, 1.1, [1, 1.1]],
])('a line from %o to %o keeps its words, at %o', ([start, end, times]) => {
  const [line] = restored({ segments: [{ ...dubLine('1', 'Hi'), start, end }] }).segments;
  expect([line!.source, line!.start, line!.end]).toEqual(['Hi', ...(times as number[])]);
});

test('a translator’s error page is no translation, but why there is none', () => {
  const line = dubLine('1', ERROR_PAGE, {
    text_original: 'Hi',
    translations: { es: ERROR_PAGE, fr: 'Salut' },
    translate_error: 'older',
    agent_generated_langs: ['es', 'fr'],
    agent_generated_lang: 'es',
  });
  // The source takes the place of the page in the text, and the stored reason 'older' gives way to
  // the one for invalid output. French had a real translation and keeps its mark.
  expect(sentLines(restored({ target: 'Spanish', segments: [line] }))).toEqual([
    dubLine('1', 'Hi', {
      translations: { fr: 'Salut' },
      translate_error: INVALID,
      translate_errors: { es: INVALID },
      agent_generated_langs: ['fr'],
    }),
  ]);
  const texts = ["That's an error. Please try again later.", ' <HTML lang="en">', 'error  502 (server error)'];
  expect(texts.every(isProviderErrorText)).toBe(true);
  expect(isProviderErrorText('He said: that is an error 500 times.')).toBe(false);
});

test('a run through several languages that was cut off leaves none under another’s name', () => {
  const line = dubLine('1', 'Salut', { text_original: 'Hi', translations: { es: 'Hola', fr: 'Salut' } });
  const batchProgress = { current: 2, total: 3, language: 'French' };
  const shown = (fields: object) => sentLines(restored({ target: 'Spanish', segments: [line], ...fields }))[0]!.text;
  // Stored progress shows that the text may belong to French, the language of the run, so the
  // target's own translation is shown. Without progress the text is taken as it stands.
  expect([shown({ batchProgress }), shown({})]).toEqual(['Hola', 'Salut']);
  const silent = { ...dubLine('2', ''), translations: null };
  expect(restored({ target: 'Spanish', segments: [line, silent], batchProgress }).segments).toHaveLength(2);
});

test('the page finds the dub as it was, in whatever way it was changed last', () => {
  openDub([]);
  // 43 characters 24 times over are 1032 for each line, about three million in all, so it is a
  // small change to a large draft that gets read back.
  const words = 'An old lighthouse keeper counts the ships. '.repeat(24);
  const segments = linesIn(Array.from({ length: 3000 }, (_, index) => dubLine(`${index}`, `${index} ${words}`)));
  patch({ segments, fingerprintsByLang: { es: { 1: 'a', 2: 'b' } }, taskId: 'task', fitOptions: { gap_guard_s: 1 } });
  flushDocuments();
  // Nothing is flushed by hand after this change; the read has to find it all the same. Two lines
  // are replaced by one, so the positions after 1500 shift as well.
  patch({
    segments: segments.toSpliced(1500, 2, ...linesIn([dubLine('new', 'Changed')])),
    error: 'no',
    phase: 'generating',
  });
  const after = readDubDraft();
  const { segments: lines, fingerprintsByLang, fitOptions } = dubSession.getState();
  expect(after).toMatchObject({ fingerprintsByLang, fitOptions, jobId: 'job', recovery: 'generating', error: null });
  expect(after.segments).toEqual(lines);
});

// A code counts in several places of the answer, in capitals or small letters, and status 415 is
// enough alone. The same word as the message of a plain error isn't.
test.for([
  [undefined, { docsTopic: 'NO_AUDIO_TRACK' }, 'no_audio'],
  [undefined, { errorClass: 'INVALID_MEDIA_FILE' }, 'invalid_media'],
  [new ApiError(422, '', { detail: { code: 'no_audio_track' } }), null, 'no_audio'],
  [new ApiError(422, '', { code: 'invalid_media_file' }), null, 'invalid_media'],
  [new ApiError(422, '', { detail: { docs_topic: 'NO_AUDIO_TRACK' } }), null, 'no_audio'],
  [new ApiError(415, ''), null, 'unsupported'],
  [new ApiError(500, ''), null, null],
  [new Error('no_audio_track'), null, null],
] as const)('%o with %o is the source’s fault: %o', ([error, failure, issue]) => {
  expect(dubInputIssue(error, failure)).toBe(issue);
});
