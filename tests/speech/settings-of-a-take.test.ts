import { coloursOf } from '#speech/speech/colour.ts';
import { describeSpeaker } from '#speech/speech/speaker.ts';
import { Spectrogram } from '#speech/sound/spectrogram.ts';
import { readSamples, readWav } from '#speech/sound/wav.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

const distance = (a: readonly number[], b: readonly number[]) =>
  a.reduce((sum, value, i) => sum + Math.abs(value - (b[i] ?? 0)), 0);

/** How far the spectrum of one sound is from another's, from a bin upwards. */
function difference(one: Float32Array, other: Float32Array, from = 0) {
  const [a, b] = [new Spectrogram(one), new Spectrogram(other)];
  let [apart, whole] = [0, 0];
  for (let at = 0; at < a.real.length; at++) {
    if (at % 513 < from) continue;
    const level = Math.hypot(a.real[at]!, a.imaginary[at]!);
    apart += (level - Math.hypot(b.real[at] ?? 0, b.imaginary[at] ?? 0)) ** 2;
    whole += level ** 2;
  }
  return apart / whole;
}

async function startTaking() {
  const speech = await startSpeech();
  return async (settings: Record<string, string> = {}) => {
    const form = formOf({
      text: 'Every word counts.',
      preset_voice: 'Ada',
      seed: '7',
      effect_preset: 'raw',
      num_step: '16',
      ...settings,
    });
    const file = new Uint8Array(await (await speech.post('/generate', form)).arrayBuffer());
    const wav = readWav(file);
    if (!wav) throw new Error('No take');
    return readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
  };
}

test('the same settings give the same take; refinement, noise and polish are heard', async () => {
  const take = await startTaking();
  const usual = await take();
  expect(await take()).toEqual(usual);

  const finest = await take({ num_step: '64' });
  const roughness = difference(finest, await take({ num_step: '8' }));
  expect(roughness).toBeGreaterThan(2 * difference(finest, await take({ num_step: '32' })));
  const late = await take({ t_shift: '1' });
  expect(difference(finest, late, 170)).toBeGreaterThan(1.5 * difference(finest, usual, 170));

  // A pause lets the room be heard.
  const noiseOf = async (denoise: string) =>
    describeSpeaker(await take({ text: 'Every word counts. Every pause does.', denoise }), 24_000).noise;
  expect(await noiseOf('false')).toBeGreaterThan((await noiseOf('true')) + 6);
  expect((await take({ postprocess_output: 'false' })).length).toBeGreaterThan(usual.length + 1000);
});

test('guidance, balance and both variations are heard', async () => {
  const take = await startTaking();
  const coloured = async (settings: Record<string, string>) => coloursOf(new Spectrogram(await take(settings)));
  const [weak = 0, , , , , soft = 0] = await coloured({ guidance_scale: '1' });
  const [strong = 0, , , , , sharp = 0] = await coloured({ guidance_scale: '4' });
  expect(strong - sharp).toBeGreaterThan(weak - soft + 2);
  const [dark = 0, , , , , dull = 0] = await coloured({ layer_penalty_factor: '0' });
  const [thin = 0, , , , , bright = 0] = await coloured({ layer_penalty_factor: '10' });
  expect(dark - dull).toBeGreaterThan(thin - bright + 15);

  const strays = async (settings: Record<string, string>) =>
    distance(await coloured({ ...settings, seed: '1' }), await coloured({ ...settings, seed: '2' }));
  expect(await strays({ class_temperature: '2' })).toBeGreaterThan((await strays({})) + 8);
  const still = { position_temperature: '0' };
  const moving = { position_temperature: '10' };
  expect(difference(await take(still), await take({ ...still, seed: '2' }))).toBeLessThan(0.05);
  expect(difference(await take(moving), await take({ ...moving, seed: '2' }))).toBeGreaterThan(0.1);
});

test('a mood that the manuscript of a story names is heard', async () => {
  const speech = await startSpeech();
  const seconds = async (wish: Record<string, string> = {}) => {
    const form = formOf({ text: 'Every word counts.', seed: '7', ...wish });
    return Number((await speech.post('/generate', form)).headers.get('x-audio-duration'));
  };
  expect(await seconds({ emotion: 'sad' })).toBeGreaterThan((await seconds()) * 1.1);
});
