/*
 * Checks that one conversion runs at a time, which form fields it sends, and that a failed one
 * makes room for the next.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { activeAppWorkCount } from '#page/lib/backend/activities.ts';
import { convertSpeech } from '#page/speech/generation/convert-speech.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

test('a recording is converted alone, with what was chosen, and leaves room for the next', async () => {
  const sent: Record<string, unknown>[] = [];
  // The first answer is held back, so that the conversion is still running when another is tried.
  const first = Promise.withResolvers<{ status: number; body: object }>();
  answerRequests({
    'POST /convert': async (request) => {
      sent.push(Object.fromEntries(await request.formData()));
      return sent.length === 1 ? first.promise : { body: { id: '1', audio_url: '/audio/1.wav' } };
    },
  });
  const audio = new File(['sound'], 'talk.mp3');
  const { signal } = new AbortController();
  // A signal aborted beforehand must not occupy the place either, or the call after it would be
  // refused.
  await expect(convertSpeech(audio, 'ada', true, AbortSignal.abort())).rejects.toThrow('aborted');
  const running = convertSpeech(audio, 'ada', true, signal);
  await expect(convertSpeech(audio, 'ada', true, signal)).rejects.toThrow(/already/i);
  // The refused call is not counted as work; the running one is, until it ends.
  expect(activeAppWorkCount()).toBe(1);
  first.resolve({ status: 409, body: { detail: { error: 'asr_model_missing', message: 'No model' } } });
  await expect(running).rejects.toMatchObject({ status: 409, payload: { detail: { error: 'asr_model_missing' } } });
  expect(await convertSpeech(audio, 'ada', false, signal, { language: 'French', keepsDelivery: true })).toMatchObject({
    id: '1',
  });
  // Of four calls only two were sent. The duration flag goes out either way, language and delivery
  // only when chosen.
  expect(sent).toEqual([
    { audio: expect.objectContaining({ name: 'talk.mp3' }), profile_id: 'ada', match_duration: '1' },
    { audio: expect.anything(), profile_id: 'ada', match_duration: '0', language: 'French', keep_delivery: '1' },
  ]);
  expect(activeAppWorkCount()).toBe(0);
});
