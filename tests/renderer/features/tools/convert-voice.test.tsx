/*
 * Runs the voice conversion tool against a fake backend, from choosing or recording a source to
 * the result, and checks what is sent, what is refused and what outlives a change of page or
 * choice. show() opens the tool with a given answer and engine and returns the forms that were
 * sent. Source, voice and result live in conversionStore, and recordings not yet converted in
 * waitingSources, so some tests look there directly. The last two check the layout and the
 * language list.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CONVERT_SOURCE_LANGUAGES } from '#page/features/tools/convert/convert-languages.ts';
import { conversionStore, waitingSources } from '#page/features/tools/convert/conversion-state.ts';
import { tr } from '#page/i18n/index.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { LANGUAGES } from '#page/lib/languages/spoken-languages.ts';
import { toast } from '#page/lib/toast.ts';
import type { Answer } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';
import { button, showTool } from '#tests/support/page/tools.tsx';
import { voice } from '#tests/support/page/voices.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';

beforeEach(() => {
  queryClient.clear();
  conversionStore.setState(conversionStore.getInitialState(), true);
});
afterEach(() => vi.unstubAllGlobals());

const tone = await (await fetch(toneUrl())).blob();
/**
 * With an empty type only the file name tells what a clip holds, and the tests use upper-case
 * endings such as "talk.WEBM" to cover that too.
 */
const clip = (name: string, sound: BlobPart = tone, type = '') => new File([sound], name, { type });
/**
 * The button that leads to the tool can bear the same label, so the main one is taken as the last.
 */
const convert = () => button('convert.convert').last();
const option = (name: string) => page.getByRole('option', { name });
const choose = (file: File) => page.getByLabelText(tr('convert.drop_audio')).upload(file);

const able = { supports_cloning: true, supports_voice_conversion: true };

/**
 * The engine's fields are spread over a bare available one, so a test can leave out an ability by
 * passing its own object.
 */
async function show(answer: () => Answer | Promise<Answer>, engine: Partial<EngineBackend> = able) {
  const sent: Record<string, unknown>[] = [];
  const shown = await showTool('convert.convert', {
    'GET /engines': { body: { tts: { active: 'one', backends: [{ id: 'one', available: true, ...engine }] } } },
    'GET /profiles': {
      body: [voice('Ada'), voice('Ben'), voice('Described', { kind: 'design', ref_audio_path: null })],
    },
    'GET /audio/1.wav': { body: tone },
    'POST /convert': async (request) => {
      // The file is replaced by its name, so that whole forms can be compared with toEqual, which
      // also fails on a field too many.
      const { audio, ...choices } = Object.fromEntries(await request.formData());
      sent.push({ audio: (audio as File).name, ...choices });
      return answer();
    },
  });
  return { sent, ...shown };
}

test('a clip is taken, said in another voice, and still there for whoever comes back', async () => {
  const { sent } = await show(() => ({ body: { id: '1', audio_url: '/audio/1.wav', text: 'Turn left' } }));
  // A file without content is refused at once, and the next good choice clears the message.
  await choose(clip('empty.wav', ''));
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('clone.unsupported_audio'));
  await choose(clip('talk.WEBM'));
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(convert()).toHaveAccessibleDescription(tr('convert.need_source_and_voice'));
  // This voice has no recording of its own, which is enough for a plain clip; the film test shows
  // where it isn't.
  await option('Described').click();
  await convert().click();
  await expect.element(page.getByText('Turn left')).toBeVisible();
  expect(sent).toEqual([{ audio: 'talk.WEBM', profile_id: 'Described', match_duration: '1' }]);

  // Goes to another tool and back, so the result has to come from the store and not from the
  // component that was unmounted.
  await button('tools.probe_file').click();
  await button('convert.convert').click();
  await expect.element(page.getByText('Turn left')).toBeVisible();
  // Voice and source both change, yet the result must go on naming the pair it was made from.
  await option('Ada').click();
  await choose(clip('other.wav'));
  const result = page.getByRole('region', { name: tr('convert.result_kicker') });
  await expect.element(result).toHaveTextContent(joinFacts(['Described', 'talk.WEBM']));
  await expect.element(page.getByText('Turn left')).toBeVisible();
});

test('what was recorded waits when another source takes its place, until it has been heard in another voice', async () => {
  await show(() => ({ body: { id: '1', audio_url: '/audio/1.wav', text: 'Turn left' } }));
  await button('clone.record').click();
  // Waits until a second has been recorded, so that there is sound to keep when it stops.
  await expect.element(page.getByRole('timer')).toHaveTextContent('1 s');
  await button('clone.stop_recording').click();
  await expect.poll(() => waitingSources.getAll()).toHaveLength(1);
  const waiting = page.getByRole('button', { name: tr('recording.resume') });
  // While the recording is itself the chosen source there is nothing to go back to; the button
  // comes only after another file has taken its place.
  await expect.element(waiting).not.toBeInTheDocument();
  await choose(clip('talk.wav'));
  await waiting.click();
  // toBe asks for the same File object, so the recording is brought back and not copied.
  expect(conversionStore.getState().file).toBe(waitingSources.getAll()[0]);

  await option('Ada').click();
  await convert().click();
  await expect.element(page.getByText('Turn left')).toBeVisible();
  // A successful conversion takes the recording off the waiting list.
  expect(waitingSources.getAll()).toEqual([]);
  await expect.element(convert()).toBeEnabled();
});

