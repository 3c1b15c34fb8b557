import { findSystemListener } from '#speech/native/system-listener.ts';
import { open } from '#speech/native/pocketsphinx.ts';
import { designVoice } from '#speech/speech/designed-voice.ts';
import { say } from '#speech/speech/say.ts';
import { describeSpeaker } from '#speech/speech/speaker.ts';
import { OUTPUT_RATE } from '#speech/speech/rates.ts';
import { clonedVoice, type Voice } from '#speech/speech/voice.ts';
import { expect, test } from 'vitest';

const speak = async (text: string, voice: Voice, speed = 1) => {
  const { samples } = await say({ text, language: 'en-us', voice, speed, recorded: true });
  return { samples, sampleRate: OUTPUT_RATE };
};

test('English is understood, whether a woman or a man says it', async () => {
  const listener = await open(findSystemListener()!.files, 1);
  for (const who of ['female', 'male']) {
    const sound = await speak('The doctor told me to drink more water and sleep well.', designVoice(who, 0));
    const { lines } = await listener.listen(sound, {});
    expect(lines.map(({ text }) => text)).toEqual(['the doctor told me to drink more water and sleep well']);
  }
});

test('a clone speaks as high as its owner, whoever lends the voice, and as fast as is wished', async () => {
  const text = 'That evening, a lamp was burning upstairs.';
  for (const [hertz, longTract] of [
    [92, true],
    [135, true],
    [175, false],
    [230, false],
  ] as const) {
    const voice = clonedVoice({ hertz, longTract, colour: [20, 10, 0, -8, -10, -12], noise: -50 });
    const { samples } = await speak(text, voice);
    expect(Math.abs(describeSpeaker(samples, OUTPUT_RATE).hertz / hertz - 1), `${hertz} Hz`).toBeLessThan(0.06);
    const hurried = await speak(text, voice, 1.5);
    expect(samples.length / hurried.samples.length).toBeCloseTo(1.5, 1);
  }
});

test('whatever is written is spoken, and what no English voice can read is left to the other synthesizer', async () => {
  const voice = designVoice('female', 0);
  const lengthOf = async (text: string) => (await speak(text, voice)).samples.length / OUTPUT_RATE;
  expect(await lengthOf(`Late${'.'.repeat(390)}`)).toBeLessThan(2);
  // Not letter by letter.
  expect(await lengthOf('Mm-hm.')).toBeLessThan(1.5);
  expect((await speak("[['aIl@nd]]", voice)).samples.length).toBe((await speak('Island', voice)).samples.length);
  expect(await lengthOf('Привет')).toBeGreaterThan(0.3);
});
