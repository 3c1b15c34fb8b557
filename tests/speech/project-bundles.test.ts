/*
 * Starts services with data folders of their own, exports dubs, stories and books from one as a
 * zip and imports them into another. The outcome is judged by what the receiving service answers,
 * plays and keeps on disk. One test kills a service in the middle of an import and starts it again
 * on the same folder. The last one builds a small valid bundle, derives damaged ones from it or
 * packs faulty ones, and expects a refusal that leaves the folder as it was.
 */
import { createHash } from 'node:crypto';
import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { writeZip } from '#node/zip/write-zip.ts';
import { clipsOf, generate, type Line, takeIn } from '#tests/support/dub.ts';
import { makeFilm } from '#tests/support/film.ts';
import { makeBook } from '#tests/support/narration.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, onTestFinished, test } from 'vitest';

/**
 * The answer to an import. The dub tests read projectId, under which the project is already saved;
 * the story and book tests read project, whose draft is handed back in the answer. left_voices
 * holds the names of voices that did not come along.
 */
interface Imported {
  kind: string;
  title: string;
  projectId?: string;
  left_voices: string[];
  project?: { draft: Record<string, unknown> & { lines: { profileId: string | null }[] } };
}
/**
 * What the tests read of a saved dub. After an import dubJobId names the job on the receiving
 * service, which is also its folder in dub_jobs, so it has to be read from here and not taken from
 * the sender.
 */
interface Saved {
  state: { dubJobId: string; dubSegments: { text: string; profile_id: string }[] };
}

/**
 * Given fields replace whole entries: a test that passes lines loses the default line altogether,
 * not just the values it names.
 */
const draft = (fields: object = {}) => ({
  script: '',
  title: 'Harbour',
  cast: [{ id: 'n', name: 'Narrator', profileId: null }],
  lines: [{ id: '1', character: 'n', text: 'It left at nine.', profileId: null, speed: 1 }],
  ...fields,
});

async function exported(speech: Speech, body: Record<string, unknown>): Promise<Buffer> {
  const answer = await speech.post('/project-bundles/export', body);
  if (!answer.ok) throw new Error(await answer.text());
  return Buffer.from(await answer.arrayBuffer());
}

/**
 * Hands back the answer unchecked, since the refusal cases need its status; imported is the
 * variant that throws. With voices false the import still succeeds, but without the voices.
 */
const send = (speech: Speech, bundle: Uint8Array<ArrayBuffer> | Buffer, voices = true) =>
  speech.fetch(`/project-bundles/import?allow_voices=${voices}`, {
    method: 'POST',
    headers: { 'content-type': 'application/zip' },
    body: new Uint8Array(bundle),
  });

async function imported(...sent: Parameters<typeof send>): Promise<Imported> {
  const answer = await send(...sent);
  if (!answer.ok) throw new Error(await answer.text());
  return (await answer.json()) as Imported;
}

/** Of a folder that may not be there yet; of a file itself. */
const filesIn = async (path: string) => {
  // For a file readdir fails with ENOTDIR, and the single empty name makes join return the path
  // itself. Other errors count as an empty folder. The recursive listing names subfolders too, so
  // even an empty folder left behind is noticed.
  const files = await readdir(path, { recursive: true }).catch(({ code }: NodeJS.ErrnoException) =>
    code === 'ENOTDIR' ? [''] : [],
  );
  return files.map((name) => join(path, name));
};

/**
 * Sounds are compared by a digest of their bytes, so the slightest difference counts and a failure
 * prints two short strings.
 */
const soundOf = async (speech: Speech, path: string) => {
  const answer = await speech.fetch(path);
  expect(answer.status).toBe(200);
  return createHash('sha256')
    .update(Buffer.from(await answer.arrayBuffer()))
    .digest('hex');
};

/**
 * The voice is made from a description with a fixed seed, so no recording is needed. The id that
 * comes back is what lines and drafts refer to.
 */
