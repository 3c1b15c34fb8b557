/*
 * Checks how subtitles, captions and transcribed speech become the lines of a dub, and how those
 * lines come out again as subtitles, translations and sound tracks. The first tests and the one on
 * long lines call the text functions directly with small made-up inputs. The others start a speech
 * service of their own and talk to it over HTTP. There the order matters: a film is uploaded or
 * fetched under a job id, its preparing task is heard to the end, and only then can captions be
 * imported, or lines transcribed, translated and spoken. Web servers and the download program are
 * stood in for locally.
 */
import { randomUUID } from 'node:crypto';
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { cleanLines } from '#speech/dubbing/clean-lines.ts';
import { readLines } from '#speech/dubbing/line.ts';
import { linesOfCues } from '#speech/dubbing/cue-lines.ts';
import { shortCaptions } from '#speech/dubbing/short-captions.ts';
import { speechWithoutLine } from '#speech/dubbing/speech-without-line.ts';
import { writeSrt } from '#speech/dubbing/write-subtitles.ts';
import { findTool } from '#speech/media/tools.ts';
import { parseSubtitles } from '#shared/utils/subtitles.ts';
import { generate, hear, type Line, upload } from '#tests/support/dub.ts';
import { makeFilm } from '#tests/support/film.ts';
import { probe } from '#tests/support/recording.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { expect, onTestFinished, test } from 'vitest';

/**
 * Two speakers with one line each. Later checks count on this: Bruno is expected as Speaker 2,
 * "the rain" must occur for the glossary, and a line added after these two has index 2.
 */
const TALK: [string, string][] = [
  ['Ada', 'Good morning. Did you sleep well?'],
  ['Bruno', 'Not at all, the rain was far too loud.'],
];

test('of subtitles that overlap, repeat or scroll no word is lost and none comes twice', () => {
  // Each case holds a name, the subtitle text, the length of the film in seconds, the expected
  // lines and the counters worth checking. A length of 0 sets no limit, for the lines of those
  // cases keep ends well above 0. With 5, a cue from 1 to 9 is cut to end at 5 and one that starts
  // at 10 is dropped.
  const cases: [string, string, number, (readonly [number, number, string])[], object?][] = [
    [
      'overlapping',
      '0:01 --> 0:03\nOne\n\n0:02 --> 0:04\nTwo',
      0,
      [
        [1, 3, 'One'],
        [2, 4, 'Two'],
      ],
    ],
    [
      'said again',
      '0:01 --> 0:02\nYes.\n\n0:02 --> 0:03\nYes.\n\n0:03 --> 0:04\nYes.\n\n0:04 --> 0:05\nYes.',
      0,
      [1, 2, 3, 4].map((start) => [start, start + 1, 'Yes.']),
    ],
    [
      'a refrain',
      '0:01 --> 0:02\nOh\nla la\n\n0:03 --> 0:04\nla la\nOh\n\n0:05 --> 0:06\nOh\nla la\n\n0:07 --> 0:08\nla la\nOh',
      0,
      [1, 3, 5, 7].map((start, at) => [start, start + 1, at % 2 ? 'la la Oh' : 'Oh la la']),
    ],
    ['repeated', '0:01 --> 0:03\nOne\n\n0:02 --> 0:04\nOne', 0, [[1, 4, 'One']], { dropped_overlap: 1 }],
    [
      'out of order',
      '0:05 --> 0:06\nTwo\n\n0:01 --> 0:02\nOne',
      0,
      [
        [1, 2, 'One'],
        [5, 6, 'Two'],
      ],
    ],
    [
      'beyond the end',
      '0:01 --> 0:09\nOne\n\n0:10 --> 0:12\nTwo',
      5,
      [[1, 5, 'One']],
      { clamped_to_duration: 1, dropped_after_end: 1 },
    ],
    [
      'scrolling',
      'WEBVTT\n\n0:01 --> 0:01.9\n \na b\n\n0:01.9 --> 0:02\na b\n \n\n0:02 --> 0:03\na b\nc d\n\n0:03 --> 0:04\nc d\n\n0:04 --> 0:05\nc d\ne f',
      0,
      [
        [1, 2, 'a b'],
        [2, 4, 'c d'],
        [4, 5, 'e f'],
      ],
    ],
  ];
  // The same words are treated differently depending on time. "Yes." four times end to end stays
  // four lines, while "One" at 1 to 3 and again at 2 to 4 becomes one line from 1 to 4. In the
  // scrolling case five cues give three lines: "a b" ends at 2, where "c d" joins it on the
  // screen, and "c d" lasts until "e f" appears at 4.
  for (const [name, text, seconds, lines, stats = {}] of cases) {
    const made = linesOfCues(parseSubtitles(text), 'x', seconds);
    expect(
      made.segments.map(({ start, end, text: words }) => [start, end, words]),
      name,
    ).toEqual(lines);
    // The imported counter is that of the lines made, not of the cues read, so the repeated case
    // has two cues but counts 1. Counters that a case does not name are not compared.
    expect(made.stats, name).toMatchObject({ imported: lines.length, ...stats });
  }
});

