/*
 * Tries out voice profiles, mostly over HTTP: a test sends clips, pictures, takes and consents to
 * a running service and then reads back the profile list, the sound or the voices folder. Speech
 * from /generate serves as the recordings, and its instruct field decides who seems to speak. One
 * test drives the Voices store directly, because it needs control over which change comes first.
 * Others alter files on disk behind the service's back to imitate loss or damage.
 */
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdtemp, readdir, readFile, rm, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pictureSize } from '#shared/utils/picture-size.ts';
import { formatOf, readWav, wavFrame } from '#speech/sound/wav.ts';
import { newProfile, Voices } from '#speech/studio/voices.ts';
import { savedAs } from '#tests/support/recording.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, onTestFinished, test } from 'vitest';

interface Profile {
  id: string;
  name: string;
  audio_url: string | null;
  image_url: string | null;
  ref_audio_path: string | null;
}

/**
 * Stops the test at once unless the service answers 200, so that later steps don't work with a
 * profile that was never made.
 */
const save = async (speech: Speech, fields: Record<string, string | Blob>) => {
  const answer = await speech.post('/profiles', formOf(fields));
  expect(answer.status).toBe(200);
  return (await answer.json()) as Profile;
};
const readNotes = (sound: ArrayBuffer) => readWav(new Uint8Array(sound))?.notes;
/**
 * Looks the profile up in the full list, so a deleted or unknown one gives undefined instead of an
 * error status.
 */
const find = async (speech: Speech, id: string) =>
  (await speech.json<Profile[]>('/profiles')).find((profile) => profile.id === id);

test('a designed voice introduces itself when somebody first listens, to all of them alike', async () => {
  const speech = await startSpeech();
  const { id, ref_audio_path } = await save(speech, { name: 'Nora', kind: 'design', instruct: 'female', seed: '4' });
  // Saving a design records nothing yet; the clip comes with the first listening.
  expect(ref_audio_path).toBeNull();
  const listen = async () => Buffer.from(await (await speech.fetch(`/profiles/${id}/audio`)).arrayBuffer());
  // Both requests start while the profile has no clip, so the service has to cope with two first
  // listeners at the same time.
  const [first, second] = await Promise.all([listen(), listen()]);
  for (const sound of [first, second]) expect(readWav(sound)?.length).toBeGreaterThan(24_000);
  expect(await find(speech, id)).toMatchObject({ ref_audio_path: expect.any(String), audio_url: expect.any(String) });

  // Nobody else's recording is spoken in its place once it is lost.
  const ida = await save(speech, { name: 'Ida', ref_audio: new Blob([first]), ref_text: 'My own words.' });
  // Removes only the file, so the profile still names a clip that is gone. The answer must then be
  // 404 and not a newly spoken introduction, as a designed voice would get.
  await rm(join(speech.dataDir, 'voices', ida.ref_audio_path!));
  expect((await speech.fetch(`/profiles/${ida.id}/audio`)).status).toBe(404);
  expect((await speech.fetch('/profiles/demo0001/audio')).status).toBe(200);
});

test('a replaced clip or picture gets a new address', async () => {
  const speech = await startSpeech();
  const clip = async (text: string) => (await speech.post('/generate', formOf({ text }))).blob();
  const before = await save(speech, { name: 'Otto', ref_audio: await clip('This is the first clip.') });
  const put = (part: string, fields: Record<string, string | Blob>) =>
    speech.post(`/profiles/${before.id}/${part}`, formOf(fields), 'PUT');
  expect((await put('image', { image: new Blob(['<svg/>']) })).status).toBe(415);
  expect((await put('image', { image: png })).status).toBe(200);
  // The file has just 29 bytes but claims 23,000 pixels a side, so it is refused for its
  // dimensions and not for its weight.
  expect((await put('image', { image: pngOf(23_000) })).status).toBe(413);
  expect((await put('audio', { ref_audio: await clip('This is the second clip.') })).status).toBe(200);
  const after = await find(speech, before.id);
  // Under an unchanged address a browser could go on playing the old clip from its cache.
  expect(after?.audio_url).not.toBe(before.audio_url);
  const picture = await speech.fetch(after?.image_url ?? '');
  expect(picture.headers.get('content-type')).toBe('image/png');

  // Draws one red frame of 5000 by 3000 pixels to standard output. Splitting at spaces works
  // because no argument contains one.
  const drawn = execFileSync('ffmpeg', '-v error -f lavfi -i color=red:s=5000x3000 -frames:v 1 -f apng -'.split(' '));
  expect((await put('image', { image: new Blob([drawn]) })).status).toBe(200);
  const smaller = await soundOf(speech, (await find(speech, before.id))?.image_url ?? '');
  // The longer side is brought down to 4096, a factor of 0.8192, and 3000 times that is 2457.6,
  // rounded to 2458.
  expect(pictureSize(smaller)).toMatchObject({ type: 'jpeg', width: 4096, height: 2458 });
});

