/*
 * Makes audiobooks with a real speech service and checks what is heard, written and kept. Most
 * tests start the service on a data folder of its own, send orders over HTTP, follow the events
 * until the last one names the file, and then look into that file or folder. Others use the
 * library, the binding, the kept folder or the pace directly, without a service. A fixed seed
 * makes speech repeatable, so equal lengths or equal bytes can prove that the same voice spoke or
 * that kept sound was used again.
 */
import { execFileSync } from 'node:child_process';
import { createHash, randomUUID } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { mkdtemp, readdir, readFile, rm, truncate, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { bindBook } from '#speech/narration/bind.ts';
import type { FinishedBook } from '#speech/narration/finished.ts';
import { Library } from '#speech/narration/library.ts';
import type { Order } from '#speech/narration/order.ts';
import { Pace } from '#speech/narration/pace.ts';
import { KeptFolder } from '#speech/narration/kept-folder.ts';
import type { Service } from '#speech/service.ts';
import { formatOf, wavFrame } from '#speech/sound/wav.ts';
import { DEMO_ID } from '#speech/studio/voices.ts';
import { Scratch } from '#speech/state/scratch.ts';
import { makeBook, measure, probe } from '#tests/support/narration.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { expect, onTestFinished, test, vi } from 'vitest';

/** As little work for the machine as a voice can make. */
const QUICK = { num_step: 1, seed: 5, language: 'English' };
/**
 * Outputs are named relative to this folder, such as "books/Harbour.mp3"; without one, the folder
 * itself is meant.
 */
const bookPath = (dataDir: string, output = '') => join(dataDir, 'outputs', output);
const ofType = <T extends { type: string }>(events: T[], type: string) => events.filter((event) => event.type === type);

test('chapters that are only heard make room for each other', async () => {
  const speech = await startSpeech();
  const hear = (text: string) => speech.post('/audiobook/preview', { ...QUICK, text, chapter_index: 0 });
  await hear('One.');
  const old = join(speech.dataDir, 'narration/chapters/old.wav');
  await writeFile(old, '');
  // Sets the length without writing 7 GiB, so the folder is over its limit at once.
  await truncate(old, 7 * 2 ** 30);
  // Dated to 1970, it is the chapter unused for longest and the first to go. The one just asked
  // for has to survive the same tidying.
  await utimes(old, 0, 0);
  const { output } = (await (await hear('Two.')).json()) as { output: string };
  expect([old, join(speech.dataDir, 'narration', output)].map((path) => existsSync(path))).toEqual([false, true]);
});

test('a finished book shows its chapters, details and cover, and is as loud as wanted', async () => {
  const speech = await startSpeech();
  // Splitting at blanks works because no argument holds one.
  const picture = execFileSync('ffmpeg', '-v error -f lavfi -i color=red:s=90x120 -frames:v 1 -f apng -'.split(' '));
  const cover = await speech.post('/audiobook/cover', formOf({ cover: new Blob([picture]) }));
  const { path: cover_path } = (await cover.json()) as { path: string };
  const default_voice = DEMO_ID;
  // The words before the first heading need a chapter of their own, and "Empty" has none to speak.
  // The signs = ; # have a meaning in ffmpeg's metadata files, so an unescaped title would be cut
  // or misread.
  const text =
    'For my sister.\n# The = Ferry; #1\n\nIt left at nine. Nobody waved.\n\n# Empty\n\n# Home\n\nThe door stood open.';
  // Line break, equals sign and a backslash at the very end are the other signs that need
  // escaping; the last would otherwise swallow what follows it. The slash must stay in the title
  // but can't stay in the file name.
  const metadata = { title: 'Har/bour', author: 'Nora\nLind', year: 1907, description: 'A = b', narrator: 'Ann\\' };
  // In order: format, loudness preset, pattern for the level in ffmpeg's output, level wanted,
  // distance allowed, and the limit for the peak. The first row thus accepts a mean between -22.9
  // and -18.1 dB, the second -17 to -15 LUFS.
  for (const [format, loudness, told, level, spread, highest] of [
    ['m4b', 'acx', /mean_volume: (\S+) dB/, -20.5, 2.4, -3],
    ['mp3', 'podcast', /I:\s+(\S+) LUFS/, -16, 1, -1],
  ] as const) {
    const events = await makeBook(speech, '/audiobook', {
      ...QUICK,
      default_voice,
      text,
      format,
      loudness,
      metadata,
      cover_path,
    });
    const { output } = events.at(-1)!;
    expect(output).toBe(`books/Har_bour.${format}`);
    const { format: about, chapters, streams } = await probe(bookPath(speech.dataDir, output));
    // Containers differ in how they keep a line break or a closing backslash, hence the loose
    // patterns.
    expect(about.tags).toMatchObject({
      title: 'Har/bour',
      artist: expect.stringMatching(/Nora\sLind/),
      composer: expect.stringMatching(/^Ann\\\s?$/),
      date: '1907',
    });
    // The cover sits in the file as a picture stream that is marked as attached.
    expect(streams.map(({ disposition }) => disposition.attached_pic)).toContain(1);
    let at = 0;
    // Builds title, start and end in seconds from the lengths that the events told. The start is
    // read before the third element moves the position on: lengths of 1200 and 800 ms give 0 to
    // 1.2 and 1.2 to 2.
    const told_ = ofType(events, 'chapter').map(({ title, duration_ms }) => [
      title,
      at / 1000,
      (at += duration_ms!) / 1000,
    ]);
    // "Empty" is missing, and no chapter of no length stands in for it.
    expect(told_.map(([title]) => title)).toEqual(['Chapter 1', 'The = Ferry; #1', 'Home']);
    // The file may round the end of its last chapter the other way.
    const roughly = (time: unknown) => expect.closeTo(Number(time), 2) as number;
    expect(chapters.map(({ tags, start_time, end_time }) => [tags.title, +start_time, +end_time])).toEqual(
      told_.map(([title, start, end]) => [title, roughly(start), roughly(end)]),
    );
    // After the mapping, the position holds the length of the whole book. Encoders pad the sound a
    // little, so the lengths can't be equal.
    expect(Math.abs(Number(about.duration) - at / 1000)).toBeLessThan(0.15);
    const [measured, peak] = await measure(bookPath(speech.dataDir, output), told, /max_volume: (\S+) dB/);
    expect(Math.abs(measured! - level)).toBeLessThan(spread);
    expect(peak).toBeLessThan(highest);
    // The slash in the name has to be encoded to stay within one part of the path. Both ends of a
    // range count, so 0-9 is ten bytes, and 206 tells the player that it can jump.
    const answer = await speech.fetch(`/audio/${encodeURIComponent(output!)}`, { headers: { range: 'bytes=0-9' } });
    expect([answer.status, (await answer.arrayBuffer()).byteLength]).toEqual([206, 10]);
  }
  const listed = async () => ((await (await speech.fetch('/longform/jobs')).json()) as { jobs: FinishedBook[] }).jobs;
  // The MP3 was made second and comes first in the list.
  const [newest, first] = await listed();
  expect(newest).toMatchObject({ type: 'audiobook', title: 'Har/bour', output: 'books/Har_bour.mp3', chapters: 3 });
  const { speeds, lines, words, options } = newest!.summary!;
  // 3 + 6 + 4 words of the three spoken chapters; headings are not counted.
  expect([speeds, lines > 2, words, options]).toEqual([[1], true, 13, { num_step: 1, seed: 5 }]);
  const german = { headers: { 'accept-language': 'de' } };
  const { jobs } = await speech.json<{ jobs: FinishedBook[] }>('/longform/jobs', german);
  // The names follow the language of whoever asks for the list, though the book was ordered
  // without one.
  expect(jobs[0]!.summary).toMatchObject({ engine: 'Eingebaute Stimme', voices: [{ name: 'Demo-Stimme' }] });
  await speech.fetch(`/longform/jobs/${newest!.job_id}`, { method: 'DELETE' });
  expect(await listed()).toEqual([first]);
  // Taking a book off the list leaves its file where it is.
  expect(existsSync(bookPath(speech.dataDir, newest!.output))).toBe(true);
});

test('speeds, pauses, gaps, pronunciations and voices are heard', async () => {
  const speech = await startSpeech();
  /** In milliseconds, by the size of the sound. */
  const lengthOf = async (text: string, more: object = {}) => {
    const preview = await speech.post('/audiobook/preview', { ...QUICK, text, chapter_index: 0, ...more });
    const { output } = (await preview.json()) as { output: string };
    const sound = await (await speech.fetch(`/audio/${encodeURIComponent(output)}`)).arrayBuffer();
    // The size of the sound stands at byte 40 of the WAV header, low byte first. At 24,000 samples
    // a second of 2 bytes each, a millisecond takes 48 bytes: 96,000 bytes are 2000 ms.
    return new DataView(sound).getUint32(40, true) / 48;
  };
  const line = 'Nobody came to the harbour.';
  const plain = await lengthOf(line);
  // A speed of 0.85 would stretch the line by about 1.18; the lower bound leaves room for how a
  // voice really slows down.
  expect((await lengthOf(`[slow]${line}[/slow]`)) / plain).toBeGreaterThan(1.08);
  // The line itself must come out just as long as before, as toBeCloseTo allows less than a
  // hundredth of a millisecond.
  expect(await lengthOf(`${line}[pause 1.5s]`)).toBeCloseTo(plain + 1500);
  // Case and the double blank in the entry don't keep it from matching. The longer replacement is
  // noticed by the time it takes.
  expect(await lengthOf(line, { lexicon: { 'THE  harbour': 'the very old and cold harbour' } })).toBeGreaterThan(
    plain + 400,
  );
  // Holds one paragraph break and one plain line break, so each kind of gap occurs once.
  const paragraphs = `${line}\n\n${line}\n${line}`;
  const trimmed = await lengthOf(paragraphs, { trim_edges: true, line_gap_ms: 1 });
  const gapped = await lengthOf(paragraphs, { trim_edges: true, line_gap_ms: 401, paragraph_gap_ms: 1100 });
  // The line gap grows by 401 - 1 = 400 ms and the paragraph gap brings 1100, as it was not asked
  // for before. Edges are trimmed in both, so the voice's own silence cancels out.
  expect(gapped - trimmed).toBeCloseTo(1500);

  const say = formOf({ name: 'Otto', kind: 'design', instruct: 'elderly, male', seed: '1' });
  const { id } = (await (await speech.post('/profiles', say)).json()) as { id: string };
  const otto = await lengthOf(`[voice:Otto]${line}`, { voice_map: { Otto: id } });
  // Another length for the same words is the sign that another voice spoke.
  expect(otto).not.toBe(plain);
  // A voice can also be named by its id, without a map.
  expect(await lengthOf(`[voice:${id}]${line}`)).toBe(otto);
  // A name that every object has of its own.
  expect(await lengthOf(`[voice:constructor]${line}`, { voice_map: { constructor: id } })).toBe(otto);
  // An unknown name is no error: the line is spoken by the usual voice.
  expect(await lengthOf(`[voice:Nobody]${line}`)).toBe(plain);
});

test('a book that is killed goes on without making a finished chapter again, and ends the same', async () => {
  const titles = ['One', 'Two'];
  // Long enough for two files each, but soon spoken.
  const text = titles
    .map((title) => `# ${title}\n\n${title} was late${'.'.repeat(10_000)}\n\nNobody waited.`)
    .join('\n\n');
  const wish = { ...QUICK, text, format: 'mp3', metadata: { title: 'Harbour' } };
  // Two books with the same digest are equal byte for byte, tags included.
  const digest = (dataDir: string, output?: string) =>
    createHash('sha256')
      .update(readFileSync(bookPath(dataDir, output)))
      .digest('hex');
  const whole = await startSpeech();
  // A run without any interruption sets the measure for the one that gets killed.
  const once = digest(whole.dataDir, (await makeBook(whole, '/audiobook', wish)).at(-1)!.output);

  let speech = await startSpeech({ dataDir: `${whole.dataDir}-killed` });
  let path = '/audiobook';
  const made: string[] = [];
  // The service is killed once at each of the first three moments, each time in the run that goes
  // on from the last; the fourth round may finish.
  for (const moment of ['chapter', 'progress', 'assembling', 'done']) {
    // The first round sends the order, later ones send an empty body to the resume address, so
    // everything needed has to come from the disk. Chapters told as cached are neither noted as
    // made nor taken for the awaited moment, or a later round would stop at old work. The kill can
    // break the stream, which the catch allows for.
    const events = await makeBook(speech, path, path === '/audiobook' ? wish : {}, ({ type, cached: known, title }) => {
      if (type === 'chapter' && !known) made.push(title!);
      return type === moment && !known;
    }).catch(() => []);
    if (moment === 'done') {
      expect(events.at(-1)).toMatchObject({ type: 'done', cached_chapters: 2, failed_chapters: [] });
      expect(digest(speech.dataDir, events.at(-1)!.output)).toBe(once);
      expect(await speech.json('/audiobook/jobs')).toEqual({ jobs: [] });
      break;
    }
    // SIGKILL gives the service no chance to tidy up or save anything on its way out.
    speech.process.kill('SIGKILL');
    // The old process must be gone before a new one opens the same data folder.
    await speech.ended;
    speech = await startSpeech({ dataDir: speech.dataDir });
    const { jobs } = await speech.json<{ jobs: { job_id: string; chapters_done: number }[] }>('/audiobook/jobs');
    expect(jobs).toMatchObject([{ type: 'audiobook', title: 'Harbour', total_chapters: 2 }]);
    // More may be done than was seen, as a chapter can be finished while its event is still on the
    // way.
    expect(jobs[0]!.chapters_done).toBeGreaterThanOrEqual(made.length);
    path = `/audiobook/resume/${jobs[0]!.job_id}`;
  }
  // No title occurs twice, so no chapter whose finish was told was made again in a later round.
  expect(new Set(made).size).toBe(made.length);
  // The interrupted tries leave neither a partial file nor a second copy under another name.
  expect(await readdir(bookPath(speech.dataDir, 'books'))).toEqual(['Harbour.mp3']);
});

test('a correction has only new words spoken, and a sudden end costs none that were spoken', async () => {
  const speech = await startSpeech();
  const hear = (text: string, by = speech) => by.post('/audiobook/preview', { ...QUICK, text, chapter_index: 0 });
  // Sets how long the test voice takes for a character. A huge value turns any new speech into a
  // timeout, which is how the test notices it.
  const speakAt = (secondsPerCharacter: number, by = speech) =>
    by.post('/control', { conditions: { secondsPerCharacter } }, 'PUT');
  const [one, two, three] = ['One was late.', 'Nobody waited.', 'It rained.'];
  await hear(`${one}\n\n${two}`);
  // Whatever is spoken now takes an hour.
  await speakAt(3600);
  // The order is reversed and a pause added, so the chapter as a whole is new, but both sentences
  // were kept on their own and are put together again.
  expect((await hear(`${two}[pause 1s]\n\n${one}`)).status).toBe(200);
  // A changed setting for pauses may alter what lies between the sentences, but must not have them
  // spoken again: the voice still needs an hour a character.
  await speech.post('/api/settings/pause-fill', { mode: 'silence' }, 'PUT');
  const { output } = (await (await hear(`${two}\n\n${one}`)).json()) as { output: string };
  // Earlier versions take everything behind the beginning of a chapter for its sound.
  const chapter = await readFile(join(speech.dataDir, 'narration', output));
  // A header of 44 bytes must describe exactly the rest of the file, with no other chunk before
  // the sound.
  expect(chapter.subarray(0, 44)).toEqual(wavFrame(formatOf(16, 24_000), chapter.length - 44).header);

  await speakAt(0.01);
  // 900 × 11 characters at 0.01 s take about 99 seconds, so the work is sure to be under way when
  // the service is killed. The request is not awaited here, and its broken connection must not
  // fail the test.
  const cutOff = hear(`${three}\n\n${'All night. '.repeat(900)}`).catch(() => {});
  const lists = () => readdir(join(speech.dataDir, 'narration/stretches'));
  const before = (await lists()).length;
  // Waits for at least two new files, so some of this run is on the disk before the kill.
  await expect.poll(async () => (await lists()).length).toBeGreaterThan(before + 1);
  speech.process.kill('SIGKILL');
  await Promise.all([speech.ended, cutOff]);
  const next = await startSpeech({ dataDir: speech.dataDir });
  await speakAt(3600, next);
  // The new service can answer in time only if it finds the sentence from the killed run and the
  // one from before.
  expect((await hear(`${three}\n\n${one}`, next)).status).toBe(200);
});

test('whoever hangs up ends the work, and a chapter that fails costs no other', async () => {
  // Chapters count from 0 in conditions and events, so this is the second one, which the log below
  // calls "Chapter 2 of 3".
  const speech = await startSpeech({ conditions: { narration: { failingChapters: [1] } } });
  const spans = (text: string) => [{ voice_id: null, text, pause_ms_after: 0, speed: null }];
  const chapters = ['One is here.', 'Two is here.', 'Three is here.'].map((text) => ({
    title: '',
    spans: spans(text),
  }));
  const wish = { ...QUICK, chapters, format: 'm4b', metadata: { title: 'Story' } };
  // The listener leaves at the first finished chapter, which keeps the order on the list of
  // unfinished books.
  await makeBook(speech, '/longform/render', wish, ({ type }) => type === 'chapter');
  const { jobs } = await speech.json<{ jobs: { job_id: string }[] }>('/audiobook/jobs');
  expect(jobs).toMatchObject([{ type: 'story', title: 'Story', total_chapters: 3 }]);
  // At once, while the service is still letting go of the first one.
  await makeBook(speech, `/audiobook/resume/${jobs[0]!.job_id}`, {}, ({ type }) => type === 'chapter');
  // Nobody listens any more, so the service has to come to rest by itself.
  await expect.poll(async () => (await speech.json<{ busy: string[] }>('/system/activity')).busy).toEqual([]);

  const failed = await makeBook(speech, '/longform/render', wish);
  expect(ofType(failed, 'chapter_error')).toMatchObject([{ index: 1, reason: expect.any(String) }]);
  expect(failed.at(-1)).toMatchObject({ type: 'done', failed_chapters: [1] });
  // The failed chapter leaves no gap or empty entry in the file, and the other two are still
  // bound.
  expect((await probe(bookPath(speech.dataDir, failed.at(-1)!.output))).chapters).toHaveLength(2);
  expect(await (await speech.fetch('/system/logs')).text()).toMatch(/Chapter 2 of 3 of \S+ failed: /);
  await speech.post('/control', { conditions: {} }, 'PUT');
  // With the fault gone, the same order takes two chapters from the disk and has just the failed
  // one left to speak.
  expect((await makeBook(speech, '/longform/render', wish)).at(-1)).toMatchObject({ cached_chapters: 2 });
  expect(await speech.json('/audiobook/jobs')).toEqual({ jobs: [] });
});

test('chapters are planned and heard in advance, and wrong wishes are refused before the work begins', async () => {
  const speech = await startSpeech();
  const text = 'Intro.\n\n# One\n\nIt was late.';
  // The counts cover what is spoken, without headings: "Intro." has 6 characters, "It was late."
  // has 12.
  expect(await (await speech.post('/audiobook/plan', { text, default_voice: null })).json()).toEqual({
    chapters: [
      { title: 'Chapter 1', char_count: 6 },
      { title: 'One', char_count: 12 },
    ],
  });
  // The index counts from 0 and includes the chapter before the first heading, so 1 is "One".
  const preview = await speech.post('/audiobook/preview', { ...QUICK, text, chapter_index: 1 });
  const { title, output } = (await preview.json()) as { title: string; output: string };
  expect(title).toBe('One');
  const sound = await speech.fetch(`/audio/${encodeURIComponent(output)}`);
  expect(sound.headers.get('content-type')).toBe('audio/wav');
  const mp3 = await speech.post(
    '/stories/encode',
    formOf({ file: new File([await sound.arrayBuffer()], 'story.wav'), format: 'mp3', bitrate: '192k' }),
  );
  expect([mp3.status, mp3.headers.get('content-type')]).toEqual([200, 'audio/mpeg']);

  // Text with nothing to speak and an unknown language give 422, a voice that doesn't exist 404,
  // and a cover path outside the place for covers 409.
  for (const [wish, status] of [
    [{ text: ' # \n' }, 422],
    [{ text: '* * *' }, 422],
    [{ text, default_voice: 'gone' }, 404],
    [{ text, cover_path: '../../prefs.json' }, 409],
    [{ text, language: 'Klingon' }, 422],
  ] as const)
    expect((await speech.post('/audiobook', { ...QUICK, ...wish })).status).toBe(status);
  // A string in a Blob is written as UTF-8, so \x89 becomes two bytes and this isn't even the
  // start of a PNG.
  expect((await speech.post('/audiobook/cover', formOf({ cover: new Blob(['\x89PNG']) }))).status).toBe(415);
  // With latin1 each character stays one byte. The result has the PNG signature and a size of 5 ×
  // 5, so its kind is recognised, but it can't be drawn: 422 instead of 415.
  const damaged = new Blob([Buffer.from('\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x05\0\0\0\x05nothing', 'latin1')]);
  expect((await speech.post('/audiobook/cover', formOf({ cover: damaged }))).status).toBe(422);
  // Decoded, the name leads out of the folder for books; the answer is the same as for a file that
  // isn't there.
  expect((await speech.fetch('/audio/books%2F..%2Ftakes.json')).status).toBe(404);
});

test('a book whose file cannot be whole is no finished book', async () => {
  // With an empty PATH no ffmpeg is found. The order is refused at once, before time is spent on
  // speaking a book that can't be bound.
  const without = await startSpeech({ env: { PATH: '' } });
  const answer = await without.post('/audiobook', { ...QUICK, text: 'It was late.' });
  expect([answer.status, await answer.text()]).toEqual([409, expect.stringContaining('ffmpeg, which is missing')]);

  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-books-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // Binding gets just these two parts of a service, so no process has to run for it.
  const [library, scratch] = [new Library(folder), new Scratch(folder)];
  // Two seconds of silence: 96,000 bytes are 48,000 samples, which is the length given for each
  // chapter below.
  const sound = Buffer.alloc(96_000);
  const there = library.chapters.placeFor('there.wav');
  await writeFile(there, Buffer.concat([wavFrame(formatOf(16, 24_000), sound.length).header, sound]));
  // The second file is never written, as if it had vanished between speaking and binding.
  const chapters = [there, library.chapters.pathOf('gone.wav')].map((path) => ({
    title: '',
    paths: [path],
    length: 48_000,
  }));
  const binding = { format: 'mp3', loudness: 'off', details: {}, cover: undefined } as const;
  const { signal } = new AbortController();
  const bound = bindBook({ library, scratch } as Service, 'Half', binding, chapters, signal, () => {});
  await expect(bound).rejects.toThrow('could not be written');
  // A failed binding must not leave a file under the book's final name, where it would pass for a
  // finished one.
  expect(library.books.has('Half.mp3')).toBe(false);
});

test('a book that is begun takes the place of its earlier versions, not that of another volume', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-volumes-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const library = new Library(folder);
  // Puts an order on the list and gives back the ids of all unfinished books, the newest first.
  const begin = async (job_id: string, title: string, ...chapters: string[]) => {
    const entry = { job_id, type: 'audiobook', title, created_at: 0, chapters: chapters.join('\n') } as const;
    await library.begin(entry, {} as Order, () => false);
    return library.unfinished.map((book) => book.job_id);
  };
  expect(await begin('one', 'Volume 1', 'credits', 'a')).toEqual(['one']);
  // Shared opening credits alone don't make two titles the same book, so both volumes stay.
  expect(await begin('two', 'Volume 2', 'credits', 'b')).toEqual(['two', 'one']);
  // With the same title, one chapter in common is enough: the longer version replaces "two"
  // although its text was mended.
  expect(await begin('two-longer', 'Volume 2', 'credits', 'b-mended', 'c', 'd')).toEqual(['two-longer', 'one']);
  // Under a new title it takes more in common. Here all three chapters are known from
  // "two-longer", which gives way.
  expect(await begin('two-renamed', 'The Storm', 'credits', 'b-mended', 'c')).toEqual(['two-renamed', 'one']);
});