test('cleaning up joins fragments of one speaker and leaves lines that were worked on', () => {
  const line = (id: string, start: number, end: number, text: string, more: object = {}) => ({
    id,
    start,
    end,
    text,
    speaker_id: 'A',
    ...more,
  });
  const cleaned = cleanLines([
    line('1', 0, 2, ' So  I thought'),
    line('2', 2.1, 2.5, 'about it.', { kept: 1 }),
    line('3', 3, 5, 'Yes.'),
    line('4', 4, 6, 'Yes.'),
    line('5', 6.1, 6.5, 'no', { speaker_id: 'B' }),
    line('6', 6.6, 7, 'well', { speaker_id: 'B', translations: { es: 'pues' } }),
  ]);
  expect(cleaned.map(({ id, start, end, text }) => [id, start, end, text])).toEqual([
    ['1', 0, 2.5, 'So I thought about it.'],
    ['3', 3, 6, 'Yes.'],
    ['5', 6.1, 6.5, 'no'],
    ['6', 6.6, 7, 'well'],
  ]);
});

test('speech that no line covers is counted, breaths and late beginnings are not', () => {
  const speech = [
    { start: 0, end: 4 },
    { start: 10, end: 30 },
  ];
  // The lines are out of order on purpose, and 14 to 16 lies within 12.5 to 20, so time covered
  // twice must not be subtracted twice. What stays uncovered is 0 to 0.9, 10 to 12.5 and 20 to 30.
  // The first is a late beginning; the other two make 12.5, and a whole number is expected.
  const lines = [
    { start: 12.5, end: 20 },
    { start: 0.9, end: 4 },
    { start: 14, end: 16 },
  ];
  expect(speechWithoutLine(speech, lines)).toBe(13);
  expect(speechWithoutLine(speech, [{ start: 0, end: 40 }])).toBe(0);
});

test('of a line that another program sends counts whatever fits', () => {
  const times = { start: 0, end: 1 };
  // One field for each way of reading: a number as id becomes text, a number written as text
  // becomes a number, a gain that is no number is left out, null stays null, and an unknown field
  // is passed on. The missing text becomes an empty one.
  const sent = { ...times, id: 7, speed: '1.1', gain: 'loud', direction: null, own: [1] };
  expect(readLines([sent])).toEqual([{ ...times, id: '7', text: '', speed: 1.1, direction: null, own: [1] }]);
  expect(() => readLines([sent, { start: 1 }])).toThrow('Line 2 has no proper times');
});

