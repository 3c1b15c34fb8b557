/*
 * Checks three things about exporting a dub: the backend address and file name that come from a
 * set of choices, what survives when stored choices are read back, and the transcript body that is
 * sent to the backend. Everything runs on plain values with no requests, so a failing case points
 * straight to the function it calls. The tests share one set of options and override single
 * fields.
 */
import { expect, test } from 'vitest';
import { type DubExportFormat, exportPreferences } from '#page/lib/dubbing/export-preferences.ts';
import { dubExportRequest, transcriptSyncBody } from '#page/lib/dubbing/export-request.ts';
import { readSound } from '#shared/utils/stored.ts';
import { dubLine, linesIn } from '#tests/support/page/dubbing.ts';

/**
 * The slash in the job id shows both treatments: `a%2F1` in the address, `a_1` in the file name. A
 * `bedLevel` of 7 is a percentage and goes out as 0.07.
 */
const options = {
  jobId: 'a/1',
  format: 'mp4',
  track: 'es',
  tracks: ['original', 'es'],
  preserveBg: true,
  bedLevel: 7,
  burn: true,
  dual: true,
  karaoke: true,
  bitrate: '256',
} as const;

test.each<[DubExportFormat, string, string]>([
  [
    'mp4',
    'download/a%2F1?include_tracks=original%2Ces&default_track=es&preserve_bg=true&bed_level=0.07&burn_subs=true&dual=true&karaoke=false',
    'mp4.mp4',
  ],
  ['wav', 'download-audio/a%2F1?lang=es&preserve_bg=true&bed_level=0.07', 'wav.wav'],
  ['mp3', 'download-mp3/a%2F1?lang=es&preserve_bg=true&bed_level=0.07&bitrate=256k', 'mp3.mp3'],
  ['srt', 'srt/a%2F1?lang=es&dual=true', 'srt.srt'],
  ['vtt', 'vtt/a%2F1?lang=es&dual=true', 'vtt.vtt'],
  ['ass', 'ass/a%2F1?lang=es', 'ass.ass'],
  ['stems', 'export-stems/a%2F1?lang=es', 'stems.zip'],
  ['clips', 'export-segments/a%2F1?lang=es', 'clips.zip'],
])('%s is asked for where the backend makes it, under a name that any disk takes', (format, address, ending) => {
  const request = dubExportRequest({ ...options, format });
  expect(request).toEqual({ path: `/dub/${address}`, name: `ondrelle-a_1-es-${ending}` });
});

test('nothing is burned in beside what was asked, and nothing is exported without a track', () => {
  // With burning off, `dual` and `karaoke` go out as false although both are still true in the
  // options.
  const { path } = dubExportRequest({ ...options, burn: false, preserveBg: false });
  expect(path).toMatch(/preserve_bg=false&burn_subs=false&dual=false&karaoke=false$/);
  // 'fr' is a track name, but not one of `tracks`, so it fails like an empty one.
  for (const lacking of [{ jobId: null }, { track: '' }, { track: 'fr' }])
    expect(() => dubExportRequest({ ...options, ...lacking })).toThrow('No export track selected');
});

test('stored choices that mean nothing any more are dropped', () => {
  const stored = {
    format: 'avi',
    track: 4,
    excluded: ['es', 1],
    burn: 'yes',
    dual: true,
    bedLevel: 1000,
    bitrate: 256,
  };
  // 1000 is cut to 400 and the number 256 becomes the text '256', while wrong types elsewhere lose
  // the field or the single entry.
  expect(readSound(exportPreferences, stored)).toEqual({ excluded: ['es'], dual: true, bedLevel: 400, bitrate: '256' });
  for (const none of [null, [], 'mp4']) expect(readSound(exportPreferences, none)).toEqual({});
});

test('the transcript of a film without a dub keeps the cues whose words are as they were imported', () => {
  const cue = { srt_source: { id: 'c', text: 'Hi' }, cue_source_id: 'c' };
  // Both lines carry a cue imported as 'Hi'. The second now says 'Ho', so its cue id goes. A start
  // of -1 becomes 0.
  const lines = linesIn([dubLine('a', 'Hi', { ...cue, start: -1 }), dubLine('b', 'Ho', cue)]);
  const { segments } = transcriptSyncBody(lines, 'es', false);
  expect(segments).toEqual([
    { id: 'a', start: 0, end: 2, text: 'Hi', text_original: 'Hi', cue_source_id: 'c' },
    { id: 'b', start: 0, end: 2, text: 'Ho', text_original: 'Ho' },
  ]);
});
