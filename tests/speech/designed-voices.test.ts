import { describeSpeaker } from '#speech/speech/speaker.ts';
import { readSamples, readWav } from '#speech/speech/wav.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

async function say(speech: Speech, instruct: string, seed = 7, more: Record<string, string> = {}) {
  const text = 'Where did the three of them go?';
  const answer = await speech.post('/generate', formOf({ text, instruct, seed: String(seed), num_step: '8', ...more }));
  const file = Buffer.from(await answer.arrayBuffer());
  const wav = readWav(file)!;
  // Without the notes of the file, which name the voice.
  const sound = file.subarray(wav.start, wav.start + wav.length);
  const samples = readSamples(sound, wav);
  return { sound, seconds: samples.length / wav.sampleRate, ...describeSpeaker(samples, wav.sampleRate) };
}

test('a designed voice is as high, as old and as fast as it is described, and comes back with its seed', async () => {
  const speech = await startSpeech();
  for (const gender of ['male', 'female']) {
    const heights: number[] = [];
    for (const pitch of ['very low', 'moderate', 'very high'])
      heights.push((await say(speech, `${gender}, ${pitch} pitch`)).hertz);
    for (const [at, hertz] of heights.entries()) expect(hertz).toBeGreaterThan(1.2 * (heights[at - 1] ?? 0));
  }
  const man = await say(speech, 'male, young adult');
  const child = await say(speech, 'child');
  const old = await say(speech, 'male, elderly');
  expect(child.hertz).toBeGreaterThan(2 * man.hertz);
  expect(old.seconds).toBeGreaterThan(1.15 * man.seconds);

  const again = await say(speech, 'male, young adult');
  expect(again.sound.equals(man.sound)).toBe(true);
  const other = await say(speech, 'male, young adult', 8);
  expect(other.colour).not.toEqual(man.colour);
  const accents = ['american', 'british', 'indian', 'russian'];
  const sounds = new Set<string>();
  for (const accent of accents)
    sounds.add((await say(speech, `male, young adult, ${accent} accent`)).sound.toString('latin1'));
  expect(sounds.size).toBe(accents.length);
});

test('a locked voice keeps the sound of its take whatever becomes of the take', async () => {
  const speech = await startSpeech();
  const saved = await speech.post('/profiles', formOf({ name: 'Nora', kind: 'design', instruct: 'female', seed: '4' }));
  const { id } = (await saved.json()) as { id: string };
  const take = await speech.post(
    '/generate',
    formOf({ text: 'Keep me.', instruct: 'male, very low pitch', seed: '9' }),
  );
  const history_id = take.headers.get('x-audio-id')!;
  const speak = () => say(speech, '', 9, { profile_id: id });
  const before = await speak();
  expect((await speech.post(`/profiles/${id}/lock`, formOf({ history_id, seed: '9' }))).status).toBe(200);
  await speech.fetch(`/history/${history_id}`, { method: 'DELETE' });
  const locked = await speak();
  expect(locked.hertz).toBeLessThan(0.6 * before.hertz);
  expect((await speak()).sound.equals(locked.sound)).toBe(true);
  await speech.post(`/profiles/${id}/unlock`, {});
  expect((await speak()).sound.equals(before.sound)).toBe(true);
});
