/*
 * These tests start a speech service and use it over HTTP as a client would, from finding a voice
 * to owning it. A ready-made, shared, uploaded or downloaded voice is asked for first; where it is
 * turned into a profile, the answer's id leads to the saved profile or its sound, which is then
 * checked. Films and sounds to upload are made on the spot with ffmpeg, and a small script takes
 * the place of the download program, so nothing is fetched from the web. Each test starts its own
 * service, so none sees the profiles of another.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { formatOf, readWav, wavFrame } from '#speech/sound/wav.ts';
import { CATEGORIES } from '#shared/utils/voice-attributes.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, onTestFinished, test } from 'vitest';

/**
 * The total counts all matches, while the items hold only the page that was asked for.
 */
interface Page<T = { id: string; name: string; instruct: string }> {
  items: T[];
  offset: number;
  total: number;
}
/**
 * Only the fields that the tests look at. The details of a design arrive as JSON text within the
 * JSON, so they need parsing a second time.
 */
interface Profile {
  id: string;
  name: string;
  kind: string;
  seed: number | null;
  language: string;
  vd_states: string | null;
  ref_text: string | null;
}

/**
 * The status is not looked at: a refusal is returned as if it were the wanted answer and shows
 * only in the expectations that follow.
 */
const postJson = async <T>(speech: Speech, path: string) => (await (await speech.post(path, {})).json()) as T;
const soundOf = async (speech: Speech, path: string) =>
  readWav(Buffer.from(await (await speech.fetch(path)).arrayBuffer()));
/**
 * Gives undefined for an unknown id, so a profile that was not saved fails in the comparison.
 */
const profileOf = async (speech: Speech, id: string) =>
  (await speech.json<Profile[]>('/profiles')).find((profile) => profile.id === id);

test('thousands of ready-made voices can be searched, heard, and saved once each', async () => {
  const speech = await startSpeech();
  const list = (query = '') => speech.json<Page>(`/archetypes?${query}`);
  // Empty filters must count as no filter at all, or the total, which also ends the loop below,
  // would be too small.
  const { total, items } = await list('q=&use_case=&offset=0&limit=60');
  expect([total > 2000, items.length]).toEqual([true, 60]);
  const everyone: string[] = [];
  // A total of 2300, for example, takes five requests, with offsets from 0 to 2000.
  for (let offset = 0; offset < total; offset += 500)
    everyone.push(...(await list(`offset=${offset}&limit=500`)).items.map(({ id }) => id));
  // An id that came twice would count once in the set, so this finds both overlaps and gaps
  // between pages.
  expect(new Set(everyone).size).toBe(total);
  const found = await list('accent=british+accent&gender=male&lang=English&q=midnight');
  // Without this, a search that finds nothing would pass, as the loop would have nothing to check.
  expect(found.total).toBeGreaterThan(0);
  for (const { name, instruct } of found.items) {
    expect(name).toContain('Midnight');
    expect(instruct).toMatch(/^male.*british accent/);
  }
  // Each value but the first of its category must find at least one voice, so that no choice leads
  // to an empty list. The query is also the message, which tells which one failed.
  for (const query of [
    ...Object.entries({ age: 'Age', pitch: 'Pitch', accent: 'EnglishAccent' } as const).flatMap(([facet, category]) =>
      CATEGORIES[category].slice(1).map((value) => `${facet}=${encodeURIComponent(value)}`),
    ),
    'whisper=true',
    'lang=Korean',
  ])
    expect((await list(query)).total, query).toBeGreaterThan(0);

  // As it is written in another language than the page's; "female" holds "male", too.
  for (const [sought, details] of [
    ['flüsternde alte Frau', /^female, elderly.*whisper/],
    ['male', /^male/],
  ] as const) {
    const voices = await list(`q=${encodeURIComponent(sought)}&limit=500`);
    expect(voices.total, sought).toBeGreaterThan(0);
    for (const { instruct } of voices.items) expect(instruct).toMatch(details);
  }

  const { id, name } = items[0]!;
  expect((await soundOf(speech, `/archetypes/${id}/preview?local=true`))?.length).toBeGreaterThan(24_000);
  const use = () => postJson<{ profile_id: string }>(speech, `/archetypes/${id}/use`);
  // Three requests at once must agree on one profile, which a check followed by a separate save
  // could miss. The fourth comes after the profile exists.
  const [{ profile_id }, ...again] = await Promise.all([use(), use(), use()]);
  for (const answer of [...again, await use()]) expect(answer).toEqual({ profile_id, name });
  const saved = await profileOf(speech, profile_id);
  expect(saved).toMatchObject({ name, kind: 'design', seed: expect.any(Number), language: expect.any(String) });
  // Arrays are compared in order, so the saved details must have the categories' order, too.
  expect(Object.keys(JSON.parse(saved?.vd_states ?? '') as object)).toEqual(Object.keys(CATEGORIES));
});