async function designVoice(speech: Speech) {
  const fields = { name: 'Mara', kind: 'design', instruct: 'female, low pitch', seed: '7', language: 'English' };
  const answer = await speech.post('/profiles', formOf(fields));
  if (!answer.ok) throw new Error(await answer.text());
  return ((await answer.json()) as { id: string }).id;
}

test('a dub sounds the same on another computer, and speaks on with the same voice', async () => {
  const [home, away] = await Promise.all([startSpeech(), startSpeech()]);
  const mara = await designVoice(home);
  const { film } = await makeFilm(home, [['alba', 'The boat leaves at nine.']]);
  const { id, lines } = await takeIn(home, film);
  // The line gets the designed voice instead of the speaker in the film, so that the bundle has a
  // profile to carry, and the import without voices has one to leave out.
  const spoken = lines.map((line) => ({ ...line, text: 'El barco sale a las nueve.', profile_id: mara }));
  await generate(home, id, spoken);
  const state = { dubJobId: id, dubSegments: spoken };
  const { id: project_id } = (await (await home.post('/projects', { name: 'Boat', duration: 3, state })).json()) as {
    id: string;
  };
  await home.post(`/glossary/${id}`, { source: 'boat', target: 'barco', note: 'never "bote"', target_lang: 'es' });
  const bundle = await exported(home, { kind: 'dub', project_id });
  const { projectId } = await imported(away, bundle);
  const saved = await away.json<Saved>(`/projects/${projectId}`);
  const job = saved.state.dubJobId;
  expect(saved.state.dubSegments[0]).toMatchObject({ text: 'El barco sale a las nueve.', profile_id: mara });
  const terms = await home.json<unknown[]>(`/glossary/${id}`);
  // The length is compared as well, because two empty glossaries would also be equal.
  expect([terms.length, await away.json(`/glossary/${job}`)]).toEqual([1, terms]);
  const dubbed = (speech: Speech, name: string) =>
    soundOf(speech, `/dub/download-audio/${name}?lang=es&preserve_bg=true`);
  const original = await dubbed(home, id);
  // The test has not asked the second service to speak yet, so this sound has to come out of the
  // bundle.
  expect(await dubbed(away, job)).toBe(original);
  // Spoken once more, the line has the same voice.
  for (const [speech, name] of [
    [home, id],
    [away, job],
  ] as const)
    await generate(speech, name, spoken, { regen_only: ['1'] });
  expect(await dubbed(away, job)).toBe(await dubbed(home, id));

  // Who may not bring the voice along has the sound, and for what comes the film's own speaker.
  const stranger = await startSpeech();
  const { projectId: mute, left_voices: left } = await imported(stranger, bundle, false);
  expect(left).toEqual(['Mara']);
  const { state: theirs } = await stranger.json<Saved>(`/projects/${mute}`);
  expect(theirs.dubSegments[0]!.profile_id).toBe('auto:speaker_1');
  expect(await dubbed(stranger, theirs.dubJobId)).toBe(original);

  // What was spoken may be gone: the film and its lines still go along.
  await rm(join(home.dataDir, 'dub_jobs', id, 'clips'), { recursive: true });
  const silent = await exported(home, { kind: 'dub', project_id });
  // The smaller size shows that the clips are really missing from this bundle, and that the export
  // did not fail for want of them.
  expect(silent.length).toBeLessThan(bundle.length);
});

