import { randomUUID } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { clipsOf, generate, hear, type Line, takeIn } from '#tests/support/dub.ts';
import { makeFilm } from '#tests/support/film.ts';
import { probe } from '#tests/support/recording.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, onTestFinished, test } from 'vitest';

const TALK: [string, string][] = [
  ['Ada', 'Good morning. Did you sleep well?'],
  ['Bruno', 'Not at all, the rain was far too loud.'],
];

test('the words of a subtitle file become lines, and stand in an export as they were imported', async () => {
  const speech = await startSpeech();
  const { film } = await makeFilm(speech, TALK);
  const { id } = await takeIn(speech, film);
  const subtitles = `1\r\n00:00:00,500 --> 00:00:02,500\r\n<i>Good morning.</i>\r\nDid you sleep?\r\n\r\n2\r\n00:00:03,200 --> 00:09:00,000\r\nNo.\r\n\r\n3\r\nLost.\r\n`;
  const send = (content: string) =>
    speech.post(`/dub/import-srt/${id}`, formOf({ file: new File([content], 'a.srt') }));
  const { segments, stats } = (await (await send(subtitles)).json()) as { segments: Line[]; stats: object };
  expect(stats).toEqual({ imported: 2, skipped_malformed: 1, dropped_overlap: 0, clamped_to_duration: 1 });
  expect(segments.map(({ text }) => text)).toEqual(['Good morning. Did you sleep?', 'No.']);
  expect((await send('Nothing of the kind')).status).toBe(422);

  const edited = [segments[0]!, { ...segments[1]!, text: 'No & no.', cue_source_id: undefined }];
  expect((await speech.post(`/dub/sync-transcript/${id}`, { segments: edited })).ok).toBe(true);
  const srt = await (await speech.fetch(`/dub/srt/${id}?lang=original`)).text();
  expect(srt).toContain('<i>Good morning.</i>\nDid you sleep?\n');
  expect(srt).toContain('\nNo & no.\n');
});
