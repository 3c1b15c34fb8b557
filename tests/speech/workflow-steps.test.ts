/*
 * Tests two steps that a workflow can call on their own, translating lines of text and levelling
 * speech, each through the running service. The refusals are checked as well, by their status or
 * the code that names the reason.
 */
import { readSamples, readWav } from '#speech/sound/wav.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

interface Translated {
  translated: { id: string; text: string }[];
}

test('translates texts line by line, by way of a third language too, and says what it can’t', async () => {
  const speech = await startSpeech();
  const translate = (text: string, target_lang: string, more: object = {}) =>
    speech.post('/dub/translate', {
      segments: [
        { id: 'a', text },
        { id: 'b', text: 'The house is red.' },
      ],
      source_lang: 'en',
      target_lang,
      provider: 'argos',
      ...more,
    });
  // The quoted command, the semicolon and the empty line have to come through untouched, while the
  // words around them are translated.
  const spanish = (await (await translate('A dog; `$(x)`\n\nThank you.', 'es')).json()) as Translated;
  expect(spanish.translated).toEqual([
    { id: 'a', text: 'Un perro; `$(x)`\n\nGracias.' },
    { id: 'b', text: 'La casa es roja.' },
  ]);
  // A bus is called ônibus in Brazil but autocarro in Portugal, so the region counts.
  const brazilian = (await (await translate('The bus', 'pt-BR')).json()) as Translated;
  expect(brazilian.translated.map(({ text }) => text)).toEqual(['O ônibus', 'A casa é vermelha.']);

  // A known code is reported by its English name, and an unknown language just as it was given.
  for (const [language, name] of [
    ['ja', 'Japanese'],
    ['Ancient Greek', 'Ancient Greek'],
  ] as const) {
    const strange = await translate('Hello', language);
    expect([strange.status, await strange.json()]).toEqual([
      422,
      expect.objectContaining({ code: 'unsupported_translation_language', languages: [name] }),
    ]);
  }
  expect(await (await translate('Hello', 'es', { source_lang: '' })).json()).toMatchObject({
    code: 'source_language_required',
  });
});

test('evens out speech up to the peak that was asked for', async () => {
  const speech = await startSpeech();
  const spoken = await speech.post('/generate', formOf({ text: 'One small step.', preset_voice: 'Ada' }));
  const audio = await spoken.blob();
  // These targets mean peaks of about 0.79 and 0.25, too far apart for one recording to meet both
  // unchanged.
  for (const target of [-2, -12]) {
    const answer = await speech.post('/tools/normalize-speech', formOf({ audio, target_dbfs: String(target) }));
    const file = new Uint8Array(await answer.arrayBuffer());
    const wav = readWav(file)!;
    const samples = readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
    const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    // One decimal place allows a deviation of less than 0.05 dB.
    expect(20 * Math.log10(peak)).toBeCloseTo(target, 1);
  }
  const text = new File(['no sound'], 'workflow.wav');
  const refused = await speech.post('/tools/normalize-speech', formOf({ audio: text, target_dbfs: '-2' }));
  expect(refused.status).toBe(422);
});