test('of a dub from another computer only the changed line is spoken anew, by the same kind of voice', async () => {
  const [home, away] = await Promise.all([startSpeech(), startSpeech()]);
  const { film } = await makeFilm(home, [
    ['alba', 'El barco sale a las nueve.'],
    ['Bruno', 'Entonces nos quedamos.'],
  ]);
  const { id, lines } = await takeIn(home, film);
  const english = { language: 'English', language_code: 'en' };
  // The voices are auto:speaker_1 and auto:speaker_2, which refer to the speakers of the film, so
  // no profile has to travel with this dub.
  const [one, two] = ['The boat leaves at nine.', 'Then we stay.'].map((text, i) => ({
    ...lines[i]!,
    text,
    profile_id: `auto:speaker_${i + 1}`,
  })) as [Line, Line];
  await generate(home, id, [one, two], english);
  const state = { dubJobId: id, dubSegments: [one, two] };
  const saved = await home.post('/projects', { name: 'Boat', duration: 3, state });
  const { id: project_id } = (await saved.json()) as { id: string };
  const bundle = await exported(home, { kind: 'dub', project_id });
  // Earlier versions left out how English was spoken.
  const track = join(home.dataDir, 'dub_jobs', id, 'track-en.json');
  await writeFile(track, (await readFile(track, 'utf8')).replace('"recorded":true,', ''));
  const older = await exported(home, { kind: 'dub', project_id });
  // replace leaves a text without a match as it is and says nothing. The smaller bundle proves
  // that the field was there and is now gone.
  expect(older.length).toBeLessThan(bundle.length);

  const edited = [one, { ...two, text: 'Then we stay here.' }];
  await generate(home, id, edited, english);
  // The names of the clips at home after the second line was edited. The other service has to
  // arrive at the same names from either bundle.
  const wanted = [...(await clipsOf(home, id)).keys()].toSorted();
  for (const sent of [bundle, older]) {
    const { projectId } = await imported(away, sent);
    const job = (await away.json<Saved>(`/projects/${projectId}`)).state.dubJobId;
    const clips = join(away.dataDir, 'dub_jobs', job, 'clips');
    // Modification times tell a clip that was left alone from one written anew, even if the path
    // is the same.
    const timesOf = async () =>
      new Map(
        await Promise.all((await filesIn(clips)).map(async (path) => [path, (await stat(path)).mtimeMs] as const)),
      );
    const before = await timesOf();
    await generate(away, job, edited, english);
    expect([...(await clipsOf(away, job)).keys()].toSorted()).toEqual(wanted);
    // Of two clips exactly one must keep its path and time. Had both lines been spoken anew, none
    // would be left here; had neither, there would be two.
    const kept = [...(await timesOf())].filter(([path, time]) => before.get(path) === time);
    expect(kept).toHaveLength(1);
  }
}, 120_000);

test('an import that the end of the service has cut off leaves nothing', async () => {
  const home = await startSpeech();
  const mara = await designVoice(home);
  const { film } = await makeFilm(home, [['alba', 'The boat leaves at nine.']]);
  const { id, lines } = await takeIn(home, film);
  const state = { dubJobId: id, dubSegments: lines.map((line) => ({ ...line, profile_id: mara })) };
  const saved = await home.post('/projects', { name: 'Boat', duration: 3, state });
  const { id: project_id } = (await saved.json()) as { id: string };
  const bundle = await exported(home, { kind: 'dub', project_id });

  const broken = await startSpeech();
  // Not awaited, because the import has to be running while its folder is watched. The request
  // breaks off when the service is killed, and the empty catch keeps that from surfacing as an
  // unhandled rejection.
  void send(broken, bundle).catch(() => {});
  const films = () => filesIn(join(broken.dataDir, 'dub_jobs'));
  // The kill has to fall between the first file and the end of the import, hence the short
  // interval of 5 milliseconds.
  await expect.poll(films, { interval: 5 }).not.toEqual([]);
  // SIGKILL cannot be caught, so the process gets no chance to tidy up. Whatever is cleaned away
  // must be the work of the next start.
  broken.process.kill('SIGKILL');
  // Without this wait two processes could be using the same data folder at once.
  await broken.ended;
  const next = await startSpeech({ dataDir: broken.dataDir });
  const notes = async () => (await readdir(next.dataDir)).filter((name) => name.startsWith('half-import'));
  // The cleaning may still be going on when the service answers. Once the half-import entries are
  // gone, the films and profiles can be checked without polling.
  await expect.poll(notes).toEqual([]);
  expect(await films()).toEqual([]);
  // One profile is there although nothing of the import may remain, so it is not Mara from the
  // bundle.
  expect(await next.json<unknown[]>('/profiles')).toHaveLength(1);
});