test('the words of a subtitle file become lines, and stand in an export as they were imported', async () => {
  const speech = await startSpeech();
  const { film } = await makeFilm(speech, TALK);
  // Nobody has listened to the film, and yet it is known who says what.
  const { job_id: id, task_id: preparing } = await upload(speech, film);
  // The film is still being prepared here, so the import is refused with a conflict. The next call
  // hears the task to its end, and without it the imports below would be refused too.
  expect((await speech.post(`/dub/import-srt/${id}`, formOf({ file: new File(['Early'], 'a.srt') }))).status).toBe(409);
  await hear(speech, `/tasks/stream/${preparing}`);
  // The three blocks cover different paths: markup and two rows in the first, an end at nine
  // minutes that must be cut to the length of the film in the second, and no time at all in the
  // third, which is counted as malformed.
  const subtitles =
    '1\r\n00:00:00,500 --> 00:00:02,500\r\n<i>Good morning.</i>\r\nDid you sleep?\r\n\r\n' +
    '2\r\n00:00:03,200 --> 00:09:00,000\r\nNo.\r\n\r\n3\r\nLost.\r\n';
  const send = (content: BlobPart) =>
    speech.post(`/dub/import-srt/${id}`, formOf({ file: new File([content], 'a.srt') }));
  const folder = join(speech.dataDir, 'dub_jobs', id);
  // A cue file that breaks off in the middle, as after an interrupted write. The import must
  // succeed all the same and move the damaged file aside under a longer name with its content
  // unchanged, instead of writing over it.
  await writeFile(join(folder, 'cues.json'), '{"cut');
  const { segments, stats } = (await (await send(subtitles)).json()) as { segments: Line[]; stats: object };
  const [aside] = (await readdir(folder)).filter((name) => name.startsWith('cues.json.'));
  expect(await readFile(join(folder, aside!), 'utf8')).toBe('{"cut');
  expect(stats).toMatchObject({ imported: 2, skipped_malformed: 1, dropped_overlap: 0, clamped_to_duration: 1 });
  // The file names no speakers. They come from the sound of the film at the time of each cue,
  // which is why the two lines get different speakers and voices although nothing was transcribed.
  expect(segments.map((line) => [line.text, line.speaker_id, line.profile_id])).toEqual([
    ['Good morning. Did you sleep?', 'Speaker 1', 'auto:speaker_1'],
    ['No.', 'Speaker 2', 'auto:speaker_2'],
  ]);
  expect(await (await send('0:01 --> 0:02\n¿Está lloviendo?')).json()).toMatchObject({ source_lang: 'es' });
  // The bytes go out as they are, with no word about their encoding, and Cyrillic text is expected
  // back. The import has to find the encoding from the content alone.
  const koi8 = Buffer.from('303a3031202d2d3e20303a30320aedcfd120d3c5d3d4d2c120d3d0c9d42e', 'hex');
  expect(await (await send(koi8)).json()).toMatchObject({ segments: [{ text: 'Моя сестра спит.' }] });
  // The next three files fail for different reasons, and each answer must name its own: bytes that
  // are no text, text without any cue, and a proper cue that starts an hour in, when the film is
  // long over.
  expect(await (await send(Uint8Array.of(1, 2, 3, 0xff, 0x81))).text()).toContain('cannot be made out');
  expect(await (await send('Nothing of the kind')).text()).toContain('No subtitles');
  expect(await (await send('1:00:00 --> 1:00:02\nLate')).text()).toContain('after the end of the video');
  // So many would hold up everybody else.
  const endless = Array.from({ length: 100_001 }, (_, at) => `0:01 --> 0:02\nLine ${at}\n`).join('\n');
  expect((await send(endless)).status).toBe(413);

  // These are the lines of the first import, although other files were imported since. The first
  // is sent back untouched. The second gets new words and loses its link to a cue, because an
  // undefined field does not survive JSON.
  const edited = [segments[0]!, { ...segments[1]!, text: 'No & no.', cue_source_id: undefined }];
  expect((await speech.post(`/dub/sync-transcript/${id}`, { segments: edited })).ok).toBe(true);
  const srt = await (await speech.fetch(`/dub/srt/${id}?lang=original`)).text();
  // The untouched line is exported with the markup and the row break of its cue, though its text
  // has neither. The edited line has no cue to go by and is written from its own text, with the
  // ampersand as it is.
  expect(srt).toContain('<i>Good morning.</i>\nDid you sleep?\n');
  expect(srt).toContain('\nNo & no.\n');
});

