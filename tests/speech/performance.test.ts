import { expect, test } from 'vitest';
import { startSpeech } from '#tests/support/speech.ts';

const PATH = '/api/settings/performance-profile';

interface Profile {
  global: string;
  effective: { tts: string };
  targets: { tts: { steps: number } };
}

test('a tier decides how much work goes into a take', async () => {
  const speech = await startSpeech();
  const choose = async (tier: string, family: string | null) => {
    const answer = await speech.post(PATH, { tier, family }, 'PUT');
    expect(await speech.json(PATH)).toEqual(await answer.clone().json());
    const { global, effective, targets } = (await answer.json()) as Profile;
    return [global, effective.tts, targets.tts.steps];
  };
  expect(await choose('fast', null)).toEqual(['fast', 'fast', 8]);
  expect(await choose('max', 'tts')).toEqual(['fast', 'max', 64]);
  expect(await choose('auto', null)).toEqual(['auto', 'quality', 32]);
  expect((await speech.post(PATH, { tier: 'auto', family: 'tts' }, 'PUT')).status).toBe(422);
});
