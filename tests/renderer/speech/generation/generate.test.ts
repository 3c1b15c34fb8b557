/*
 * Follows a take from the input to its result: which form fields are sent, how long an answer is
 * waited for, what is read from its headers, and which answers are turned down with a message. The
 * form tests build the request without sending it; the others go through generateClone against
 * answered requests.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { generateAbortMs } from '#page/speech/generation/generate-budget.ts';
import { generateClone } from '#page/speech/generation/generate-clone.ts';
import { toGenerateForm, type GenerateInput } from '#page/speech/generation/generate-form.ts';
import { tr } from '#page/i18n/index.ts';
import { DEFAULT_CLONE_SETTINGS } from '#page/lib/clone-settings.ts';
import { requestOf } from '#shared/wire/request.ts';
import { speak } from '#shared/wire/routes/generate.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

const clip = new File(['sound'], 'mine.ogg');
const plain: GenerateInput = { ...DEFAULT_CLONE_SETTINGS, text: ' Hello ', instruct: '' };

/**
 * The fields are read back from the finished request, so both the form and the route's encoding
 * are covered. Files are reduced to their names to make them comparable as text.
 */
const sent = (input: Partial<GenerateInput>, engine?: string) => {
  const { body } = requestOf(speak, { form: toGenerateForm({ ...plain, ...input }, engine) }).init;
  return Object.fromEntries(
    [...(body as FormData)].map(([name, value]) => [name, value instanceof File ? value.name : value]),
  );
};

test('a take goes out with everything that shapes it', () => {
  // Some values change on the way: 100 steps are cut to 64, and "12.50 s" becomes 12.5. A seed of
  // 0 is a real seed and must not be dropped as falsy, and the blanks around the text stay.
  expect(sent({ seed: 0, presetVoice: 'Ada', duration: '12.50 s', steps: 100 }, 'dedirarur')).toEqual({
    text: ' Hello ',
    seed: '0',
    language: 'Auto',
    num_step: '64',
    wav_bits: '16',
    effect_preset: 'broadcast',
    preset_voice: 'Ada',
    guidance_scale: '2',
    speed: '1',
    denoise: 'true',
    t_shift: '0.1',
    position_temperature: '5',
    class_temperature: '0',
    layer_penalty_factor: '5',
    postprocess_output: 'true',
    duration: '12.5',
  });
});

/**
 * The first comma is a full-width one and has to separate words too. Of male and female only the
 * first stays, and 四川话 and angry drop out.
 */
const style = 'Male， whisper, british accent, 四川话, female, angry';
/**
 * Each row names only the fields it is about, and undefined means that the field must not be sent
 * at all.
 */
const cases: [what: string, input: Partial<GenerateInput>, fields: Record<string, unknown>][] = [
  [
    'a saved voice goes without a clip',
    { profileId: 'p', refAudio: clip, refText: ' ' },
    { profile_id: 'p', ref_audio: undefined, ref_text: undefined },
  ],
  ['a clip keeps its name', { refAudio: clip }, { ref_audio: 'mine.ogg', ref_text: '' }],
  [
    'a recording has none',
    { refAudio: new Blob(['x']), refText: ' So ' },
    { ref_audio: 'audio.wav', ref_text: ' So ' },
  ],
  ['a style is reduced to known words', { instruct: style }, { instruct: 'male, whisper, british accent' }],
  ['a free style stays', { instruct: ' Angry ', instructVocabulary: 'freeform' }, { instruct: 'Angry' }],
  ['a style without known words is left out', { instruct: 'angry' }, { instruct: undefined }],
  [
    'weights go before words',
    { emoVector: [0, 1], emoText: 'sad', emoAlpha: 0.3 },
    { emo_vector: '[0,1]', emo_text: undefined, emo_alpha: undefined },
  ],
  ['words go with their strength', { emoText: ' sad ', emoAlpha: 0.3 }, { emo_text: 'sad', emo_alpha: '0.3' }],
  ['a length can have minutes', { duration: '1:30' }, { duration: '90' }],
  ['odd numbers are left out', { seed: 7.5, duration: 'long' }, { seed: undefined, duration: undefined }],
];
test.each(cases)('%s', (_what, input, fields) => {
  const form = sent(input);
  // A field missing from the form reads as undefined here, which is what lets the rows ask for its
  // absence.
  expect(Object.fromEntries(Object.keys(fields).map((name) => [name, form[name]]))).toEqual(fields);
});

