/*
 * Teaches running services how words are to be said and checks the result mostly by its sound.
 * With one step and a fixed seed the same text gives the same samples, so a taught word can be
 * compared exactly with the spelling it should sound like. Takes, book chapters and dubs are
 * checked this way, while the choice among several entries is read from the substituted text. The
 * last test measures how loud pauses are.
 */
import { courseOf } from '#speech/hearing/likeness.ts';
import { likeness } from '#tests/support/likeness.ts';
import { readSamples, readWav } from '#speech/sound/wav.ts';
import { fromArpabet, spellPhones } from '#speech/pronunciation/phones.ts';
import { clipsOf, generate, takeIn } from '#tests/support/dub.ts';
import { makeFilm } from '#tests/support/film.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

const RATE = 24_000;

/**
 * readWav tells where the samples lie and in what format. Only that stretch goes to readSamples,
 * or the header would be read as sound.
 */
function samplesOf(file: Uint8Array) {
  const wav = readWav(file)!;
  return readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
}

async function soundOf(answer: Response) {
  // A body can be read only once, so it is taken before the status is checked. If the check fails,
  // its first 300 bytes serve as the message.
  const file = new Uint8Array(await answer.arrayBuffer());
  expect(answer.status, new TextDecoder().decode(file.subarray(0, 300))).toBe(200);
  return samplesOf(file);
}

/** Always the same take of the same text. */
const QUICK = { num_step: '1', seed: '7' };
/**
 * The fields in more come last and win over the defaults, so a test can also change the language
 * or the seed.
 */
const take = async (speech: Speech, text: string, more: Record<string, string> = {}) =>
  soundOf(await speech.post('/generate', formOf({ ...QUICK, language: 'English', text, ...more })));

/**
 * The preview answers with the name of a file, which a second request fetches. The name is encoded
 * so that a slash in it does not split the path.
 */
async function chapter(speech: Speech, text: string) {
  const wish = { text, chapter_index: 0, num_step: 1, seed: 7, language: 'English' };
  const preview = await speech.post('/audiobook/preview', wish);
  const { output } = (await preview.json()) as { output: string };
  return soundOf(await speech.fetch(`/audio/${encodeURIComponent(output)}`));
}

const teach = async (speech: Speech, word: Record<string, unknown>) =>
  (await (await speech.post('/pronunciation', word)).json()) as { id: string };

test('a taught word is heard in the next take and book as it is spelt, until it is switched off', async () => {
  const speech = await startSpeech();
  const line = (word: string) => `Where is ${word} tonight?`;
  const [before, wanted] = [await take(speech, line('Calder')), await take(speech, line('butterfly'))];
  const [book, wantedBook] = [await chapter(speech, line('Calder')), await chapter(speech, line('butterfly'))];
  // The two words must differ clearly at first, or the equality after teaching would prove
  // nothing.
  expect(likeness(courseOf(before, RATE), courseOf(wanted, RATE))).toBeLessThan(0.9);

  // The term is in small letters and the text says Calder: such an entry also applies to the
  // capitalised word.
  const { id } = await teach(speech, { term: 'calder', replacement: 'butterfly' });
  expect(await take(speech, line('Calder'))).toEqual(wanted);
  expect(await chapter(speech, line('Calder'))).toEqual(wantedBook);
  // A spelling given in the text itself goes before the taught one, so the old sound returns while
  // the entry is still on.
  expect(await take(speech, line('[[Calder|Calder]]'))).toEqual(before);
  expect(await chapter(speech, line('[[Calder|Calder]]'))).toEqual(book);

  await speech.post(`/pronunciation/${id}`, { enabled: false }, 'PUT');
  expect(await take(speech, line('Calder'))).toEqual(before);
  expect(await chapter(speech, line('Calder'))).toEqual(book);
});