test('what nobody has used for long goes when there is too much, but nothing that an unfinished book needs', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-kept-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // Every file below has 10 bytes, so two of them fit within the limit, and files used in the last
  // two days are spared.
  const kept = new KeptFolder(folder, { bytes: 25, days: 2 });
  for (const [name, days] of Object.entries({ needed: 9, oldest: 8, older: 7, old: 6, fresh: 1 })) {
    await writeFile(kept.placeFor(name), '0123456789');
    const used = new Date(Date.now() - days * 86_400_000);
    await utimes(kept.pathOf(name), used, used);
  }
  // Starts at 50 bytes and takes the files unused for longest first: "oldest", "older" and "old"
  // go until 20 are left. "needed" is older still but protected by its name.
  await kept.tidy(new Set(['needed']));
  expect((await readdir(folder)).toSorted()).toEqual(['fresh', 'needed']);
  await writeFile(kept.placeFor('new'), '0123456789');
  // No longer protected, "needed" is the one to go, which brings 30 bytes down to 20.
  await kept.tidy(new Set());
  expect((await readdir(folder)).toSorted()).toEqual(['fresh', 'new']);
  await writeFile(kept.placeFor('newer'), '0123456789');
  await kept.tidy(new Set());
  // Again 30 bytes, but all three are younger than two days. Recent use outweighs the limit, so
  // nothing goes.
  expect(await readdir(folder)).toHaveLength(3);
});

