import { startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

const texts = {
  de: {
    'Voice not found': 'Diese Stimme gibt es nicht',
    'There is no engine "{{id}}"': 'Eine Engine namens „{{id}}“ gibt es nicht',
  },
};

test('speaks the language of whoever asks, and English to everybody else', async () => {
  const speech = await startSpeech({ conditions: { texts } });
  const detail = async (language?: string) => {
    const headers = language ? { 'accept-language': language } : undefined;
    const answer = await speech.fetch('/profiles/gone/audio', { headers });
    return ((await answer.json()) as { detail: string }).detail;
  };
  const german = texts.de['Voice not found'];
  expect(await detail('de')).toBe(german);
  expect(await detail('en;q=0.5, fr, de-AT;q=0.8')).toBe(german);
  for (const other of [undefined, '*', 'fr', 'en-GB, de']) expect(await detail(other), other).toBe('Voice not found');
});