test('a story and a book bring their sound, cover and voices', async () => {
  const [home, away] = await Promise.all([startSpeech(), startSpeech()]);
  const mara = await designVoice(home);
  const events = await makeBook(home, '/audiobook', {
    text: 'It left at nine.',
    default_voice: mara,
    num_step: 1,
    format: 'mp3',
  });
  // The last event of the book names the finished file.
  const { output } = events.at(-1)!;
  // The second round sends the same voice to the same service again. The check after the loop
  // expects Mara there once, not twice.
  for (const kind of ['stories', 'audiobook']) {
    const lines = [{ id: '1', character: 'n', text: 'It left at nine.', profileId: mara }];
    const project = { id: 'own', name: 'Harbour', mode: kind, draft: draft({ lines, output, voice: mara }) };
    const bundle = await exported(home, { kind, project });
    const { title, project: given } = await imported(away, bundle);
    // The id of the voice is the same after the import, so the draft and its lines still point to
    // it.
    expect([title, given!.draft['voice'], given!.draft.lines[0]!.profileId]).toEqual(['Harbour', mara, mara]);
    const heard = (speech: Speech, file: unknown) => soundOf(speech, `/audio/${encodeURIComponent(String(file))}`);
    const there = String(given!.draft['output']);
    expect(await heard(away, there)).toBe(await heard(home, output));
    // Whoever has no use for it any more can have the sound removed, but none that was made here.
    const [, folder, name] = there.split('/');
    const remove = async (id: string) => (await away.fetch(`/longform/imported/${id}`, { method: 'DELETE' })).status;
    // The output is a path with the import's folder second and the file third. Asking by the file
    // name removes nothing and gives 404; asking by the folder gives 200. The order matters, as
    // the 404 has to come while the sound is still there.
    expect([await remove(name!), await remove(folder!)]).toEqual([404, 200]);
    expect(await filesIn(join(away.dataDir, 'outputs', 'books'))).toEqual([]);
  }
  const voices = await away.json<{ id: string; name: string }[]>('/profiles');
  expect(voices.filter(({ name }) => name === 'Mara')).toHaveLength(1);
  const bundle = await exported(home, { kind: 'stories', project: { name: 'H', draft: draft({ voice: mara }) } });
  const stranger = await startSpeech();
  // A voice that may not come along is emptied in the draft, so that it does not point to a
  // profile the service lacks.
  expect((await imported(stranger, bundle, false)).project!.draft['voice']).toBeNull();
  const lines = [{ id: '1', text: 'Go.', speed: 2.5 }];
  // 17 characters repeated 500,000 times make 8.5 million, and the draft holds them three times. A
  // text this long must arrive whole, whereas the title of 400 characters is cut to 300.
  const script = 'It left at nine. '.repeat(5e5);
  const novel = draft({ lines, script, importText: script, outputScript: script });
  const long = await exported(home, { kind: 'stories', project: { name: 'H'.repeat(400), draft: novel } });
  const { title, project } = await imported(stranger, long);
  expect([title.length, project!.draft['script'] === script]).toEqual([300, true]);
  expect(await stranger.json<unknown[]>('/profiles')).toHaveLength(1);
});

/** A grey square. */
const PICTURE = 'iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAAAAABX3VL4AAAADklEQVR4nGNoaGBoaAAABgYCASzBUNcAAAAASUVORK5CYII=';

/** What is on the disk, but for the files that any call leaves for a moment. */
const kept = async ({ dataDir }: Speech) => {
  // The names are sorted because readdir promises no order and the lists are compared entry by
  // entry.
  const names = (await readdir(dataDir)).filter((name) => !/^(scratch|error_journal|models)/.test(name));
  return (await Promise.all(names.map((name) => filesIn(join(dataDir, name))))).flat().toSorted();
};