test('the orders of a damaged list stay, and so does the sound that they may need', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-orders-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const job_id = randomUUID();
  const entry = { job_id, type: 'audiobook', title: 'Harbour', created_at: 0, chapters: 'a.wav' } as const;
  // Writes both the list and a file for the order, which is the state to be damaged next.
  await new Library(folder).begin(entry, {} as Order, () => false);
  const orders = () => readdir(join(folder, 'narration/orders'));
  // Broken off in the middle, as JSON that was not written to its end.
  await writeFile(join(folder, 'narration/unfinished.json'), '[{');
  // A new library has to read the list from the disk instead of remembering it.
  const damaged = new Library(folder);
  const sound = damaged.chapters.placeFor('a.wav');
  await writeFile(sound, '');
  await truncate(sound, 7 * 2 ** 30);
  await damaged.tidy();
  // The list reads as empty, but that doesn't prove that nothing is needed: neither the order nor
  // its chapter may be tidied away.
  expect([damaged.unfinished, await orders(), damaged.chapters.has('a.wav')]).toEqual([[], [`${job_id}.json`], true]);
});

test('a chapter that a broken disk has cut off or emptied is spoken anew', async () => {
  const speech = await startSpeech();
  const hear = async () => {
    const answer = await speech.post('/audiobook/preview', { ...QUICK, text: 'It was late.', chapter_index: 0 });
    const { output } = (await answer.json()) as { output: string };
    return join(speech.dataDir, 'narration', output);
  };
  const path = await hear();
  const whole = await readFile(path);
  // The first has a header that promises more sound than follows; the second has the right size
  // but no header at all, so checking the size alone would miss it.
  for (const damaged of [whole.subarray(0, whole.length / 2), Buffer.alloc(whole.length)]) {
    await writeFile(path, damaged);
    await hear();
    // The seed is fixed, so speaking anew gives the very same bytes, under the same name.
    expect((await readFile(path)).equals(whole)).toBe(true);
  }
});