test('only the speaker of a voice can be recorded as its owner', async () => {
  const speech = await startSpeech();
  const say = async (instruct: string, seed: string) =>
    (await speech.post('/generate', formOf({ text: 'It is my own voice.', instruct, seed }))).blob();
  const { id } = await save(speech, { name: 'Ida', ref_audio: await say('female', '4') });
  const agree = async (consent_audio: Blob) =>
    (await speech.post(`/profiles/${id}/consent`, formOf({ consent_audio, consent_text: 'It is.' }))).status;
  expect(await agree(await say('male', '5'))).toBe(422);
  expect(await find(speech, id)).toMatchObject({ verified_own_voice: false });
  // The seed differs from that of the clip, so the match has to rest on the speaker and not on an
  // identical recording.
  expect(await agree(await say('female', '6'))).toBe(200);
});

test('what was confirmed about a speaker goes with the clip, also when both change at once', async () => {
  const speech = await startSpeech();
  const say = async (instruct: string, text: string) =>
    Buffer.from(await (await speech.post('/generate', formOf({ text, instruct, seed: '4' }))).arrayBuffer());
  // Twelve repetitions make a long recording, which makes it likelier that the replacement comes
  // in while the consent is still being checked.
  const own = await say('female', 'It is my own voice. '.repeat(12));
  const { id } = await save(speech, { name: 'Ida', ref_audio: await savedAs('own.ogg', own) });
  await speech.post(`/profiles/${id}/attestation`, { basis: 'own_voice' });
  const other = formOf({ ref_audio: new Blob([await say('male', 'Somebody else.')]) });
  const consent = formOf({ consent_audio: new Blob([own]), consent_text: 'It is.' });
  // Either request may finish first. If it is the consent, the new clip has to clear it; if it is
  // the clip, a consent that was compared with the old one must not be noted for the new one. The
  // status of the consent depends on that order, so it is left unchecked.
  const [, replaced] = await Promise.all([
    speech.post(`/profiles/${id}/consent`, consent),
    speech.post(`/profiles/${id}/audio`, other, 'PUT'),
  ]);
  expect(replaced.status).toBe(200);
  expect(await find(speech, id)).toMatchObject({
    verified_own_voice: false,
    consent_basis: null,
    consent_attested_at: null,
  });
  await speech.fetch(`/profiles/${id}`, { method: 'DELETE' });
  // The list and its reserve are all that may remain: the clips and the consent recording go with
  // the profile.
  expect(await readdir(join(speech.dataDir, 'voices'))).toEqual(['voices.json', 'voices.json.reserve']);
});

test('nobody else’s voice passes as the owner’s, or as a designed one', async () => {
  const speech = await startSpeech();
  // Returns the take's id in the history along with its sound, since a lock names a take by that
  // id.
  const say = async (fields: Record<string, string>) => {
    const answer = await speech.post('/generate', formOf({ text: 'It is my own voice.', seed: '4', ...fields }));
    return { id: answer.headers.get('x-audio-id')!, sound: await answer.blob() };
  };
  const [she, he] = [await say({ instruct: 'female' }), await say({ instruct: 'male' })];
  const { id } = await save(speech, { name: 'Ida', ref_audio: he.sound });
  const lock = async (history_id: string) => (await speech.post(`/profiles/${id}/lock`, formOf({ history_id }))).status;
  const agree = async () =>
    (await speech.post(`/profiles/${id}/consent`, formOf({ consent_audio: she.sound, consent_text: 'It is.' }))).status;
  // Has to be made before the clip is replaced: it is a take of this profile, but spoken with his
  // voice.
  const former = await say({ profile_id: id });
  await speech.post(`/profiles/${id}/audio`, formOf({ ref_audio: she.sound }), 'PUT');
  expect(await agree()).toBe(200);
  // His take was made without this profile, so it can't be locked to it. The next one was made
  // with the profile and her clip, so it can, and the confirmation stays.
  expect(await lock(he.id)).toBe(409);
  expect(await lock((await say({ profile_id: id })).id)).toBe(200);
  expect(await find(speech, id)).toMatchObject({ verified_own_voice: true });
  // Its own take, but of the person in the clip before.
  expect(await lock(former.id)).toBe(200);
  // The profile now speaks with his voice, so what was confirmed about her no longer holds.
  expect(await find(speech, id)).toMatchObject({ verified_own_voice: false });
  // The recording that was accepted before is refused as long as the lock to his take is in force.
  // Unlocking is enough to make it pass again.
  expect(await agree()).toBe(409);
  await speech.post(`/profiles/${id}/unlock`, {});
  expect(await agree()).toBe(200);

  const design = { name: 'Nora', kind: 'design', instruct: 'female', seed: '4' };
  // A clip has to fit the design it comes with. His doesn't suit a female one, so the profile
  // becomes a clone, whereas hers leaves it a design. Once it is a design with a clip, another
  // speaker's clip is refused instead of changing its kind.
  expect(await save(speech, { ...design, ref_audio: he.sound })).toMatchObject({ kind: 'clone' });
  const sampled = await save(speech, { ...design, ref_audio: she.sound });
  expect(sampled).toMatchObject({ kind: 'design' });
  const replaced = await speech.post(`/profiles/${sampled.id}/audio`, formOf({ ref_audio: he.sound }), 'PUT');
  expect(replaced.status).toBe(409);
});