test('a film always keeps its delivery, and needs a voice with a recording', async () => {
  const { sent } = await show(() => ({ body: { id: '1', audio_url: '/audio/1.wav', notes: ['audio_only'] } }));
  // The voice is chosen before the film, so the film has to turn away a choice already made: the
  // option goes, and a hint names the voice.
  await option('Described').click();
  await choose(clip('film.MKV'));
  await expect.element(option('Described')).not.toBeInTheDocument();
  const hint = tr('convert.voice_without_clip', { name: 'Described' });
  await expect.element(page.getByRole('status').filter({ hasText: hint })).toBeVisible();
  await expect.element(convert()).toHaveAccessibleDescription(hint);
  const keep = page.getByRole('switch', { name: tr('convert.keep_delivery') });
  // The switch is on and can't be changed, and the form below carries keep_delivery: "1", which
  // the plain clip's form lacks.
  await expect.element(keep).toBeChecked();
  await expect.element(keep).toHaveAttribute('aria-disabled', 'true');
  await expect.element(page.getByText(tr('convert.match_duration'), { exact: true })).not.toBeInTheDocument();
  await option('Ada').click();
  await convert().click();
  await expect.element(page.getByText(tr('convert.video_audio_only'))).toBeVisible();
  expect(sent).toEqual([{ audio: 'film.MKV', profile_id: 'Ada', match_duration: '1', keep_delivery: '1' }]);
});

test('what is lacking is told with the way to it, and another choice ends what runs', async () => {
  const missing = { error: 'asr_model_missing', message: 'No model listens' };
  // A promise that the test resolves by hand keeps the second conversion running for as long as
  // needed.
  const late = Promise.withResolvers<Answer>();
  const answers = [{ status: 409, body: { detail: missing } }, late.promise];
  // The first request gets the 409 and the second the open promise. There is no third answer,
  // which the count at the end confirms.
  const { sent } = await show(() => answers.shift()!);
  await choose(clip('talk.wav'));
  await option('Ada').click();
  await convert().click();
  const models = page.getByRole('alert').getByRole('link', { name: tr('modelSettings.models') });
  await expect.element(models).toHaveAttribute('href', expect.stringContaining('/settings/models/asr'));
  await convert().click();
  await expect.element(button('convert.converting')).toBeVisible();
  // Another voice ends the running conversion. Its answer is released only afterwards, and must
  // not appear as the result for Ben.
  await option('Ben').click();
  late.resolve({ body: { id: '1', audio_url: '/audio/1.wav', text: 'Too late' } });
  await expect.element(convert()).toBeEnabled();
  expect(conversionStore.getState()).toMatchObject({ voice: 'Ben', result: null });
  expect(sent).toHaveLength(2);
});

test('without an engine that can do it, the page leads to one that could', async () => {
  // supports_voice_conversion is left out, so asking to keep the delivery brings up the notice and
  // disables the button. The empty answer is never asked for.
  await show(() => ({}), { supports_cloning: true });
  await page.getByRole('switch', { name: tr('convert.keep_delivery') }).click();
  const notice = page.getByRole('status').filter({ hasText: tr('convert.keep_delivery_engine_required') });
  await expect.element(notice.getByRole('link')).toHaveAttribute('href', expect.stringContaining('/models/tts'));
  await expect.element(convert()).toBeDisabled();
});

test('a notice that stays never lies over the main button', async () => {
  // The viewport outlasts the test, so its size is put back even when a check fails.
  onTestFinished(() => page.viewport(1280, 900));
  await show(() => ({}));
  await expect.element(option('Ada')).toBeVisible();
  // A duration of 0 keeps the notice up until it is dismissed, so it is there at each height.
  const notice = toast.warning('Something ended', { duration: 0 });
  onTestFinished(() => toast.dismiss(notice));
  const shown = page.getByRole('region', { name: tr('common.notifications') });
  // Tries six heights from 520 to 820, since a clash may show only at some of them.
  for (let height = 520; height <= 820; height += 60) {
    await page.viewport(1000, height);
    // Apart means that one box ends above the other: a notice from 400 to 460 clears a button that
    // starts at 470. The height check keeps an empty region from passing, and polling gives the
    // layout time to settle.
    const apart = () => {
      const [one, other] = [shown, convert()].map((box) => box.element().getBoundingClientRect());
      return one!.height > 0 && (one!.bottom <= other!.top || one!.top >= other!.bottom);
    };
    await expect.poll(apart, { message: `at ${height}` }).toBe(true);
  }
});

test('every language that can be listened for has the name under which it is chosen', () => {
  // Comparing the leftover names with an empty list makes a failure print the languages that don't
  // match.
  expect(CONVERT_SOURCE_LANGUAGES.filter((name) => !LANGUAGES.includes(name))).toEqual([]);
});