test('a bundle that was cut, changed or made to harm is refused with its reason, and leaves nothing', async () => {
  const speech = await startSpeech();
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-bundles-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // An object cannot hold a name twice, so further entries come as pairs in more. A Buffer is
  // written as it is, anything else as JSON. On disk each content is named by its position, so a
  // name like ../../outside.json gets into the archive without ever being used as a path here.
  const zip = async (files: Record<string, unknown>, ...more: [name: string, content: unknown][]) => {
    const entries = [];
    for (const [name, content] of [...Object.entries(files), ...more]) {
      const path = join(folder, String(entries.length));
      await writeFile(path, Buffer.isBuffer(content) ? content : JSON.stringify(content));
      entries.push({ name, path });
    }
    const to = join(folder, 'bundle.zip');
    await writeZip(to, entries, new AbortController().signal);
    // Calls share the folder and overwrite bundle.zip, so they must run one after another, with
    // the bytes read before the next begins.
    return readFile(to);
  };
  const about = (fields: object = {}) => ({
    ondrelle_project: 1,
    kind: 'stories',
    title: 'Tale',
    draft: draft(),
    ...fields,
  });
  // Takes the closing brace off and adds a field as raw text, so deep or very long arrays need not
  // be built as objects first.
  const withMore = (json: string) => Buffer.from(`${JSON.stringify(about()).slice(0, -1)},"more":${json}}`);
  const sound = await zip({ 'project.json': about() });
  // Edits a copy, as sound is needed whole by the other cases and by the import at the end.
  const changed = (edit: (bundle: Buffer) => void) => {
    const copy = Buffer.from(sound);
    edit(copy);
    return copy;
  };
  // The end record of a zip without a comment has 22 bytes and holds the directory's offset at
  // byte 16, thus 6 bytes before the end. The number of entries is at byte 10, thus 12 before the
  // end. Within a directory entry the packing method is at byte 10, where 8 means deflate.
  const directory = sound.readUInt32LE(sound.length - 6);
  // Fields replace whole entries here too, so a case with its own project has to bring the
  // duration again.
  const dub = (fields: object) =>
    about({ kind: 'dub', project: { state: { dubSegments: [] }, duration: 1 }, notes: {}, ...fields });
  const film = { name: 'film.mp4', ending: '.mp4' };
  // A track whose one line is complete. The given fields are spread last, so { end: 1e12 }
  // replaces the end of 1 and leaves the rest valid.
  const track = (line: object) => ({
    'track-es.json': {
      code: 'es',
      language: 'Spanish',
      timing: 'concise',
      lines: [{ id: '1', start: 0, end: 1, text: 'a', gain: 1, hash: 'h', ...line }],
    },
  });
  // Each case is meant to break one thing and keep the rest in order. Writing Tail over Tale, for
  // example, changes no length, so the sizes still agree and the checksum has to reveal it.
  const cases: Record<string, Buffer> = {
    'no archive': Buffer.from('hello'),
    'cut off': sound.subarray(0, sound.length - 40),
    'cut at its start': sound.subarray(10),
    'something behind it': Buffer.concat([sound, Buffer.from('more')]),
    'another content': changed((copy) => copy.write('Tail', copy.indexOf('Tale'))),
    'a size beyond the file': changed((copy) => {
      // The packed size is at byte 20 of the directory entry and the unpacked size at byte 24.
      // Both now claim 2 GiB, in a file that holds far less.
      copy.writeUInt32LE(2 ** 31, directory + 20);
      copy.writeUInt32LE(2 ** 31, directory + 24);
    }),
    'packed so that it grows': changed((copy) => copy.writeUInt16LE(8, directory + 10)),
    'more files than it has': changed((copy) => copy.writeUInt16LE(9, copy.length - 12)),
    'a path that leads out': await zip({ 'project.json': about(), '../../outside.json': {} }),
    'an absolute path': await zip({ 'project.json': about(), '/tmp/outside.json': {} }),
    'a file twice': await zip({ 'project.json': about() }, ['project.json', about()]),
    'a file that nobody speaks of': await zip({
      'project.json': about(),
      [`clips/${'a'.repeat(20)}.wav`]: Buffer.from('x'),
    }),
    'no project': await zip({ 'cover.jpg': Buffer.from('x') }),
    'no JSON': await zip({ 'project.json': Buffer.from('{') }),
    'a newer version': await zip({ 'project.json': about({ ondrelle_project: 2 }) }),
    'an unknown kind': await zip({ 'project.json': about({ kind: 'program' }) }),
    'a wrong type': await zip({ 'project.json': about({ draft: draft({ lines: [{ id: 1, text: {} }] }) }) }),
    'a speed beyond all measure': await zip({ 'project.json': about({ draft: draft({ globalSpeed: 900 }) }) }),
    'brackets within brackets': await zip({ 'project.json': withMore('['.repeat(100) + ']'.repeat(100)) }),
    'brackets by the million': await zip({ 'project.json': withMore(`[${'[],'.repeat(3e6)}0]`) }),
    'a cover that is none': await zip({ 'project.json': about(), 'cover.jpg': Buffer.from('GIF89a') }),
    'a book that is none': await zip({ 'project.json': about(), 'book.mp3': Buffer.from('#!/bin/sh') }),
    'a voice that is none': await zip({
      'project.json': about({ draft: draft({ voice: 'aaaaaaaa' }) }),
      'voices/aaaaaaaa.json': { ondrelle_voice: 1, profile: { name: 'X', voice: '../../x' } },
    }),
    'a cover beside a voice that is none': await zip({
      'project.json': about({ draft: draft({ voice: 'aaaaaaaa' }) }),
      'cover.jpg': Buffer.from(PICTURE, 'base64'),
      'voices/aaaaaaaa.json': {},
    }),
    'a dub whose line has a wrong type': await zip({
      'project.json': dub({
        project: { state: { dubSegments: [{ id: '1', start: 0, end: 1, text: '', profile_id: 7 }] }, duration: 1 },
      }),
    }),
    'a film that is none': await zip({
      'project.json': dub({ film }),
      'film.mp4': Buffer.from('#EXTM3U\n/etc/passwd'),
    }),
    'a film with a path': await zip({ 'project.json': dub({ film: { ...film, ending: '/../../x' } }) }),
    'a note with a path': await zip({ 'project.json': dub({ film, notes: { '../dub.json': {} } }) }),
    'a term that is none': await zip({ 'project.json': dub({ film, notes: { 'glossary.json': [{ source: {} }] } }) }),
    'a clip with a path': await zip({ 'project.json': dub({ film, notes: track({ clip: '../../voices/x' }) }) }),
    'a line that never ends': await zip({ 'project.json': dub({ film, notes: track({ end: 1e12 }) }) }),
  };
  // Compared after each case and not just at the end, so a leftover is reported under the name of
  // the bundle that caused it.
  const before = await kept(speech);
  for (const [name, bundle] of Object.entries(cases)) {
    const answer = await send(speech, bundle);
    const { detail } = (await answer.json()) as { detail: unknown };
    // Either status will do, but a reason in words has to come with it. The message carries the
    // name of the case, as all of them run in one test.
    expect([answer.status, typeof detail], `${name}: ${JSON.stringify(detail)}`).toEqual([
      expect.toSatisfy((status: number) => [415, 422].includes(status)),
      'string',
    ]);
    expect(await kept(speech), name).toEqual(before);
  }
  // The bundle the damaged copies were made from is accepted, so it was the damage that got them
  // refused, and the service still works after all of them.
  expect((await imported(speech, sound)).title).toBe('Tale');
});
