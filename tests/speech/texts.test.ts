/*
 * Checks in which language the speech service answers: the one asked for in a header, the one
 * named in an address, or the one that has become usual. Most tests start a service with a small
 * German table, send requests over HTTP or a socket and compare the wording that comes back. The
 * last two call the text functions directly, without a service. There the usual language is shared
 * state that outlives a single call, so the order of the calls matters.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { FEATURED } from '#speech/gallery/archetypes.ts';
import { DICTATION_SCRIPTS } from '#shared/utils/dictation-scripts.ts';
import type { PersonalityPreset } from '#shared/wire/gallery.ts';
import { becomeUsual, inLanguageOf, say } from '#speech/texts.ts';
import { startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';

const { id, parts } = FEATURED[0]!;
const [sample] = DICTATION_SCRIPTS;
/**
 * The English sentences are the keys, and where a table has no entry the English stays. `{{place}}
 * {{role}}` swaps its two parts in German, which shows that placeholders are filled by name and
 * not by position.
 */
const texts = {
  de: {
    'Voice not found': 'Diese Stimme gibt es nicht',
    'This voice is gone. Choose another one': 'Diese Stimme ist weg.',
    Disk: 'Festplatte',
    'Demo voice': 'Probestimme',
    '{{free}} GB free': 'Frei: {{free}} GB',
    'Make room, or keep the models on another disk.': 'Schaffe Platz.',
    Narration: 'Erzählen',
    '{{place}} {{role}}': '{{role}} · {{place}}',
    [parts.place]: 'Ort',
    [parts.role]: 'Rolle',
    [sample.text]: 'Bitte ruf mich am Donnerstag an.',
    'Copies a voice from a short clip, in English.': 'Ahmt Stimmen auf Englisch nach.',
  },
};

test('speaks the language of whoever asks, and English to everybody else', async () => {
  const speech = await startSpeech({ conditions: { texts, diskFreeGb: 3 } });
  const ask = async (path: string, language?: string) =>
    (await speech.fetch(path, { headers: language ? { 'accept-language': language } : {} })).json();

  const german = { detail: texts.de['Voice not found'] };
  // In the second wish `eo` ranks first but has no table, so the choice falls to `de-AT` with 0.8,
  // which is served by `de` and beats `en` with 0.5.
  for (const wish of ['de', 'en;q=0.5, eo, de-AT;q=0.8'])
    expect(await ask('/profiles/gone/audio', wish)).toEqual(german);
  // English wins here for different reasons: no wish, a wildcard, German ruled out by a weight of
  // 0, and English named before German at equal weight, once directly and once ten entries ahead.
  for (const wish of [undefined, '*', 'de;q=0', 'en-GB, de', `${'en,'.repeat(10)}de`])
    expect(await ask('/profiles/gone/audio', wish), wish).toEqual({ detail: 'Voice not found' });

  // The 3 GB from the conditions fill `{{free}}` as `3,0`, so numbers follow the language as well
  // as words.
  const disk = { label: 'Festplatte', detail: 'Frei: 3,0 GB', fix: 'Schaffe Platz.' };
  expect(await ask('/setup/preflight', 'de')).toMatchObject({
    checks: expect.arrayContaining([expect.objectContaining(disk)]),
  });
  expect(await ask('/archetypes/categories', 'de')).toContainEqual({ id: 'narration', name: 'Erzählen' });
  const shown = '/archetypes?featured=true';
  // Place and role are translated by themselves first and then put into the German pattern: `Ort`
  // and `Rolle` become `Rolle · Ort`.
  expect(await ask(shown, 'de')).toMatchObject({
    items: expect.arrayContaining([expect.objectContaining({ id, name: 'Rolle · Ort' })]),
  });
  expect(await ask(shown)).toMatchObject({
    items: expect.arrayContaining([expect.objectContaining({ id, name: `${parts.place} ${parts.role}` })]),
  });
  expect(JSON.stringify(await ask('/engines', 'de'))).toContain('Ahmt Stimmen auf Englisch nach.');

  const own = {
    id: 'de_conversational',
    language: 'de',
    text: 'Bitte ruf mich am Donnerstag an.',
    wav: 'de_conversational.wav',
  };
  const samples = '/demo_audio/dictation';
  // Arrays are compared by position and length, so the German recording must come first, with
  // exactly two others after it. Without a language the first entry carries the text of the first
  // script instead.
  expect(await ask(`${samples}/manifest.json`, 'de')).toMatchObject([own, { language: 'en' }, { language: 'fr' }]);
  expect(await ask(`${samples}/manifest.json`)).toMatchObject([{ text: sample.text }, {}, {}]);
  for (const { wav } of [own, sample]) expect((await speech.fetch(`${samples}/${wav}`)).status).toBe(200);
});

