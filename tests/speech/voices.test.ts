import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { readWav } from '#speech/speech/wav.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

interface Profile {
  id: string;
  name: string;
  audio_url: string | null;
  image_url: string | null;
  ref_audio_path: string | null;
}

const save = async (speech: Speech, fields: Record<string, string | Blob>) => {
  const answer = await speech.post('/profiles', formOf(fields));
  expect(answer.status).toBe(200);
  return (await answer.json()) as Profile;
};
const find = async (speech: Speech, id: string) =>
  (await speech.json<Profile[]>('/profiles')).find((profile) => profile.id === id);

test('a designed voice introduces itself when somebody first listens, to all of them alike', async () => {
  const speech = await startSpeech();
  const { id, ref_audio_path } = await save(speech, { name: 'Nora', kind: 'design', instruct: 'female', seed: '4' });
  expect(ref_audio_path).toBeNull();
  const listen = async () => Buffer.from(await (await speech.fetch(`/profiles/${id}/audio`)).arrayBuffer());
  const [first, second] = await Promise.all([listen(), listen()]);
  for (const sound of [first, second]) expect(readWav(sound)?.length).toBeGreaterThan(24_000);
  expect(await find(speech, id)).toMatchObject({ ref_audio_path: expect.any(String), audio_url: expect.any(String) });
});

test('a replaced clip or picture gets a new address', async () => {
  const speech = await startSpeech();
  const clip = async (text: string) => (await speech.post('/generate', formOf({ text }))).blob();
  const before = await save(speech, { name: 'Otto', ref_audio: await clip('First.'), ref_text: 'First.' });
  const png = new Blob([Buffer.from('\x89PNG\r\n\x1a\n....', 'latin1')]);
  const put = (part: string, fields: Record<string, string | Blob>) =>
    speech.post(`/profiles/${before.id}/${part}`, formOf(fields), 'PUT');
  expect((await put('image', { image: new Blob(['<svg/>']) })).status).toBe(415);
  expect((await put('image', { image: png })).status).toBe(200);
  expect((await put('audio', { ref_audio: await clip('Second.'), ref_text: 'Second.' })).status).toBe(200);
  const after = await find(speech, before.id);
  expect(after?.audio_url).not.toBe(before.audio_url);
  const picture = await speech.fetch(after?.image_url ?? '');
  expect(picture.headers.get('content-type')).toBe('image/png');
});

test('a voice travels in a file, with or without the recording', async () => {
  const speech = await startSpeech();
  const recording = await (await speech.post('/generate', formOf({ text: 'Between you and me.' }))).blob();
  const { id } = await save(speech, { name: 'Ida', ref_audio: recording, ref_text: 'Between you and me.' });
  for (const shared of [true, false]) {
    const bundle = await speech.fetch(`/personas/export/${id}?include_reference=${shared}`, { method: 'POST' });
    const answer = await speech.post('/personas/import', formOf({ file: await bundle.blob() }));
    const imported = (await answer.json()) as Profile;
    expect(imported.name).toBe('Ida');
    const sound = Buffer.from(await (await speech.fetch(`/profiles/${imported.id}/audio`)).arrayBuffer());
    expect(sound.equals(Buffer.from(await recording.arrayBuffer()))).toBe(shared);
    expect(readWav(sound)?.length).toBeGreaterThan(10_000);
  }
  expect((await speech.post('/personas/import', formOf({ file: new Blob(['{}']) }))).status).toBe(422);
});

test('finds pictures without the network', async () => {
  const speech = await startSpeech();
  const { images } = await speech.json<{ images: { data: string }[] }>('/profile-images/search?name=Nora');
  expect(new Set(images.map(({ data }) => data)).size).toBe(10);
  for (const { data } of images) expect(data.startsWith('/9j/')).toBe(true);
});

/** A document of one page, with a line of text at each height from its foot. */
function pdfOf(lines: Readonly<Record<number, string>>): File {
  const drawn = Object.entries(lines).map(([top, text]) => `BT /F 12 Tf 50 ${top} Td (${text}) Tj ET`);
  const content = drawn.toReversed().join('\n');
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 400]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>',
    `<</Length ${content.length}>>stream\n${content}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ];
  const body = objects.map((object, at) => `${at + 1} 0 obj${object}endobj\n`).join('');
  return new File([`%PDF-1.4\n${body}trailer<</Root 1 0 R>>`], 'page.pdf');
}

test('reads the paragraphs of a PDF file, and says so when it holds no text', async () => {
  const speech = await startSpeech();
  const read = (file: File) => speech.post('/audiobook/import', formOf({ file }));
  const page = pdfOf({ 300: 'The lamp was burn-', 286: 'ing all the', 272: 'winter.', 240: 'Nobody came.' });
  expect(await (await read(page)).json()).toEqual({ text: 'The lamp was burning all the winter.\n\nNobody came.' });
  for (const file of [pdfOf({}), new File(['%PDF'], 'a.pdf')]) {
    const answer = await read(file);
    expect([answer.status, await answer.text()]).toEqual([422, expect.stringContaining('No text was found')]);
  }
});

test('reads a book in its own order', async () => {
  const speech = await startSpeech();
  const book = await readFile(join(import.meta.dirname, '../media/two-chapters.epub'));
  const answer = await speech.post('/audiobook/import', formOf({ file: new File([book], 'Harbour.epub') }));
  expect(await answer.json()).toEqual({ text: 'The Harbour\n\nIt was late and cold & still.\n\nMorning came.' });
  expect((await speech.post('/audiobook/import', formOf({ file: new File(['x'], 'a.mobi') }))).status).toBe(415);
  const read = async (bytes: string) =>
    (
      await speech.post('/audiobook/import', formOf({ file: new File([Buffer.from(bytes, 'latin1')], 'old.txt') }))
    ).json();
  expect(await read('Gregor für sich')).toEqual({ text: 'Gregor für sich' });
  expect(await read('\x82\xb1\x82\xea\x82\xcd')).toEqual({ text: 'これは' });
  expect(await read('\x01\x02\x81')).toEqual({ detail: expect.stringContaining('UTF-8') });
});