test('a description sets the details that it tells', async () => {
  const speech = await startSpeech();
  // Each case holds a description, the details it must set and the words that are handed back as
  // not understood. In the second, "45-year-old" gives middle-aged and "very deep" a very low
  // pitch, and only "my" is left over.
  const cases: [string, Record<string, string>, string[]][] = [
    [
      'A calm older woman with a low, warm voice',
      { Gender: 'female', Age: 'elderly', Pitch: 'low pitch' },
      ['calm', 'warm'],
    ],
    [
      'My 45-year-old uncle, very deep, British',
      { Gender: 'male', Age: 'middle-aged', Pitch: 'very low pitch' },
      ['my'],
    ],
    ['Ein junger Mann mit hoher Stimme', { Gender: 'male', Age: 'young adult', Pitch: 'high pitch' }, []],
    [
      'Eine ältere Frau mit sehr tiefer Stimme und britischem Akzent, nicht schrill',
      { Gender: 'female', Age: 'elderly', Pitch: 'very low pitch', EnglishAccent: 'british accent' },
      ['nicht schrill'],
    ],
    ['Ein Junge, der flüstert', { Gender: 'male', Age: 'child', Style: 'whisper' }, []],
    ['Eine junge, helle Stimme', { Gender: 'Auto', Age: 'young adult', Pitch: 'high pitch' }, []],
    ['A woman, not old, no whisper', { Gender: 'female', Age: 'Auto', Style: 'Auto' }, ['not old', 'no whisper']],
    [
      "He isn't very old or shrill but deep, and doesn't hurry and whispers",
      { Gender: 'male', Age: 'Auto', Pitch: 'low pitch', Style: 'whisper' },
      ['isn’t very old or shrill', 'doesn’t hurry'],
    ],
    [
      'امرأة متقدمة في السن، بصوتٍ عميق جدًّا ولكنة بريطانية',
      { Gender: 'female', Age: 'elderly', Pitch: 'very low pitch', EnglishAccent: 'british accent' },
      [],
    ],
    ['purple', {}, ['purple']],
  ];
  for (const [description, attrs, unmatched] of cases) {
    const answer = await (await speech.post('/design/describe', { description })).json();
    // Details that a case does not name may have any value, but the leftover words must match in
    // number and order. What is negated sets nothing and is handed back whole: "isn’t very old or
    // shrill" ends at "but", so "deep" still lowers the pitch. The apostrophe comes back as a
    // curly one.
    expect(answer, description).toMatchObject({ attrs, unmatched });
  }
});

test('shared voices become own ones: designs as designs, recordings with their clip and its words', async () => {
  const speech = await startSpeech({ conditions: { submitUrl: 'http://127.0.0.1/form' } });
  type Item = { id: string; type: string; name: string; audio?: { ref_text: string } };
  const { items } = await speech.json<Page<Item>>('/community/items?offset=0&limit=100&pack=stories');
  // The pack must hold at least one item of each type, or the lookup below gives undefined and the
  // test throws.
  for (const type of ['preset', 'voice']) {
    const item = items.find((one) => one.type === type)!;
    const { profile_id } = await postJson<{ profile_id: string }>(
      speech,
      `/community/items/${item.id}/use?name=${encodeURIComponent(item.name)}`,
    );
    const saved = await profileOf(speech, profile_id);
    // A preset has no audio, so its profile must have null for the words, not an empty text or a
    // missing field.
    expect(saved).toMatchObject({
      name: item.name,
      kind: type === 'voice' ? 'clone' : 'design',
      ref_text: item.audio?.ref_text ?? null,
    });
    if (type === 'voice') expect(await soundOf(speech, `/profiles/${profile_id}/audio`)).toBeDefined();
  }
  expect(await speech.json('/community/submit-url?type=voice')).toEqual({ url: 'http://127.0.0.1/form' });
});