const LONG =
  'When I came to this town, nobody knew my name. I had a suitcase, two books and the address of a cousin who had ' +
  'moved away years before. So I slept at the station, and in the morning I asked for work.';

test('a long line is read in several subtitles of two rows, each for its share of the time', () => {
  const times = { start: 10, end: 20 };
  const { cues } = parseSubtitles(writeSrt(shortCaptions([{ ...times, text: LONG }])));
  // Sentences are kept whole where they fit. The last one has 63 characters and stays in one
  // subtitle, while the middle one has 88 and is divided into 43 and 44, with the blank between
  // them dropped.
  expect(cues.map(({ text }) => text)).toEqual([
    'When I came to this town, nobody knew my name.',
    'I had a suitcase, two books and the address',
    'of a cousin who had moved away years before.',
    'So I slept at the station, and in the morning I asked for work.',
  ]);
  expect(cues.every(({ source }) => source.split('\n').length <= 2)).toBe(true);
  // Each subtitle begins exactly where the one before it ends, and together they fill 10 to 20, so
  // dividing a line leaves no gap and moves neither of its outer times.
  expect(cues.map(({ start }) => start)).toEqual([10, ...cues.slice(0, -1).map(({ end }) => end)]);
  expect(cues.at(-1)!.end).toBe(20);

  // A line that still has its imported cue is not divided, however long it is, since the layout of
  // the cue counts.
  const cue = { format: 'srt', source: LONG, settings: '' } as const;
  expect(shortCaptions([{ ...times, text: LONG, cue }])).toHaveLength(1);
  // With two languages the longer text decides the number of parts. The short one is repeated in
  // each of them, so it stays readable throughout, and the parts of the long one joined by blanks
  // give back every word.
  const both = shortCaptions([{ ...times, text: 'Ja.', original: LONG }]);
  expect(both.map(({ text }) => text)).toEqual(both.map(() => 'Ja.'));
  expect(both.map(({ original }) => original).join(' ')).toBe(LONG);
  // One sentence has 18 characters, so four make 72. There are no blanks to divide at, and the cut
  // falls after the second sentence, at 36.
  const chinese = '我来到这座城市的时候，没有人认识我。'.repeat(4);
  expect(shortCaptions([{ ...times, text: chinese }]).map(({ text }) => text)).toEqual([
    chinese.slice(0, 36),
    chinese.slice(36),
  ]);
  // Without blanks it would stand in one row, and run out of the picture.
  expect(shortCaptions([{ ...times, text: chinese.slice(0, 40) }])).toHaveLength(2);
});

