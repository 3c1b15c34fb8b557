/*
 * Checks pure rules of the dubbing feature with plain values: where a line splits, which track is
 * exported, when subtitles can be burnt in, how a track is addressed, and how times are shown and
 * read. Nothing is rendered or requested. The export cases spread `initial`, so they name only the
 * fields their rule depends on.
 */
import { expect, test } from 'vitest';
import { exportChoice } from '#page/features/dubbing/export/export-choice.ts';
import { formatSegmentTime, parseSegmentTimeField, segmentTimeLabel } from '#page/features/dubbing/lines/times.ts';
import { bestSplitPoint } from '#page/features/dubbing/lines/split-point.ts';
import { dubbedPath, fingerprintRevision } from '#page/features/dubbing/sidebar/track-address.ts';
import { initial } from '#page/lib/dubbing/session-fields.ts';

// Of two sentence ends, the one closer to the middle is taken: 9 after `Two.`, not 4 after `One.`.
// A full stop at the very end splits nothing, so `Hello world.` falls back to its space at 5, and
// `unbroken`, without a space, to half its length.
test.each([
  ['One. Two. Three', 9],
  ['Hello world.', 5],
  ['一。二三四', 2],
  ['unbroken', 4],
  ['Only the end counts here.', 12],
])('“%s” is split at %i', (text, at) => expect(bestSplitPoint(text)).toBe(at));

// A chosen track wins over the language on show. German has no track, so the first one, es, is
// taken.
test.each([
  ['srt', 'French', undefined, 'fr'],
  ['mp4', 'French', undefined, 'fr'],
  ['srt', 'French', 'es', 'es'],
  ['srt', 'German', undefined, 'es'],
] as const)('an export as %s while %s shows, with %s chosen, is in %s', (format, target, track, expected) => {
  const session = {
    ...initial,
    jobId: 'job',
    tracks: ['es', 'fr'],
    target,
    exportOptions: { format, ...(track && { track }) },
  };
  expect(exportChoice(session, true).track).toBe(expected);
});

test('subtitles can be burnt into a film unless the speech that plays first has stretched it, whatever was spoken last', () => {
  const film = { ...initial, jobId: 'job', tracks: ['fr', 'es'] };
  const burnt = (track: string, timings: Partial<typeof initial>) =>
    exportChoice({ ...film, ...timings, exportOptions: { format: 'mp4', track } }, true).burnPossible;
  // The timing kept for a language outweighs that of the last run: French stays stretched although
  // generatedTiming says strict_slot.
  const both = { timingByLang: { fr: 'stretch_video', es: 'strict_slot' }, generatedTiming: 'strict_slot' } as const;
  expect(['fr', 'es', 'original'].map((track) => burnt(track, both))).toEqual([false, true, true]);
  // As earlier versions have kept it.
  expect(burnt('es', { generatedTiming: 'stretch_video' })).toBe(false);
});

test('each render of a dub has an address of its own, whatever the order of its lines', () => {
  expect(fingerprintRevision({ a: 'x' })).toBe('1itqzgv');
  expect(fingerprintRevision({ b: '1', a: '2' })).toBe(fingerprintRevision({ a: '2', b: '1' }));
  const film = { jobId: 'a/b', inputType: 'video', fingerprintsByLang: { es: { a: 'x' } }, rendersByLang: {} } as const;
  // The slash in the job id is escaped, or it would add a step to the path. `v` appears for es and
  // not for fr, which has no fingerprints.
  expect(dubbedPath(film, 'es')).toBe('/dub/preview-video/a%2Fb?mix=surgical2&lang=es&v=1itqzgv');
  expect(dubbedPath(film, 'fr')).toBe('/dub/preview-video/a%2Fb?mix=surgical2&lang=fr');
  // The fingerprints are equal in all four cases, so the task id and the input type alone must
  // tell the addresses apart.
  const addresses = (['video', 'audio'] as const).flatMap((inputType) =>
    ['1', '2'].map((task) => dubbedPath({ ...film, inputType, rendersByLang: { es: task } }, 'es')),
  );
  expect(new Set(addresses).size).toBe(4);
});

test('times are shown to a tenth, and a field that still shows the line’s time changes nothing', () => {
  // Rounding comes before the split into minutes: 59.96 becomes 1:00.0 and not 0:60.0.
  const shown = [0, -3, 9.94, 59.96, 3725.46, NaN].map(segmentTimeLabel);
  expect(shown).toEqual(['0:00.0', '0:00.0', '0:09.9', '1:00.0', '1:02:05.5', '?']);
  expect(formatSegmentTime(75.5)).toBe('75.50');
  const typed = [
    '77.25',
    ' 12.3 ',
    '12,3',
    '',
    'soon',
    '0',
    '1:17.3',
    '1:18.0',
    '1:18,5',
    '1:02:05.5',
    '1:',
    '.5',
    '78.',
    '.',
  ];
  // null leaves the line's time alone, both for text that is no time and for the time as already
  // shown: 77.254 reads 77.25 or 1:17.3, and taking either would round it. 1:02:05.5 is 3600 + 120
  // + 5.5, and 0 is a time like any other.
  expect(typed.map((text) => parseSegmentTimeField(text, 77.254))).toEqual([
    null,
    12.3,
    12.3,
    null,
    null,
    0,
    null,
    78,
    78.5,
    3725.5,
    null,
    0.5,
    78,
    null,
  ]);
});
