/*
 * Drives the voice design page in a browser against stubbed HTTP answers and checks both what is
 * on screen and what lands in the shared design draft. A test usually seeds the draft store,
 * mounts the page through show with the answers it needs, acts through the locators and then reads
 * readDesignDraft, the request log or the captured forms. The draft, the query cache and the open
 * take live outside the page and outlast it, so they are set back before each test. One test needs
 * no page and calls nextOpenTake directly.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { DesignPage } from '#page/features/design/design-page.tsx';
import { nextOpenTake } from '#page/features/design/use-follow-latest-take.ts';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { parseDesignDraft } from '#page/lib/voices/design-draft.ts';
import {
  changeDesignDraft,
  openDesignProfile,
  readDesignDraft,
  writeDesignDraft,
} from '#page/lib/voices/design-draft-store.ts';
import { GenerationProvider } from '#page/speech/generation/generation-provider.tsx';
import { reuseDesignTake } from '#page/speech/takes/reuse-design-take.ts';
import { openTake } from '#page/speech/takes/take-memory.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { take, voice } from '#tests/support/page/voices.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';

// Without this, a draft or a cached profile list from one test would show up in the next. The text
// gives the page something to speak, and seed 7 is the number that later expectations look for in
// drafts and forms.
beforeEach(() => {
  queryClient.clear();
  openTake(null);
  writeDesignDraft({ ...parseDesignDraft(null), text: 'Good evening', seed: 7 });
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Two kinds of starting point. The narrator has its voice only as an instruct string that must be
 * taken apart, while the demo brings ready attrs together with a script and a language.
 */
const personalities = [
  { id: 'narrator', name: 'A narrator', instruct: 'male, low pitch' },
  { id: 'captain', name: 'Old captain', is_demo: true, script: 'Ahoy', attrs: { Age: 'elderly' }, language: 'English' },
];

/**
 * Both arguments are spread last, so they win over the defaults: a test that passes 'GET
 * /profiles' replaces the empty list. The returned log holds lines such as 'POST
 * /design/describe', and unmount is for a test that visits the page twice.
 */
async function show(engine: Partial<EngineBackend> = {}, more: Parameters<typeof answerRequests>[0] = {}) {
  const tts = { active: 'dedirarur', backends: [{ id: 'dedirarur', available: true, ...engine }] };
  const requests = answerRequests({
    'GET /engines': { body: { tts } },
    'GET /profiles': { body: [] },
    'GET /history': { body: [] },
    'GET /personalities': { body: personalities },
    ...more,
  });
  const { unmount } = await showStudio({
    pages: { '/design': DesignPage },
    frame: () => (
      <GenerationProvider>
        <main className="@container/workspace flex h-dvh flex-col">
          <Outlet />
        </main>
      </GenerationProvider>
    ),
  });
  return { requests, unmount };
}
/**
 * The exact match matters for 'Ida', which would otherwise also find the speaker button, whose
 * name ends in ': Ida'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const description = () => page.getByRole('textbox', { name: tr('clone.describe_label') });
/**
 * The same words may stand on the page more than once, and a click needs a locator that comes down
 * to one element.
 */
const section = (name: string) => page.getByText(name, { exact: true }).first();
/**
 * Only attrs and the leftover words differ between tests; matched is a fixed filler.
 */
const described = (attrs: object, unmatched: string[] = []): Answer => ({ body: { attrs, matched: ['x'], unmatched } });
const asked = (requests: string[]) => requests.filter((line) => line === 'POST /design/describe').length;