test('a dub has its lines spoken anew once a word in them was taught', async () => {
  const speech = await startSpeech();
  const { film } = await makeFilm(speech, [['Ada', 'Good morning. Did you sleep well?']]);
  const { id, lines } = await takeIn(speech, film);
  // Gives every line of the dub the same text and has it spoken. The hashes belong to that moment
  // and are later held against what the service would do now.
  const say = async (word: string) => {
    const said = lines.map((line) => ({ ...line, text: `Where is ${word}?` }));
    const { seg_hashes } = await generate(speech, id, said, { language: 'English', language_code: 'en' });
    const [clip] = (await clipsOf(speech, id)).values();
    return { said, seg_hashes, sound: samplesOf(clip!) };
  };
  // Calder comes second, so the dub stands at that text when the word is taught.
  const wanted = await say('butterfly');
  const { said, seg_hashes } = await say('Calder');
  // Text and stored hashes are the same in both calls, so nothing but the taught word can make the
  // lines stale.
  const stale = async () => {
    const plan = { segments: said, stored_hashes: seg_hashes, lang: 'en', num_step: 1 };
    return ((await (await speech.post('/tools/incremental', plan)).json()) as { stale: string[] }).stale;
  };
  expect(await stale()).toEqual([]);
  await teach(speech, { term: 'Calder', replacement: 'butterfly', language: 'en' });
  expect(await stale()).toEqual(lines.map((line) => line.id));
  expect((await say('Calder')).sound).toEqual(wanted.sound);
});

test('of several entries the nearest to the speaker counts, and only for the word as it is meant', async () => {
  const speech = await startSpeech();
  const voice = await speech.post('/profiles', formOf({ name: 'Otto', kind: 'design', instruct: 'male' }));
  const { id: profile_id } = (await voice.json()) as { id: string };
  // The three GIF entries differ in reach: everyone, German, one voice. US must not touch the word
  // us, and of renn and Renn the one with the same capitals counts. The last two test word
  // borders: कल is left alone inside कला, but 병원 is replaced before the ending 에서.
  const words = [
    { term: 'GIF', replacement: 'jiff' },
    { term: 'GIF', replacement: 'giff', language: 'de' },
    { term: 'GIF', replacement: 'gee', profile_id },
    { term: 'US', replacement: 'you ess' },
    { term: 'renn', replacement: 'wren' },
    { term: 'Renn', replacement: 'R EH1 N', type: 'cmu' },
    { term: 'कल', replacement: 'कल्ल' },
    { term: '병원', replacement: '병언' },
  ];
  for (const word of words) await teach(speech, word);
  // With German and the voice both given the answer is gee and not giff, so the voice goes before
  // the language. GIFs is another word and stays. Single brackets protect a word, and double ones
  // bring their own spelling.
  const cases: [text: string, said: string, more?: object][] = [
    ['A GIF, GIFs', 'A jiff, GIFs'],
    ['A GIF', 'A giff', { language: 'German' }],
    ['A GIF', 'A gee', { language: 'de', profile_id }],
    ['Tell us of the US', 'Tell us of the you ess'],
    ['[GIF] [[GIF|giffy]] GIF', '[GIF] giffy jiff'],
    ['Renn', 'R EH1 N'],
    ['कल कला', 'कल्ल कला'],
    ['병원에서', '병언에서'],
  ];
  for (const [text, substituted, more] of cases) {
    const told = await (await speech.post('/pronunciation/test', { text, ...more })).json();
    expect(told, text).toEqual({ changed: true, substituted });
  }
  expect(await take(speech, 'A GIF', { profile_id })).toEqual(await take(speech, 'A gee', { profile_id }));

  const { entries } = await speech.json<{ entries: unknown[] }>('/pronunciation/export');
  const bring = async (replace: boolean) =>
    (await speech.post('/pronunciation/import', { entries: entries.slice(0, 2), replace })).json();
  const count = async (query = '') => (await speech.json<unknown[]>(`/pronunciation${query}`)).length;
  expect([await bring(false), await count()]).toEqual([{ imported: 2 }, 6]);
  expect([await bring(true), await count(), await count(`?profile_id=${profile_id}`)]).toEqual([{ imported: 2 }, 2, 1]);
  // The entry is refused before the replacing import removes anything, as the count of 2
  // afterwards shows.
  expect((await speech.post('/pronunciation/import', { entries: [{}], replace: true })).status).toBe(422);
  expect(await count()).toBe(2);
});

test('a word that can never be said is refused, or shows as switched off', async () => {
  const speech = await startSpeech();
  for (const word of [{ replacement: 'jiff', language: 'klingon' }, { replacement: ' ' }])
    expect((await speech.post('/pronunciation', { term: 'GIF', ...word })).status).toBe(422);
  // The import takes these in where teaching them directly gives 422, but an unknown language or a
  // blank replacement leaves the entry switched off. Switching it on is then refused as well.
  const entries = [
    { term: 'GIF', replacement: 'jiff', language: 'klingon' },
    { term: 'Nadia', replacement: ' ' },
    { term: 'Renn', replacement: 'wren', language: 'pt-BR' },
  ];
  await speech.post('/pronunciation/import', { entries });
  const words = await speech.json<{ id: string; enabled: boolean }[]>('/pronunciation');
  expect(words.map(({ enabled }) => enabled)).toEqual([false, false, true]);
  expect(await (await speech.post('/pronunciation/test', { text: 'Nadia' })).json()).toMatchObject({ changed: false });
  const answers = words.map(({ id }) => speech.post(`/pronunciation/${id}`, { enabled: true }, 'PUT'));
  expect((await Promise.all(answers)).map(({ status }) => status)).toEqual([422, 422, 200]);
});