test('a voice of the service keeps its name in every language when a change sends it back as it was shown', async () => {
  const speech = await startSpeech({ conditions: { texts } });
  const inGerman = { 'accept-language': 'de', 'content-type': 'application/json' };
  // The change is sent in German, but the list is read back without naming a language, so the name
  // appears as it is kept and not as a German page would show it.
  const change = async (name: string) => {
    const body = JSON.stringify({ name, ref_text: 'Hello' });
    await speech.fetch('/profiles/demo0001', { method: 'PUT', headers: inGerman, body });
    return speech.json('/profiles');
  };
  // `Probestimme` is merely how German shows `Demo voice`. Sent back unchanged it must not become
  // the new name, while `ref_text` in the same request still takes effect. `Ida` is a real change
  // of name.
  expect(await change('Probestimme')).toMatchObject([{ name: 'Demo voice', ref_text: 'Hello' }]);
  expect(await change('Ida')).toMatchObject([{ name: 'Ida' }]);
});

test('an address may name the language, for sockets and players, or else it is that of the caller', async () => {
  const speech = await startSpeech({ conditions: { texts } });
  const [demo] = await speech.json<PersonalityPreset[]>('/personalities', { headers: { 'accept-language': 'de' } });
  // The address was handed out to a German caller. Swapping only the id keeps the language in it,
  // which must then win over the English header of the next request.
  const gone = demo!.preview_url!.replace(demo!.id, 'gone');
  const answer = await speech.fetch(gone, { headers: { 'accept-language': 'en-GB' } });
  expect(await answer.json()).toEqual({ detail: texts.de['Voice not found'] });

  const refusal = (query: string, headers: Record<string, string>) =>
    new Promise<string>((resolve, reject) => {
      const socket = new WebSocket(`${speech.url.replace('http', 'ws')}/ws/tts${query}`, { headers });
      socket.on('open', () => socket.send(JSON.stringify({ text: 'Hello', voice: 'gone' })));
      socket.on('error', reject).on('message', (message: Buffer) => resolve(message.toString('utf8')));
    });
  expect(await refusal('?page_language=de', { 'accept-language': 'en-GB' })).toContain('Diese Stimme ist weg.');
  expect(await refusal('', {})).toContain('This voice is gone');
});

test('only the page changes the language of what nobody asks for', async () => {
  const speech = await startSpeech({ conditions: { texts } });
  const usual = async (headers: Record<string, string>) => {
    await speech.fetch('/engines', { headers });
    // The file may not exist before the first language is stored, and then counts as empty
    // preferences.
    return JSON.parse(await readFile(join(speech.dataDir, 'prefs.json'), 'utf8').catch(() => '{}'));
  };
  const page = { 'accept-language': 'de', 'x-ondrelle-language': 'de' };
  // The preference may be written after the answer has gone out, so the request is repeated until
  // the file shows it.
  await expect.poll(() => usual(page)).toMatchObject({ language: 'de' });
  await usual({ 'accept-language': 'en-US' });
  // Polling would pass at once here, because `de` is already stored. The pause gives a wrong write
  // of English time to show up.
  await wait(300);
  expect(await usual({})).toMatchObject({ language: 'de' });
});

test('what nobody asks for is in the language that was asked for last, and work keeps its own', async () => {
  const word = () => say('Disk');
  // This work is started but not awaited yet. It asks for its word only after the usual language
  // has changed to German, and must still answer in French.
  const slow = inLanguageOf('fr', { fr: { Disk: 'Disque' } }, async () => {
    await wait(20);
    return word();
  });
  // The entries are evaluated in order: English before the change, the code that becomes usual,
  // then German outside of any request.
  expect([word(), await inLanguageOf('de', texts, becomeUsual), word()]).toEqual(['Disk', 'de', 'Festplatte']);
  // A program that names no language changes nothing about it.
  expect([await inLanguageOf('*', texts, () => [becomeUsual(), word()]), word()]).toEqual([
    [undefined, 'Disk'],
    'Festplatte',
  ]);
  expect(await slow).toBe('Disque');
});

test('a sentence that runs from right to left holds its paths and names in Latin letters together', async () => {
  const sentence = '{{path}} is not there.' as const;
  await inLanguageOf('ar', { ar: { [sentence]: 'لا وجود لـ {{path}}.' } }, () => {
    // A Latin value is wrapped in the Unicode isolate marks U+2068 and U+2069, so that its slashes
    // and dots are not reordered within the Arabic sentence. An Arabic value needs no marks and
    // gets none.
    expect(say(sentence, { path: '/a/b.wav' })).toBe('لا وجود لـ \u2068/a/b.wav\u2069.');
    expect(say(sentence, { path: 'الملف' })).toBe('لا وجود لـ الملف.');
  });
});