test('a description becomes details once the typing rests, and an answer to older words counts no more', async () => {
  // Held open by hand, so that the answer to the first words can arrive after newer words were
  // typed.
  const late = Promise.withResolvers<Answer>();
  const { requests } = await show(
    {},
    {
      'POST /design/describe': async (request) => {
        const { description: words } = (await request.json()) as { description: string };
        // Answers go by the words in the body, not by order of arrival: 'A man' waits for the late
        // promise, anything else is answered at once.
        return words === 'A man' ? late.promise : described({ Gender: 'female', Pitch: 'loud' }, ['calm']);
      },
    },
  );
  await description().fill('A man');
  await expect.poll(() => asked(requests)).toBe(1);
  // With everything selected, the first letter replaces 'A man' instead of following it.
  (description().element() as HTMLTextAreaElement).select();
  // Each letter is an input event of its own, twelve in a row. The count of 2 below shows that
  // they led to one further request and not to twelve.
  for (const letter of 'A calm woman') document.execCommand('insertText', false, letter);
  // The old answer is let through while the newer words stand in the field. If it were applied,
  // Gender would end up as 'male'.
  late.resolve(described({ Gender: 'male' }));
  await expect.element(page.getByText(tr('clone.describe_unmatched', { items: 'calm' }))).toBeVisible();
  expect(asked(requests)).toBe(2);
  // Gender comes from the second answer. Its 'loud' does not get into the draft as a pitch, which
  // stays at 'Auto'.
  expect(readDesignDraft()).toMatchObject({ description: 'A calm woman', attrs: { Gender: 'female', Pitch: 'Auto' } });
  // A description of nothing but a blank does not wipe the details that were found before.
  await description().fill(' ');
  expect(readDesignDraft().attrs.Gender).toBe('female');
});

test('words that were left before anyone read them are read at the next visit', async () => {
  // Written before the page mounts, so no typing can set off the reading; the visit itself has to.
  writeDesignDraft({ ...readDesignDraft(), description: 'A woman' });
  await show({}, { 'POST /design/describe': described({ Gender: 'female' }) });
  await expect.poll(() => readDesignDraft().attrs.Gender).toBe('female');
});

test('who asks for the take before the description is understood gets it right after', async () => {
  // Stays open until after the shortcut, so the take is asked for while the description is still
  // being read.
  const answer = Promise.withResolvers<Answer>();
  const instructs: unknown[] = [];
  await show(
    {},
    {
      'POST /design/describe': () => answer.promise,
      'POST /generate': async (request) => {
        instructs.push((await request.formData()).get('instruct'));
        // The failure ends the take as soon as its form is noted, and the detail doubles as the
        // sign on screen that the request went out.
        return { status: 500, body: { detail: 'Enough' } };
      },
    },
  );
  await description().fill('A man');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  answer.resolve(described({ Gender: 'male' }));
  await expect.element(page.getByText('Enough')).toBeVisible();
  // Exactly one request, with the understood detail in it. A take sent off too early would add an
  // entry or lack 'male'.
  expect(instructs).toEqual(['male']);
});

test('a failed reading can be tried again, and an engine that reads for itself needs none', async () => {
  // Read anew at each request, so flipping it mends the backend between the first try and the
  // retry.
  let broken = true;
  const { unmount } = await show(
    {},
    { 'POST /design/describe': () => (broken ? { status: 500 } : described({ Gender: 'male' })) },
  );
  await description().fill('A man');
  await expect.element(button(tr('backend.retry'))).toBeVisible();
  broken = false;
  await button(tr('backend.retry')).click();
  await expect.poll(() => readDesignDraft().attrs.Gender).toBe('male');
  await unmount();

  // The cached engine list of the first visit has no instruct_vocabulary and must not answer for
  // the second.
  queryClient.clear();
  // The reading never settles here while the draft still holds 'A man', so an enabled button shows
  // that the page does not wait for it.
  await show({ instruct_vocabulary: 'freeform' }, { 'POST /design/describe': () => new Promise(() => undefined) });
  await expect.element(page.getByText(tr('clone.describe_freeform'))).toBeVisible();
  await expect.element(button(tr('clone.synthesize'))).toBeEnabled();
});