// What the backend reports can outweigh the length: 500 characters with a ceiling of 20,000 get
// more time than 20,000 characters in the row below. A negative ceiling or a word in place of a
// number must still lead to a usable limit.
test.each([
  [0, {}, 6_680_000],
  [113, {}, 31_880_000],
  [500, { queueWait: 3600, modelLoad: 600, cpuAutoCeiling: 20_000 }, 84_880_000],
  [20_000, { textExpansionFactor: 1, cpuAutoCeiling: -5 }, 38_560_000],
  [10, { executionBase: 1500, queueWait: 'long' }, 9_080_000],
])('a text of %i characters under %o is given up after %i ms', (length, reported, ms) => {
  expect(generateAbortMs(length, reported)).toBe(ms);
});

const answerWith = (headers: Record<string, string>) =>
  answerRequests({ 'POST /generate': { body: new Blob(['RIFF']), headers } });

test('an answer is read with what its headers tell', async () => {
  // Numbers are read from the start of a header, so "2.5s" gives 2.5 and "12abc" gives 12, while a
  // header that is absent gives null. The announced length of 4 matches the four bytes of the
  // body. The steps come from the input, as no header tells them.
  answerWith({
    'Content-Length': '4',
    'X-Audio-Id': 'a1',
    'X-Audio-Duration': '2.5s',
    'X-Seed': '12abc',
    'X-Kestrane-Routing': 'cpu_fallback',
    'X-Kestrane-Dropped-Chunks': '2',
  });
  const onProgress = vi.fn();
  const { blob, ...facts } = await generateClone(plain, { onProgress });
  expect(await blob.text()).toBe('RIFF');
  expect(onProgress).toHaveBeenLastCalledWith(100);
  expect(facts).toEqual({
    steps: 16,
    id: 'a1',
    audioPath: null,
    durationSeconds: 2.5,
    genTimeSeconds: null,
    seed: 12,
    routing: { status: 'cpu_fallback', reason: '' },
    dropped: { count: 2, text: '' },
  });
});

test('fewer bytes than announced are a failure, not a take', async () => {
  // Only 4 of the 400 announced bytes arrive, so the sound would be cut off, though the status is
  // that of a success.
  answerWith({ 'Content-Length': '400' });
  await expect(generateClone(plain)).rejects.toThrow(tr('tts_errors.backend_unreachable'));
});

// All three come as successful answers, as a sign-in page in between might, so the status alone
// cannot decide whether there is sound.
test.each(['<h1>Sign in</h1>', { ok: true }, null])('%j is no take', async (body) => {
  answerRequests({ 'POST /generate': { body } });
  await expect(generateClone(plain)).rejects.toThrow(tr('tts_errors.unusable_answer'));
});

test('a script that may take weeks is not given up at once', async () => {
  const body = new Blob(['RIFF']);
  answerRequests({
    'POST /generate': async ({ signal }) => {
      // The pause gives a timer that fires too early the time to abort the request, which the next
      // line would then turn into a failure.
      await new Promise((resolve) => setTimeout(resolve, 50));
      signal.throwIfAborted();
      return { body };
    },
  });
  // Timers hold at most 2,147,483,647 ms, about 24.8 days, and a longer delay fires at once. The
  // limit for 1.5 million characters can exceed that, so it must not reach a timer as it is.
  const take = await generateClone({ ...plain, text: 'a'.repeat(1_500_000) });
  expect(take.blob.size).toBe(4);
});