test('the sound of a film becomes a voice; what holds no speech or is too long says so', async () => {
  const speech = await startSpeech();
  // The service speaks the sentence itself, so the film holds real speech without a recording
  // being kept for it.
  const take = await (await speech.post('/generate', formOf({ text: 'I was in the film all along.' }))).blob();
  const folder = speech.dataDir;
  // The promise rejects when ffmpeg fails, so a broken fixture stops the test here and is not
  // mistaken for a refusal by the service.
  const run = (...args: string[]) => promisify(execFile)('ffmpeg', ['-v', 'error', '-y', ...args]);
  await writeFile(join(folder, 'take.wav'), Buffer.from(await take.arrayBuffer()));
  const film = join(folder, 'film.webm');
  const picture = ['-f', 'lavfi', '-i', 'color=s=64x64:d=2'];
  // The shorter stream ends the film, so it lasts no longer than the two seconds of picture.
  await run(...picture, '-i', join(folder, 'take.wav'), '-shortest', film);
  const mute = join(folder, 'mute.webm');
  await run(...picture, mute);
  const long = join(folder, 'long.wav');
  await run('-f', 'lavfi', '-i', 'sine=d=80:r=8000', long);
  const silent = join(folder, 'silent.wav');
  // This source is endless; the limit of three seconds is what lets ffmpeg finish.
  await run('-f', 'lavfi', '-i', 'anullsrc=r=8000', '-t', '3', silent);
  // Whatever the file, it is sent under the same film name, so the name tells nothing about the
  // content. Without its ending, it becomes the name of the entry.
  const add = async (path: string) =>
    speech.post(
      '/gallery/upload',
      formOf({ audio: new File([await readFile(path)], 'My film.webm'), category: 'import' }),
    );
  const save = (id: string) => speech.post(`/gallery/voices/${id}/save-as-profile?profile_name=Me`, {});

  expect((await add(film)).status).toBe(200);
  const [entry] = await speech.json<{ id: string; name: string; duration: number }[]>('/gallery/voices');
  expect(entry).toMatchObject({ name: 'My film', duration: expect.any(Number) });
  const { profile_id } = (await (await save(entry!.id)).json()) as { profile_id: string };
  // The entry is removed before the sound is fetched, which proves that the profile keeps a sound
  // of its own.
  expect((await speech.fetch(`/gallery/voices/${entry!.id}`, { method: 'DELETE' })).status).toBe(200);
  expect((await soundOf(speech, `/profiles/${profile_id}/audio`))?.length).toBeGreaterThan(24_000);

  // A film without sound is refused at the upload already. The long and the silent sound are taken
  // in and refused only when they are to become a profile.
  expect(await (await add(mute)).json()).toMatchObject({ detail: expect.stringContaining('no audio track') });
  for (const [path, sentence] of [
    [long, 'Trim it'],
    [silent, 'Nobody speaks'],
  ] as const) {
    const { id } = (await (await add(path)).json()) as { id: string };
    expect(await (await save(id)).json()).toMatchObject({ detail: expect.stringContaining(sentence) });
  }
});

test('links and searches go through the program that knows the sites, and say so where it is missing', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-links-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  // The real one would go to the web.
  const env = { PATH: folder, HTTPS_PROXY: 'http://proxy.invalid:8080' };
  // The search path holds nothing but the new folder, which is still empty, so the program is
  // missing until the script is written there.
  const speech = await startSpeech({ env });
  const download = (link: string) =>
    speech.post(
      `/gallery/download?video_url=${encodeURIComponent(link)}&start_time=0&duration=15&character_name=Clip`,
      {},
    );
  // This has to come before the script exists. The same service must find it afterwards, so it may
  // not remember that it was missing.
  expect(await (await download('https://example.org/film')).json()).toMatchObject({
    detail: expect.stringContaining('Install it, or upload the file'),
  });
  // At two bytes a sample and 8000 samples a second, these 32,000 bytes last two seconds, the
  // duration expected below although 15 were asked for.
  const samples = Buffer.alloc(16_000 * 2);
  const { header } = wavFrame(formatOf(16, 8000), samples.length);
  await writeFile(join(folder, 'sound.wav'), Buffer.concat([header, samples]));
  // The interpreter is given by its full path because the search path does not lead to it. The
  // doubled backslashes leave an escape in the script; a real line break would end its quoted
  // strings. Throwing after the message makes the script exit with a failure.
  await writeFile(
    join(folder, 'yt-dlp'),
    `#!${process.execPath}
const { appendFileSync, copyFileSync } = require('node:fs');
const asked = process.argv.slice(2);
const wanted = asked.at(-1);
appendFileSync(__dirname + '/asked', process.env.https_proxy + ' ' + asked.join(' ') + '\\n');
if (wanted.startsWith('ytsearch')) console.log('{"id":"a1","title":"Sea","duration":61.0}\\n{"id":"b2"}');
else if (wanted.includes('broken')) throw console.error('ERROR: This film is gone');
else copyFileSync(__dirname + '/sound.wav', asked[asked.indexOf('--output') + 1]);
`,
    { mode: 0o755 },
  );
  // The query looks like an option, so it must reach the program as part of the search term, after
  // the "--". The second result has neither title nor duration: its id serves as the title, and
  // the duration stays empty.
  const search = await speech.post('/gallery/search/youtube?query=--exec+evil&category=import&max_results=10', {});
  expect(await search.json()).toEqual({
    results: [
      { video_id: 'a1', title: 'Sea', duration: '61' },
      { video_id: 'b2', title: 'b2', duration: '' },
    ],
  });
  expect(await (await download('https://example.org/film')).json()).toMatchObject({ name: 'Clip', duration: 2 });
  expect(await (await download('https://example.org/broken')).json()).toMatchObject({
    detail: expect.stringContaining('This film is gone'),
  });
  // A link that is not of the web is refused before the program is started, as the log below
  // shows.
  expect((await download('file:///etc/passwd')).status).toBe(422);
  // Exactly three calls, in order: neither the download before the script existed nor the file
  // link appears. The proxy was set in capitals but is logged from the lower-case variable, so the
  // service must pass it on under that name.
  expect((await readFile(join(folder, 'asked'), 'utf8')).trim().split('\n')).toEqual([
    expect.stringMatching(/^http:\/\/proxy.invalid:8080 .* -- ytsearch10:--exec evil$/),
    expect.stringMatching(/ -- https:\/\/example.org\/film$/),
    expect.stringMatching(/ -- https:\/\/example.org\/broken$/),
  ]);
});