test('a voice is picked, spoken, saved, and then speaks again as the saved one', async () => {
  // Takes and saves share one list in order of arrival: a take, the save, then another take.
  const forms: Record<string, unknown>[] = [];
  const note = async (request: Request) => void forms.push(Object.fromEntries(await request.formData()));
  // Shared by both profile answers: what is saved is pushed here, and a later GET /profiles lists
  // it.
  const voices: VoiceProfile[] = [];
  await show(
    {},
    {
      'GET /profiles': () => ({ body: voices }),
      'POST /profiles': async (request) => {
        await note(request);
        // note has just pushed the form of this very request, so the last entry is the one being
        // saved.
        const { vd_states } = forms.at(-1) as { vd_states: string };
        voices.push(voice('Ida', { kind: 'design', seed: 7, vd_states, language: 'English', ref_audio_path: null }));
        return { body: voices[0]! };
      },
      'POST /generate': async (request) => {
        await note(request);
        return { status: 500, body: { detail: 'Enough' } };
      },
    },
  );
  await section(tr('clone.details')).click();
  await button(tr('clone.dialect_sichuan')).click();
  // Dialect and English accent exclude each other, so this pick clears the one before, and the
  // page names the cleared category.
  await button(tr('clone.opt_british_accent')).click();
  await expect
    .element(page.getByText(tr('clone.vd_exclusive_cleared', { cleared: tr('clone.cat_ChineseDialect') })))
    .toBeVisible();
  // One more than 2147483647, the largest signed 32-bit integer. The draft refuses it and keeps 7.
  await page.getByRole('spinbutton').fill('2147483648');
  expect(readDesignDraft().seed).toBe(7);
  await button(tr('clone.synthesize')).click();
  await expect.element(page.getByText('Enough')).toBeVisible();

  // The blanks around the name are cut off before it is sent; the form below has plain 'Ida'.
  await page.getByRole('textbox', { name: tr('clone.profile_name') }).fill(' Ida ');
  await userEvent.keyboard('{Enter}');
  const speaker = page.getByRole('button', { name: `${tr('cloneFlow.change_voice')}: Ida` });
  await expect.element(speaker).toBeVisible();
  // The form went out with 'Auto' and the stub answered 'English', so the setting follows the
  // saved voice.
  expect(cloneSettingsStore.getState().language).toBe('English');
  await description().click();
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.poll(() => forms).toHaveLength(3);
  // Form values arrive as text, hence '7'. The first take describes the voice through instruct,
  // and the last one names the saved profile.
  expect(forms).toMatchObject([
    { text: 'Good evening', instruct: 'british accent', seed: '7' },
    { name: 'Ida', kind: 'design', seed: '7', instruct: 'british accent', language: 'Auto' },
    { text: 'Good evening', seed: '7', profile_id: 'Ida' },
  ]);
  // The recipe travels as JSON text. The cleared dialect must leave no key behind in picks, which
  // the exact comparison would catch.
  expect(JSON.parse(String(forms[0]!['design_recipe']))).toEqual({
    description: '',
    picks: { EnglishAccent: 'british accent' },
  });

  await page
    .getByRole('tab', { name: tr('clone.savedTab') })
    .first()
    .click();
  await expect.element(button('Ida')).toHaveAttribute('aria-pressed', 'true');
  await speaker.click();
  await expect.element(button('Ida')).toHaveFocus();
  // Another seed is another voice than the saved one, so the page lets go of Ida and her speaker
  // button disappears.
  await page.getByRole('spinbutton').fill('8');
  await expect.element(speaker).not.toBeInTheDocument();
});

test('while a take arrives, its button tells how much of it is there', async () => {
  let rest: ReadableStreamDefaultController<Uint8Array> | undefined;
  // Hands over 42 bytes and stays open. Against the content-length of 100 below, that makes the
  // 42% on the button.
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      rest = controller;
      controller.enqueue(new Uint8Array(42));
    },
  });
  await show({}, { 'POST /generate': { headers: { 'content-length': '100' }, body } });
  await button(tr('clone.synthesize')).click();
  // The seconds depend on how fast the test runs, so only their form is checked, as in '42% ·
  // 0.3s'.
  await expect.element(button(tr('synthesisState.receiving'))).toHaveTextContent(/42% · \d+\.\ds$/);
  await button(tr('clone.cancel_generation')).click();
  // Ends the stream that was left open; if cancelling has already closed it, this does nothing.
  rest?.error(new Error('Enough'));
});