test('a film from a link is translated into two languages, and slowed down where one of them needs it', async () => {
  const speech = await startSpeech();
  const { film, seconds } = await makeFilm(speech, TALK);
  const content = Buffer.from(await film.arrayBuffer());
  const server = createServer((_, response) => response.setHeader('content-type', 'video/mp4').end(content));
  // Port 0 lets the system pick a free one, so tests that run side by side do not collide. The
  // address can only be put together once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  const id = randomUUID();
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/film.mp4`;
  const answer = await speech.post('/dub/ingest-url', { url, job_id: id, fetch_subs: true });
  const { task_id } = (await answer.json()) as { task_id: string };
  expect((await hear(speech, `/tasks/stream/${task_id}`)).at(-1)).toMatchObject({ type: 'ready' });
  const told = await hear(speech, `/dub/transcribe-stream/${id}`);
  const lines = told.find(({ type }) => type === 'final')!['segments'] as Line[];

  const { active, engines } = await speech.json<{ active: string; engines: { id: string; reach?: object }[] }>(
    '/engines/translation',
  );
  expect(active).toBe('apertium');
  // Into French it goes by way of Spanish.
  expect(engines.find(({ id }) => id === active)?.reach).toMatchObject({ en: expect.arrayContaining(['es', 'fr']) });
  // All four terms are sent at once, and the count afterwards shows that none was lost to another.
  // Only "the rain" occurs in the film; its Spanish replacement is looked for in the second line
  // below.
  const terms = ['the rain', 'a marmot', 'a pylon', 'a quince'].map((source) => ({ source, target: 'el aguacero' }));
  await Promise.all(terms.map((term) => speech.post(`/glossary/${id}`, term)));
  const glossary = await speech.json<object[]>(`/glossary/${id}`);
  expect(glossary).toHaveLength(terms.length);
  for (const [language, code] of [
    ['Spanish', 'es'],
    ['French', 'fr'],
  ] as const) {
    const segments = [...lines, { id: 'x', text: 'Zzyx qwrt plugh xyzzy', slot_seconds: 2 }];
    const wish = { job_id: id, segments, source_lang: 'en', target_lang: code, provider: 'argos', glossary };
    const { translated } = (await (await speech.post('/dub/translate', wish)).json()) as {
      translated: { id: string; text: string; error?: string }[];
    };
    expect(translated[2]?.error).toContain('does not know');
    expect(await readFile(join(speech.dataDir, 'kestrane.log'), 'utf8')).toContain(
      `No translation into ${code} for 1 of 3 lines, from line 3: {{name}} does not know the words of this line\n`,
    );
    if (code === 'es') expect(translated[1]?.text).toContain('el aguacero');
    for (const { text = '' } of translated) expect(text).not.toContain('  ');
    const spoken = lines.map((line, i) => ({ ...line, text: `${translated[i]!.text} ${translated[i]!.text}` }));
    // The same doubled text is spoken under both strategies. In a strict slot the time is fixed,
    // so the voice has to hurry. When the video may be stretched, the picture gives way and the
    // line fits.
    const timing_strategy = code === 'fr' ? 'stretch_video' : 'strict_slot';
    const heard = await generate(speech, id, spoken, { language, language_code: code, timing_strategy });
    // Everything is said twice in the time of once.
    const status = code === 'fr' ? 'fits' : 'hurried';
    expect(heard).toMatchObject({ fit_status: lines.map(() => expect.objectContaining({ status })) });
  }
  const path = `/dub/download/${id}?include_tracks=original,es,fr&default_track=fr&preserve_bg=true`;
  const { format, streams } = await probe(Buffer.from(await (await speech.fetch(path)).arrayBuffer()));
  // The picture comes first, then the original sound, both without a known language, then the two
  // dubs under their three-letter codes.
  expect(streams.map(({ tags }) => tags?.['language'])).toEqual(['und', 'und', 'spa', 'fra']);
  // The French track is the default and was made with a stretched picture, so the film has to come
  // out longer than it went in.
  expect(Number(format.duration)).toBeGreaterThan(seconds + 1);
  const checked = (await (await speech.post(`/dub/qc/${id}?lang=fr`, {})).json()) as object;
  expect(checked).toMatchObject({ flagged_count: 0, total: 2 });
}, 120_000);

test('a link that brings no film says why, leaves nothing on the disk, and can be tried again', async () => {
  const empty = await mkdtemp(join(tmpdir(), 'ondrelle-no-programs-'));
  onTestFinished(() => rm(empty, { recursive: true, force: true }));
  // An empty search path hides every installed program from the service, so a web page ends in the
  // advice to install one. The path of ffprobe is given separately, because files must still be
  // examined.
  const speech = await startSpeech({ env: { PATH: empty, FFPROBE_PATH: findTool('ffprobe')!.path } });
  const server = createServer(({ url }, response) => {
    if (url === '/busy.mp4') return response.writeHead(503).end();
    if (url === '/gone') return response.writeHead(404).end();
    if (url === '/page') return response.setHeader('content-type', 'text/html').end('<p>');
    // Both remaining addresses promise nine bytes. "No film.." is exactly nine, so that download
    // completes and fails on its content. The last one sends three and then cuts the connection,
    // which must be told apart from a complete file.
    response.writeHead(200, { 'content-type': 'application/octet-stream', 'content-length': 9 });
    if (url === '/text') return response.end('No film..');
    return response.write('Cut', () => response.destroy());
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  for (const [path, reason] of [
    ['busy.mp4', 'error 503'],
    ['gone', 'nothing at this address'],
    ['page', 'Install it'],
    ['text', 'no recording or video'],
    ['cut', 'The connection broke off'],
  ]) {
    // The job id is the same in every round, so a failed attempt must give it free again for the
    // next one to start.
    const wish = { url: `http://127.0.0.1:${port}/${path}`, job_id: 'film' };
    const { task_id } = (await (await speech.post('/dub/ingest-url', wish)).json()) as { task_id: string };
    const end = (await hear(speech, `/tasks/stream/${task_id}`)).at(-1);
    expect(end, path).toMatchObject({ type: 'error', error: expect.stringContaining(reason!) as string });
  }
  expect(await readdir(join(speech.dataDir, 'dub_jobs'))).toEqual([]);
});