test('a change builds on what the voice has become, and one that comes too late leaves no file', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-voices-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const voices = new Voices(folder);
  const { id } = await voices.add(newProfile({ name: 'Ida', kind: 'clone', voice: 'f3/50/1/' }));
  // Creates an empty file where the store would keep a clip, so that its deletion can be observed.
  const store = async (name: string) => {
    await writeFile(voices.pathOf(name), '');
    return name;
  };
  const [first, second, late] = await Promise.all(['first', 'second', 'late'].map(store));
  // The new name is worked out from the profile as it is when the change gets its turn. The last
  // argument names the files that come with the change, which must not stay behind if it fails.
  const put = (ref_audio_path = '') =>
    voices.change(id, ({ name }) => ({ name: `${name}!`, ref_audio_path }), [ref_audio_path]);
  // Started together, the changes still run one after the other: Ida becomes Ida! and then Ida!!.
  // If both had read the first name, one mark would be lost. The clip of the first change is
  // deleted as soon as the second replaces it.
  await Promise.all([put(first), put(second)]);
  expect(voices.find(id)).toMatchObject({ name: 'Ida!!', ref_audio_path: second });
  expect(existsSync(voices.pathOf('first'))).toBe(false);
  // The removal is started first, so the change finds no profile any more. It is expected to
  // reject, which Promise.all would turn into a failure of the test.
  const [, outcome] = await Promise.allSettled([voices.remove(id), put(late)]);
  expect(outcome).toMatchObject({ status: 'rejected', reason: { status: 404 } });
  expect(await readdir(voices.folder)).toEqual(['voices.json', 'voices.json.reserve']);
});

/**
 * Returns the bytes of any answer without looking at its status, also for pictures and exported
 * voices. Tests further up can use it, since their bodies run only after the whole module has been
 * evaluated.
 */
const soundOf = async (speech: Speech, path: string, init?: RequestInit) =>
  Buffer.from(await (await speech.fetch(path, init)).arrayBuffer());
/**
 * Builds just the beginning of a PNG file: 8 bytes of signature, 4 in place of the chunk length,
 * the chunk's name and 13 empty bytes. Width and height are big-endian numbers at bytes 16 and 20,
 * so a picture of any claimed size costs 29 bytes.
 */
const pngOf = (side: number) => {
  const head = Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n....IHDR', 'latin1'), Buffer.alloc(13)]);
  head.writeUInt32BE(side, 16);
  head.writeUInt32BE(side, 20);
  return new Blob([head]);
};
const png = pngOf(8);