test('a starting point brings a whole voice and can be let go of; a demo brings its words too', async () => {
  writeDesignDraft({ ...readDesignDraft(), description: 'A shy boy', text: '' });
  await show({}, { 'POST /design/describe': described({}) });
  const narrator = button(tr('clone.personality_narrator'));
  await narrator.click();
  // The description gives way and the seed stays. 'male, low pitch' is split at the comma, and
  // each part lands in its own category.
  expect(readDesignDraft()).toMatchObject({ description: '', seed: 7, attrs: { Gender: 'male', Pitch: 'low pitch' } });
  await expect.element(narrator).toHaveAttribute('aria-pressed', 'true');
  changeDesignDraft((draft) => ({ ...draft, text: 'Good night' }));
  // A second click on the pressed starting point lets go of it, and its details fall back to
  // 'Auto'.
  await narrator.click();
  expect(readDesignDraft().attrs.Gender).toBe('Auto');
  await page.getByRole('button', { name: `${tr('demo.preset_use')} Old captain` }).click();
  expect(readDesignDraft()).toMatchObject({ text: 'Ahoy', attrs: { Age: 'elderly' } });
  expect(cloneSettingsStore.getState().language).toBe('English');
  await expect.element(page.getByRole('textbox', { name: tr('clone.text_label') })).toHaveValue('Ahoy');
  // What was written and described waits; the starting point itself was no loss.
  const resume = page.getByRole('button', { name: tr('designWorkspace.resume') });
  // Designs come back last in, first out: 'Good night' gave way to the demo, 'A shy boy' before
  // that to the narrator. After two clicks nothing waits any more.
  await resume.click();
  expect(readDesignDraft()).toMatchObject({ text: 'Good night' });
  await resume.click();
  expect(readDesignDraft()).toMatchObject({ description: 'A shy boy' });
  await expect.element(resume).not.toBeInTheDocument();
});

test('the demos stay while somebody writes, and give way to words that come with a voice', async () => {
  writeDesignDraft({ ...readDesignDraft(), text: '' });
  await show();
  const demo = page.getByText('Old captain');
  await page.getByRole('textbox', { name: tr('clone.text_label') }).fill('Good night');
  await button(tr('clone.personality_narrator')).click();
  await expect.element(demo).toBeVisible();
  // These words come through the store and not from the keyboard, and with them the demo goes,
  // unlike with 'Good night' above.
  writeDesignDraft({ ...readDesignDraft(), text: tr('demo.first_words') });
  await expect.element(demo).not.toBeInTheDocument();
});

test('an open take gives way to the next one, unless another is opened meanwhile', () => {
  const [a, b, c] = [take('a'), take('b'), take('c')];
  // One object is handed to all the calls, which build on each other. The second and the last call
  // look alike, yet only the second yields a take: in between b was open, then a again, so c is no
  // longer followed.
  const seen = { output: null, open: 'a', pending: null };
  // b is announced but not in the list yet, so there is nothing to open; the next call finds it
  // there.
  expect(nextOpenTake(seen, a, 'b', [a])).toBeUndefined();
  expect(nextOpenTake(seen, a, 'b', [b, a])).toBe(b);
  expect(nextOpenTake(seen, b, 'c', [b, a])).toBeUndefined();
  expect(nextOpenTake(seen, a, 'c', [b, a])).toBeUndefined();
  expect(nextOpenTake(seen, a, 'c', [c, b, a])).toBeUndefined();
});

test('a design that gave way waits on the page, whatever else is opened in the meantime', async () => {
  changeDesignDraft((draft) => ({ ...draft, description: 'A shy boy' }));
  // The first design gives way before the page exists, so what waits must be held outside the
  // page.
  openDesignProfile(voice('Ida', { kind: 'design' }));
  await show();
  changeDesignDraft((draft) => ({ ...draft, text: 'Good night' }));
  // The first reuse displaces Ida with 'Good night'. The second displaces an untouched reused
  // design, which is not offered later.
  for (const text of ['One', 'Two']) reuseDesignTake(take(text, { mode: 'design', instruct: 'female' }));
  const resume = page.getByRole('button', { name: tr('designWorkspace.resume') });
  // First comes the saved voice with what was written for it.
  await resume.click();
  expect(readDesignDraft()).toMatchObject({ profileId: 'Ida', text: 'Good night' });
  await resume.click();
  // This design was left with 'Good evening'. The newer words stay, and only the voice comes back.
  expect(readDesignDraft()).toMatchObject({ profileId: null, description: 'A shy boy', text: 'Good night' });
  await expect.element(resume).not.toBeInTheDocument();
});
