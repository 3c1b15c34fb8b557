import { describedVoice, designVoice, isSpeakable } from '#speech/speech/designed-voice.ts';
import { readDescription } from '#speech/speech/description.ts';
import { describeSpeaker } from '#speech/speech/speaker.ts';
import { synthesize } from '#speech/speech/synthesizer.ts';
import { VOICE_NOTE } from '#speech/sound/take-notes.ts';
import { readWav } from '#speech/sound/wav.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

async function say(instruct: string, seed = 7) {
  const voice = await describedVoice(instruct, seed);
  const text = 'Those three boys saw the red lorry about the house today.';
  const { samples, sampleRate } = await synthesize(text, voice.accent ?? 'en-us', voice, 1);
  return { samples, seconds: samples.length / sampleRate, ...describeSpeaker(samples, sampleRate) };
}

test('a designed voice is as high, as old and as fast as it is described, and comes back with its seed', async () => {
  for (const gender of ['male', 'female']) {
    let last = 0;
    for (const pitch of ['very low', 'moderate', 'very high']) {
      const { hertz } = await say(`${gender}, ${pitch} pitch`);
      expect(hertz, `${gender}, ${pitch}`).toBeGreaterThan(1.2 * last);
      last = hertz;
    }
  }
  const man = await say('male, young adult');
  expect((await say('child')).hertz).toBeGreaterThan(2 * man.hertz);
  expect((await say('male, elderly')).seconds).toBeGreaterThan(1.15 * man.seconds);
  expect((await say('A young man')).samples).toEqual(man.samples);
  expect((await say('male, young adult', 8)).colour).not.toEqual(man.colour);
  const accents = ['british', 'indian', 'russian'];
  const sounds = new Set<string>();
  for (const accent of accents) sounds.add((await say(`male, ${accent} accent`)).samples.join());
  expect(sounds.size).toBe(accents.length);
});

test('every voice that is designed here may come back from a file', async () => {
  const ages = ['child', 'teenager', 'young adult', 'middle-aged', 'elderly', ''];
  const pitches = ['very low pitch', 'very high pitch', 'whisper', 'korean accent', ''];
  for (const age of ages)
    for (const pitch of pitches) {
      const { attrs } = await readDescription(`${age}, ${pitch}`);
      for (let seed = 0; seed < 100; seed++) {
        const voice = designVoice(attrs, seed);
        expect(isSpeakable(voice), voice.variant).toBe(true);
      }
    }
});

test('a locked voice keeps the sound of its take whatever becomes of the take', async () => {
  const speech = await startSpeech();
  const saved = await speech.post('/profiles', formOf({ name: 'Nora', kind: 'design', instruct: 'female', seed: '4' }));
  const { id } = (await saved.json()) as { id: string };
  const take = await speech.post(
    '/generate',
    formOf({ text: 'Keep me.', profile_id: id, instruct: 'male, very low pitch', seed: '9' }),
  );
  const history_id = take.headers.get('x-audio-id')!;
  const say = (seed?: string) =>
    speech.post('/generate', formOf({ text: 'Who am I?', profile_id: id, ...(seed && { seed }) }));
  const speak = async () => readWav(new Uint8Array(await (await say('9')).arrayBuffer()))?.notes;
  const before = await speak();
  expect((await speech.post(`/profiles/${id}/lock`, formOf({ history_id, seed: '9' }))).status).toBe(200);
  await speech.fetch(`/history/${history_id}`, { method: 'DELETE' });
  const locked = await speak();
  expect(locked).not.toEqual(before);
  expect(await speak()).toEqual(locked);
  expect((await say()).headers.get('x-seed')).toBe('9');
  await speech.post(`/profiles/${id}/unlock`, {});
  expect(await speak()).toEqual(before);
  expect((await speech.json<object[]>('/profiles'))[0]).toMatchObject({ seed: 4, is_locked: false });
  expect((await say()).headers.get('x-seed')).not.toBe('9');
});

test('a designed voice sounds as it is described now, for one take or from now on', async () => {
  const speech = await startSpeech();
  const design = { name: 'Nora', kind: 'design', instruct: 'female, low pitch', seed: '4' };
  const { id } = (await (await speech.post('/profiles', formOf(design))).json()) as { id: string };
  const hear = async (instruct: string) => {
    const answer = await speech.post('/generate', formOf({ text: 'Who am I?', profile_id: id, instruct }));
    return readWav(new Uint8Array(await answer.arrayBuffer()))?.notes[VOICE_NOTE];
  };
  const sample = async () => Buffer.from(await (await speech.fetch(`/profiles/${id}/audio`)).arrayBuffer());
  const [before, whispered, first] = [await hear('female, low pitch'), await hear('whisper'), await sample()];
  expect(await hear('')).toEqual(before);
  expect(whispered).not.toEqual(before);

  const body = JSON.stringify({ instruct: 'female, low pitch, whisper' });
  const headers = { 'content-type': 'application/json' };
  const changed = await (await speech.fetch(`/profiles/${id}`, { method: 'PUT', headers, body })).json();
  expect(changed).toMatchObject({ vd_states: expect.stringContaining('"Style":"whisper"') });
  expect(await hear('')).toEqual(whispered);
  expect(await sample()).not.toEqual(first);
});