test('the captions of a film from a web page become lines of those who speak them', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-links-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  // A small Node script takes the place of yt-dlp. It fails unless the cookie file it is given
  // holds the session, prints one line of progress, and puts a film and a caption file where the
  // output template says. The doubled backslashes leave the line breaks to be made by the script
  // itself.
  await writeFile(
    join(folder, 'yt-dlp'),
    `#!${process.execPath}
const { copyFileSync, readFileSync, writeFileSync } = require('node:fs');
const asked = process.argv.slice(2);
const to = (ending) => asked.find((one) => one.startsWith('--output=')).slice(9).replace('%(ext)s', ending);
if (!readFileSync(asked[asked.indexOf('--cookies') + 1], 'utf8').includes('session')) process.exit(1);
console.log('[download]  50.0% of 1MiB');
copyFileSync(__dirname + '/film.mp4', to('mp4'));
writeFileSync(to('en-orig.vtt'), 'WEBVTT\\n\\n00:00.500 --> 00:02.500\\nMorning.\\n\\n00:03.200 --> 00:05.000\\nNo.\\n');
`,
    { mode: 0o755 },
  );
  // The folder comes first in the search path, so the script is found before an installed yt-dlp.
  // The film it copies is made with the help of the running service, and so can only be laid
  // beside it afterwards, but before the link is sent.
  const speech = await startSpeech({ env: { PATH: `${folder}:${process.env['PATH']}` } });
  const { film } = await makeFilm(speech, TALK);
  await writeFile(join(folder, 'film.mp4'), Buffer.from(await film.arrayBuffer()));
  const id = randomUUID();
  const wish = { url: 'https://film.invalid/watch?v=1', job_id: id, fetch_subs: true, cookie_file: 'a session' };
  const { task_id } = (await (await speech.post('/dub/ingest-url', wish)).json()) as { task_id: string };
  const prepared = await hear(speech, `/tasks/stream/${task_id}`);
  expect(prepared.at(-1)).toMatchObject({ type: 'ready', youtube_subs: ['en'] });
  const captions = await (await speech.post(`/dub/use-downloaded-captions/${id}`, {})).json();
  expect(captions).toMatchObject({
    source_lang: 'en',
    segments: [
      { text: 'Morning.', speaker_id: 'Speaker 1' },
      { text: 'No.', speaker_id: 'Speaker 2' },
    ],
  });
  // The session opens somebody's account, so it may be used for the download but must not be kept
  // with the film.
  const kept = await readFile(join(speech.dataDir, 'dub_jobs', id, 'dub.json'), 'utf8');
  expect(kept).not.toContain('session');
});