test('a finished book stays, however large and old: a saved project may show it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-books-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const library = new Library(folder);
  const book = library.books.placeFor('Old.m4b');
  await writeFile(book, '');
  // Takes no room on the disk.
  await truncate(book, 50 * 2 ** 30);
  await utimes(book, 0, 0);
  // Size and age would both speak against the file if the limits for chapters held for books as
  // well.
  await library.tidy();
  expect(library.books.has('Old.m4b')).toBe(true);
});

test('the time left is told only once the speed shows', () => {
  // Only the clock that measures the pace is faked; other timers run on.
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const pace = new Pace(90_000);
  // Kept chapters move the progress on but say nothing about the speed, so they are counted apart
  // from spoken ones.
  pace.skip(10_000);
  pace.speak(400, 20);
  vi.advanceTimersByTime(10_000);
  // The first stretch just starts the measuring: there is nothing behind it yet to tell a speed
  // from.
  expect(pace.event()).not.toHaveProperty('eta_s');
  // Since the first stretch, 4000 characters and 200 s of sound took 10 s: 400 characters a second
  // and an rtf of 20. Left are 90,000 - 14,400 = 75,600, plus 10,000 for the file, and 85,600 /
  // 400 = 214 s. The fraction counts the file too: 14,400 / 100,000 = 0.144.
  pace.speak(4000, 200);
  // 400 characters a second, with what is left to speak and a ninth of the whole for the file.
  expect(pace.event()).toMatchObject({ fraction: expect.closeTo(0.144), rtf: 20, eta_s: 214 });
});