test('a voice that was saved to a file and deleted comes back from it as it was, but for its consent', async () => {
  const speech = await startSpeech();
  const say = (fields: Record<string, string>) => speech.post('/generate', formOf({ text: 'As before.', ...fields }));
  const recording = await (await say({ instruct: 'female' })).blob();
  const { id } = await save(speech, { name: 'Ida', ref_audio: recording, ref_text: 'As before.', image: png });
  // The locked take is whispered and thus differs from the clip, so the export has two different
  // sounds to keep apart.
  const take = await say({ profile_id: id, instruct: 'whisper', seed: '3' });
  await speech.post(`/profiles/${id}/lock`, formOf({ history_id: take.headers.get('x-audio-id')!, seed: '3' }));
  const consent = formOf({ consent_audio: recording, consent_text: 'It is my voice.' });
  expect((await speech.post(`/profiles/${id}/consent`, consent)).status).toBe(200);
  const speak = async (profile_id: string) => readNotes(await (await say({ profile_id, seed: '3' })).arrayBuffer());
  const before = await speak(id);

  // The first bundle includes the reference recording and the second doesn't. The checks below
  // tell them apart by this position.
  const bundles = await Promise.all(
    [true, false].map((whole) =>
      soundOf(speech, `/personas/export/${id}?include_reference=${whole}`, { method: 'POST' }),
    ),
  );
  // The profile is deleted before the import, so whatever comes back can only stem from the
  // bundle.
  await speech.fetch(`/profiles/${id}`, { method: 'DELETE' });
  for (const [at, bundle] of bundles.entries()) {
    const answer = await speech.post('/personas/import', formOf({ file: new Blob([bundle]) }));
    const imported = (await answer.json()) as Profile;
    expect(imported).toMatchObject({ name: 'Ida', verified_own_voice: false });
    // With the same text and seed, the voice has to give the same notes even where the bundle came
    // without the recording.
    expect(await speak(imported.id)).toEqual(before);
    expect(await find(speech, imported.id)).toMatchObject({ is_locked: at === 0, image_url: expect.any(String) });
    const unlocked = await speech.post(`/profiles/${imported.id}/unlock`, {});
    // The seed belonged to the locked take, so it goes when the lock does.
    if (at === 0) expect(await unlocked.json()).toMatchObject({ seed: null });
    const clip = await soundOf(speech, `/profiles/${imported.id}/audio`);
    // Only the bundle with the reference gives back the original recording, byte for byte.
    expect(clip.equals(Buffer.from(await recording.arrayBuffer()))).toBe(at === 0);
  }
});

/**
 * At 4000 samples a second and 2 bytes each, a second takes 8000 bytes. Thus 31 minutes are
 * 14,880,000 bytes, or about 20 million characters in base64, which stays well below the 100 MB
 * limit and leaves the duration as the reason for a refusal.
 */
const silence = (seconds: number) => ({
  data: Buffer.concat([wavFrame(formatOf(16, 4000), seconds * 8000).header, Buffer.alloc(seconds * 8000)]).toString(
    'base64',
  ),
});

test('a voice file that is none, or wants to do harm, is refused with a sentence', async () => {
  const speech = await startSpeech();
  const profile = { name: 'Eve', kind: 'clone', voice: 'm3/50/1/' };
  const clip = { ending: '.wav', data: Buffer.from('no sound').toString('base64') };
  // Each case holds the content of the file, the expected status and a part of the sentence that
  // explains it. The last one is 1 MB above the limit.
  const cases: [unknown, number, RegExp][] = [
    ['PK\x03\x04', 422, /not a voice file/],
    [{}, 422, /not a voice file/],
    [{ ondrelle_voice: 2, profile, clip }, 422, /newer version/],
    [{ ondrelle_voice: 1, profile }, 422, /not a voice file/],
    [{ ondrelle_voice: 1, profile: { ...profile, voice: 'm3 -f/etc/passwd/50/1/' }, clip }, 422, /not a voice file/],
    [{ ondrelle_voice: 1, profile: { ...profile, ref_text: 'a'.repeat(30_000) }, clip }, 422, /not a voice file/],
    [
      { ondrelle_voice: 1, profile: { ...profile, voice: 'b999-999-9-99-v-9999/50/1/' }, clip },
      422,
      /not a voice file/,
    ],
    [{ ondrelle_voice: 1, profile: { ...profile, voice: 'm3/50/1/constructor' }, clip }, 422, /not a voice file/],
    [{ ondrelle_voice: 1, profile, clip: { ...clip, ending: '/../../../voices.json' } }, 422, /damaged/],
    [{ ondrelle_voice: 1, profile, clip: silence(10) }, 422, /Nobody speaks/],
    [{ ondrelle_voice: 1, profile, clip: silence(31 * 60) }, 413, /longer than 30 minutes/],
    [{ ondrelle_voice: 1, profile, clip, more: Array(20_000).fill(0) }, 422, /not a voice file/],
    [new Uint8Array(101 * 2 ** 20), 413, /100 MB/],
  ];
  for (const [content, status, sentence] of cases) {
    // Text and bytes are sent as they are, and anything else as JSON. The file name points out of
    // its folder, so it is tried along with each content.
    const raw = typeof content === 'string' || content instanceof Uint8Array;
    const file = new File([raw ? (content as BlobPart) : JSON.stringify(content)], '../../evil.kssvoice');
    const answer = await speech.post('/personas/import', formOf({ file }));
    expect([answer.status, await answer.json()]).toMatchObject([status, { detail: expect.stringMatching(sentence) }]);
  }
  // The one profile left is there without any import, so no refused file has added another.
  expect(await speech.json<Profile[]>('/profiles')).toHaveLength(1);
});