test('a language may be written by its name: in English, in the language of the page, or in its own', async () => {
  const speech = await startSpeech();
  // The header makes Polish the language of the page, which is what lets japoński and Język
  // niemiecki be understood.
  const headers = { 'accept-language': 'pl', 'content-type': 'application/json' };
  const languageOf = async (language: string) => {
    const body = JSON.stringify({ term: 'GIF', replacement: 'jiff', language });
    const taught = await speech.fetch('/pronunciation', { method: 'POST', headers, body });
    return ((await taught.json()) as { language: string }).language;
  };
  // An accent may be missing, as in francais, and a tag like pt-BR or the * comes back unchanged.
  const written = ['Japanese', 'japoński', 'Język niemiecki', '日本語', 'francais', 'ภาษาไทย', 'हिंदी', 'pt-BR', '*'];
  expect(await Promise.all(written.map(languageOf))).toEqual(['ja', 'ja', 'de', 'ja', 'fr', 'th', 'hi', 'pt-BR', '*']);
});

test('sounds that are written in phonetic signs are heard', async () => {
  // The digit marks the stress: AH1 gets the sign before its vowel, ER0 gets none.
  expect(fromArpabet('B AH1 T ER0')).toBe('bˈʌtɝ');
  expect(spellPhones('triˈɛste', false)).toBe("tri'Este");
  expect(spellPhones('dʒɪf', true)).toBe('dZIf');
  const speech = await startSpeech();
  const wanted = await take(speech, 'Where is Biff tonight?');
  // Both notations spell Biff, so each must give exactly the samples of that plain word.
  for (const word of [
    { type: 'cmu', replacement: 'B IH1 F' },
    { type: 'ipa', replacement: 'ˈbɪf' },
  ]) {
    await teach(speech, { term: 'Calder', ...word });
    expect(await take(speech, 'Where is Calder tonight?'), word.type).toEqual(wanted);
  }
});

test('a pause holds the tone of the room, or nothing where silence was chosen', async () => {
  const speech = await startSpeech();
  /** How loud the middle of a pause is, in decibels. */
  const levelIn = (sound: Float32Array, from: number, to: number) => {
    // The bounds are in seconds, and the rate turns them into positions of samples.
    const part = sound.subarray(from * RATE, to * RATE);
    // The mean square as decibels. The 1e-12 keeps the logarithm finite for pure zeros and gives
    // them exactly -120, the value expected below for silence.
    return 10 * Math.log10(part.reduce((sum, sample) => sum + sample * sample, 0) / part.length + 1e-12);
  };
  const levels = async () => {
    const spoken = await take(speech, 'Nobody came. [pause 3s] Nobody left.');
    const told = await chapter(speech, 'Nobody came. [pause 3s] Nobody left.');
    return [spoken, told].map((sound) => {
      // The second around the middle lies within the pause of three as long as the sentences on
      // either side differ by no more than two seconds.
      const middle = sound.length / RATE / 2;
      return levelIn(sound, middle - 0.5, middle + 0.5);
    });
  };
  for (const level of await levels()) {
    // The tone of the room is quiet, yet far above the -120 of true silence.
    expect(level).toBeGreaterThan(-70);
    expect(level).toBeLessThan(-60);
  }
  await speech.post('/api/settings/pause-fill', { mode: 'silence' }, 'PUT');
  expect(await levels()).toEqual([-120, -120]);

  // A mode set by the environment is reported as pinned, and a change is turned down with 409
  // instead of being ignored.
  const pinned = await startSpeech({ env: { KESTRANE_PAUSE_FILL: 'silence' } });
  expect(await pinned.json('/api/settings/pause-fill')).toEqual({ mode: 'silence', env_pinned: true });
  expect((await pinned.post('/api/settings/pause-fill', { mode: 'room_tone' }, 'PUT')).status).toBe(409);
});