test('a designed voice survives its file in every manner, under a name that turns no words around it', async () => {
  const speech = await startSpeech();
  for (const instruct of [
    'whisper, female',
    'whisper, male, elderly',
    'child, very high pitch',
    'male, very low pitch',
  ]) {
    // The name starts with a character that reverses the direction of the text after it, and goes
    // on with a line break and far too many letters.
    const { id } = await save(speech, {
      name: `\u202eIda\n${'a'.repeat(16_000)}`,
      kind: 'design',
      instruct,
      seed: '0',
    });
    // Nobody has listened to this voice yet, so it is exported before it has a clip.
    const bundle = await soundOf(speech, `/personas/export/${id}`, { method: 'POST' });
    const answer = await speech.post('/personas/import', formOf({ file: new Blob([bundle]) }));
    // The direction mark is gone, the line break has become a space, and the name is cut to 100
    // characters: 4 for "Ida " and 96 letters.
    expect(await answer.json()).toMatchObject({ name: `Ida ${'a'.repeat(96)}` });
  }
});

test('a clip is what it holds, whatever it was called, and too large a one goes into no voice file', async () => {
  const speech = await startSpeech();
  const recording = await (await speech.post('/generate', formOf({ text: 'As before.' }))).blob();
  const { id, ref_audio_path } = await save(speech, { name: 'Ida', ref_audio: new File([recording], 'ida.mp3') });
  // The type follows from the content, which is WAV in spite of the name's ending.
  expect((await speech.fetch(`/profiles/${id}/audio`)).headers.get('content-type')).toBe('audio/wav');
  // Extends the clip with zeros to 80 MB. A voice file holds it in base64, which adds a third and
  // makes about 107 MB, more than the 100 MB that an import accepts.
  await truncate(join(speech.dataDir, 'voices', ref_audio_path!), 80 * 2 ** 20);
  const refused = await speech.fetch(`/personas/export/${id}`, { method: 'POST' });
  expect([refused.status, await refused.text()]).toEqual([413, expect.stringContaining('without the recording')]);
  expect((await speech.fetch(`/personas/export/${id}?include_reference=false`, { method: 'POST' })).status).toBe(200);
});

test('finds pictures without the network', async () => {
  const speech = await startSpeech();
  const { images } = await speech.json<{ images: { data: string }[] }>('/profile-images/search?name=Nora');
  // A set counts equal pictures once, so all ten have to differ.
  expect(new Set(images.map(({ data }) => data)).size).toBe(10);
  for (const { data } of images) expect(data.startsWith('/9j/')).toBe(true);
});

test('a voice tells in which saved dubs it speaks, and how much', async () => {
  const speech = await startSpeech();
  const { id } = await save(speech, { name: 'Nora', kind: 'design', instruct: 'female', seed: '4' });
  const line = { id: '1', start: 0, end: 1, text: 'Hi', profile_id: id };
  const dub = (name: string, dubSegments: object[]) => speech.post('/projects', { name, state: { dubSegments } });
  // Two of the three lines use the voice, which gives the count of 2 below. The trailer doesn't
  // use it at all and must not be listed.
  const { id: film } = (await (await dub('Film', [line, line, { ...line, profile_id: 'other' }])).json()) as Profile;
  await dub('Trailer', [{ ...line, profile_id: undefined }]);
  const usage = {
    synth_total: 0,
    project_total_segments: 2,
    projects: [{ project_id: film, project_name: 'Film', segment_count: 2 }],
  };
  expect(await speech.json(`/profiles/${id}/usage`)).toEqual(usage);

  // As after damage, or where another version has written the list.
  await speech.stop();
  const path = join(speech.dataDir, 'dub_projects/projects.json');
  const list = JSON.parse(await readFile(path, 'utf8')) as { name: string }[];
  // JSON.stringify leaves out undefined values, so the entries lose their voices altogether. The
  // service has to find the usage again from the saved projects.
  await writeFile(path, JSON.stringify(list.map((entry) => ({ ...entry, voices: undefined }))));
  const next = await startSpeech({ dataDir: speech.dataDir });
  expect(await next.json(`/profiles/${id}/usage`)).toEqual(usage);
});
