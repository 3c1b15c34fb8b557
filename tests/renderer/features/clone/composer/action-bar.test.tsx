/*
 * Checks the bar that starts a take: its button and progress, the reasons it can't be pressed, and
 * the panels for quality, emotion and voice controls. Engines, models and takes are answered by
 * scripted routes, while the chosen settings live in a store outside the page. Each test begins
 * from default settings with a voice and a text, so that the button works unless the test takes
 * something away. What the user changes is checked in that store as well as on the screen. Most
 * tests mount the bar with just its providers; a few need the whole studio around it.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { ClonePage } from '#page/features/clone/clone-page.tsx';
import { ActionBar } from '#page/features/clone/composer/action-bar.tsx';
import { GenerationProvider } from '#page/speech/generation/generation-provider.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { cloneSettingsStore, DEFAULT_CLONE_SETTINGS, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { useEngineSetup } from '#page/components/models/use-engine-setup.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';

// The settings store and the query cache outlast a test. The voice and the text are set because
// the button stays disabled without something to say.
beforeEach(() => {
  queryClient.clear();
  patchCloneSettings({ ...DEFAULT_CLONE_SETTINGS, selectedProfileId: 'Ada', text: 'Hello' });
});
afterEach(() => {
  vi.unstubAllGlobals();
  outsideAddresses.repository = null;
});

/**
 * The setup comes from a hook, so it has to be called in a component that is mounted below the
 * query provider.
 */
const Bar = () => <ActionBar setup={useEngineSetup('clone')} />;

/**
 * The first argument is merged into the one available engine. Routes in the second are spread last
 * and win: a test that brings its own list of engines replaces this one, and the first argument
 * then has no effect.
 */
async function showBar(engine: Partial<EngineBackend>, more: Parameters<typeof answerRequests>[0] = {}) {
  const tts = { active: 'dedirarur', backends: [{ id: 'dedirarur', available: true, ...engine }] };
  answerRequests({ 'GET /engines': { body: { tts } }, 'GET /profiles': { body: [voice('Ada')] }, ...more });
  await page.viewport(900, 800);
  await render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <GenerationProvider>
          <Bar />
        </GenerationProvider>
      </KitProvider>
    </QueryClientProvider>,
  );
}
const button = (name: string) => page.getByRole('button', { name });
const settings = () => cloneSettingsStore.getState();

test('a take tells its stage, how far it is and how long it takes, and can be stopped', async () => {
  await showBar(
    {},
    {
      'GET /model/status': { body: { status: 'loading', loading: true, sub_stage: 'loading_weights', progress: 41.6 } },
      'POST /generate': (request) => {
        // The take never finishes by itself. Only the abort settles it, so the working state lasts
        // until the test stops it.
        const sound = Promise.withResolvers<Response>();
        request.signal.addEventListener('abort', () => sound.reject(request.signal.reason));
        return sound.promise;
      },
    },
  );
  const generate = button(tr('clone.synthesize'));
  // The button that stops the take appears below the second press.
  const { width } = (await generate.findElement()).getBoundingClientRect();
  // Pressed near the right edge, where the stop button comes up. The second half of a double click
  // must not be taken for a stop, so the take is still running afterwards.
  await generate.dblClick({ position: { x: width - 8, y: 8 }, delay: 40 });
  const working = button(tr('synthesisState.loading_weights'));
  await expect.element(working).toBeDisabled();
  await expect.element(working).toHaveFocus();
  // The label rounds 41.6 to 42, while the progress bar keeps the exact value for assistive
  // technology.
  await expect.element(working).toHaveTextContent(/42% · \d+\.\ds$/);
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '41.6');
  (await button(tr('clone.cancel_generation')).findElement()).focus();
  // The second press means the stop, too, and begins no other take where Generate comes back.
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(generate).toBeEnabled();
  await expect.element(generate).toHaveFocus();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await generate.click();
  await button(tr('clone.cancel_generation')).click();
  // A detail of 2 marks the second click of a double click. It arrives on the button that has come
  // back under the pointer, and must not begin another take.
  (await generate.findElement()).dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
  // Gives the page a frame to show a take that was begun by mistake. Checked at once, the button
  // could still look idle.
  await new Promise(requestAnimationFrame);
  expect(generate.query()).toBeEnabled();
});

test('a take that failed is reported from where it failed', async () => {
  // The report has an address to go to in this test alone; the hook above takes it away again.
  outsideAddresses.repository = { home: 'https://code.example/o', facts: '' };
  answerRequests({
    'GET /engines': { body: { tts: { active: 'a', backends: [{ id: 'a', available: true }] } } },
    'GET /profiles': { body: [voice('Ada')] },
    'POST /generate': { status: 500, body: { detail: 'No reel' } },
  });
  const frame = () => (
    <GenerationProvider>
      <Bar />
    </GenerationProvider>
  );
  await showStudio({ pages: { '/': () => null }, frame });
  await button(tr('clone.synthesize')).click();
  await button(tr('reportBug.label')).click();
  // The text of the report is filled with the detail the backend gave for the failure.
  await expect.element(page.getByRole('textbox')).toHaveValue('No reel');
});

test('the button that cannot be pressed says why', async () => {
  // A lone space counts as no text.
  patchCloneSettings({ text: ' ' });
  await showBar({});
  const generate = button(tr('clone.synthesize'));
  await expect.element(generate).toBeDisabled();
  const reason = page.getByText(tr('tts_errors.enter_text'));
  await expect.element(reason).toBeVisible();
  // The visible reason is also tied to the button by its id, so a screen reader tells it along
  // with the button.
  await expect.element(generate).toHaveAttribute('aria-describedby', reason.element().id);
});

test('a model that turns out to be missing is offered for download, or another engine that has its own', async () => {
  // The model counts as installed until a take is tried, otherwise the button could not be pressed
  // in the first place. The 409 and the changed list then tell the same story.
  let installed = true;
  let active = 'a';
  const ready = { id: 'b', available: true, display_name: 'Ready', curated_models: [{ key: 'b', repo_id: 'b/b' }] };
  await showBar(
    {},
    {
      'GET /engines': () => ({
        body: { tts: { active, active_model: `${active}/b`, backends: [{ id: 'a', available: true }, ready] } },
      }),
      'GET /models': () => ({
        body: {
          models: [
            { repo_id: 'a/b', installed },
            { repo_id: 'b/b', installed: true },
          ],
        },
      }),
      'POST /engines/select': async (request) => {
        active = ((await request.json()) as { backend_id: string }).backend_id;
        return { body: { active } };
      },
      'POST /generate': () => {
        installed = false;
        return { status: 409, body: { detail: { error: 'model_not_downloaded' } } };
      },
    },
  );
  await button(tr('clone.synthesize')).click();
  await expect.element(button(tr('engines.set_up'))).toBeEnabled();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await button(tr('engines.use_ready', { engine: 'Ready' })).click();
  await expect.element(button(tr('clone.synthesize'))).toBeEnabled();
});

test('an engine that cannot clone leaves a way to one that can', async () => {
  const cloner = { id: 'b', available: true, display_name: 'Cloner' };
  let active = 'a';
  // An engine that says nothing about cloning counts as able to. The last entry has the same name
  // but isn't available: were it offered too, the click on that name would find two buttons and
  // fail.
  const engines = [{ id: 'a', available: true, supports_cloning: false }, cloner, { ...cloner, available: false }];
  await showBar(
    {},
    {
      'GET /engines': () => ({ body: { tts: { active, backends: engines } } }),
      'POST /engines/select': async (request) => {
        active = ((await request.json()) as { backend_id: string }).backend_id;
        return { body: {} };
      },
    },
  );
  await expect.element(page.getByText(tr('convert.cloning_required'))).toBeVisible();
  await button('Cloner').click();
  await expect.element(button(tr('clone.synthesize'))).toBeEnabled();
});

test('what keeps an engine from speaking is told in the words of the backend', async () => {
  // The reason and the hint are joined by a space into one message.
  await showBar({ available: false, reason: 'The licence is not accepted.', hint: 'Accept it first.' });
  await expect.element(page.getByText('The licence is not accepted. Accept it first.')).toBeVisible();
  await expect.element(button(tr('engines.set_up'))).toBeEnabled();
});

test('precision is chosen by keys, refinement is held to what the engine does', async () => {
  patchCloneSettings({ steps: 100 });
  await showBar({ output_sample_rate: 48_000, output_channels: 2 });
  await button(tr('cloneQuality.title')).click();
  const choice = (bits: 16 | 24 | 32) => page.getByRole('radio', { name: tr(`cloneQuality.preset${bits}`) });
  (await choice(16).findElement()).focus();
  // The first choice is 16 bits, so going left wraps round to the last, 32.
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(choice(32)).toHaveFocus();
  // At 32 bits, 48,000 samples times 2 channels times 4 bytes make 384,000 bytes a second. Sixty
  // seconds come to 23.04 million bytes, shown as 23.0.
  await expect.element(page.getByText(tr('cloneQuality.size', { size: '23.0' }))).toBeVisible();
  // From 32 the right arrow wraps to 16, End goes to 32, Home to 16, and the down arrow ends on
  // 24.
  await userEvent.keyboard('{ArrowRight}{End}{Home}{ArrowDown}');
  expect(settings().wavBits).toBe(24);
  const refinement = page.getByRole('slider', { name: tr('cloneQuality.effort') });
  // The stored 100 is beyond what the slider allows, so it stands at its upper end.
  await expect.element(refinement).toHaveAttribute('aria-valuenow', '64');
  (await refinement.findElement()).focus();
  await userEvent.keyboard('{Home}');
  expect(settings().steps).toBe(8);
  await button(tr('cloneQuality.restore')).click();
  // Restoring clears the value instead of writing a number, which leaves the choice to the engine.
  expect(settings().steps).toBeNull();
});

test.each([
  { emotion: 'graded', shows: 'cloneEmotion.vector' },
  { emotion: 'direction', shows: 'expression.direction_label' },
  { emotion: 'none', shows: 'expression.tags_hint' },
] as const)('an engine with $emotion emotion is offered what it understands', async ({ emotion, shows }) => {
  await showBar({ expression_caps: { emotion, tags: ['[sigh]'] } });
  await button(tr('cloneEmotion.title')).click();
  // The hint about tags has a placeholder for an example, filled with the first tag of the engine.
  const text = shows === 'expression.tags_hint' ? tr(shows, { example: '[sigh]' }) : tr(shows);
  await expect.element(page.getByRole('dialog').getByText(text)).toBeVisible();
  // The sliders belong to graded emotion, so the other two cases end here.
  if (emotion !== 'graded') return;
  await button(tr('cloneEmotion.vector')).click();
  (await page.getByRole('slider', { name: tr('cloneEmotion.sad') }).findElement()).focus();
  await userEvent.keyboard('{End}');
  // End pushes sadness, the third of eight places, to its full 1 and switches the mode along with
  // it. The reset has to take back both.
  expect(settings()).toMatchObject({ emotionMode: 'vector', emotionVector: [0, 0, 1, 0, 0, 0, 0, 0] });
  await button(tr('audiobook.reset')).click();
  expect(settings()).toMatchObject({ emotionMode: 'none', emotionVector: DEFAULT_CLONE_SETTINGS.emotionVector });
});

test('an emotion in words that change nothing says so', async () => {
  patchCloneSettings({ emotionMode: 'text', emotionText: 'warm' });
  // This backend understands one word. For anything else it returns no moods, which is how the
  // page learns that a description changes nothing.
  const moodsOf = ({ text }: { text: string }) => (text === 'warm' ? ['warm'] : []);
  await showBar(
    { expression_caps: { emotion: 'graded', tags: [] } },
    {
      'POST /tools/direction': async (request) => ({
        body: { taxonomy: { moods: moodsOf((await request.json()) as { text: string }) } },
      }),
    },
  );
  await button(tr('cloneEmotion.title')).click();
  const field = page.getByRole('textbox', { name: tr('audiobook.emotion_text') });
  await field.fill('purple');
  const note = page.getByText(tr('clone.describe_unmatched', { items: 'purple' }));
  await expect.element(note).toBeVisible();
  await field.fill('warm');
  await expect.element(note).not.toBeInTheDocument();
});

test('an engine without emotion names those in the list that have it', async () => {
  // Just the engine without emotion is available. The others are still to be named, each under the
  // kind of emotion it has.
  const backends = (['none', 'graded', 'direction'] as const).map((emotion) => ({
    id: emotion,
    display_name: { none: 'Plain', graded: 'Moods', direction: 'Stage' }[emotion],
    available: emotion === 'none',
    expression_caps: { emotion, tags: [] },
  }));
  await showBar({}, { 'GET /engines': { body: { tts: { active: 'none', backends } } } });
  await button(tr('cloneEmotion.title')).click();
  await expect
    .element(page.getByText(/^The engine Plain has no .* by degree: Moods\. .* description: Stage\.$/))
    .toBeVisible();
});

test('changed voice controls leave a mark, and a length that cannot be read says so', async () => {
  await showBar({});
  const controls = button(tr('clone.production_overrides'));
  // If the button isn't there, the optional chain gives undefined, which differs from null and
  // reads as marked. The test therefore waits for the button before it asks.
  const marked = () => controls.query()?.querySelector('span') !== null;
  await expect.element(controls).toBeVisible();
  expect(marked()).toBe(false);
  await controls.click();
  const length = page.getByRole('textbox', { name: tr('clone.duration_in_seconds') });
  await length.fill('abc');
  await expect.element(length).toBeInvalid();
  await expect.element(page.getByText(tr('clone.duration_unreadable'))).toBeVisible();
  // A length may be written with a colon. Once it can be read it counts as a change, and the mark
  // appears.
  await length.fill('0:20');
  await expect.element(length).toBeValid();
  expect(marked()).toBe(true);
  await button(tr('audiobook.reset')).click();
  await expect.poll(marked).toBe(false);
  await page.getByRole('slider', { name: tr('clone.speed') }).fill('0.8');
  // A changed speed is told in the name of the button, so it is known without opening the panel.
  await expect.element(page.getByRole('button', { name: `${tr('clone.production_overrides')}: 0.8×` })).toBeVisible();
});

test('an engine with only voices of its own names the one that will speak', async () => {
  // The default is the second voice in the list, which shows that the page follows the default and
  // not the order. The selected profile is passed over, since this engine can't clone.
  const engine = { supports_cloning: false, preset_voices: ['Nova', 'Leo'], default_voice: 'Leo' };
  const backends = [{ id: 'dedirarur', available: true, ...engine }];
  answerRequests({
    'GET /engines': { body: { tts: { active: 'dedirarur', backends } } },
    'GET /profiles': { body: [voice('Ada')] },
  });
  await showStudio({
    pages: { '/': ClonePage },
    frame: () => (
      <GenerationProvider>
        <Outlet />
      </GenerationProvider>
    ),
  });
  await expect.element(page.getByText('Voice · Leo')).toBeVisible();
  await expect.element(page.getByPlaceholder(tr('cloneFlow.prompt_named', { name: 'Leo' }))).toBeVisible();
});

test('a built-in voice of another engine is not taken for this one', async () => {
  patchCloneSettings({ presetVoice: 'Aria' });
  await showBar({ preset_voices: ['Nova', 'Leo'], default_voice: 'Leo' });
  const picker = button(tr('presetVoice.label'));
  await expect.element(picker).toHaveTextContent('Leo');
  // The picker falls back to the default for display and leaves the stored choice alone, so the
  // other engine finds its voice again. The store changes when the user picks one.
  expect(settings().presetVoice).toBe('Aria');
  await picker.click();
  await page.getByRole('option', { name: 'Nova' }).click();
  expect(settings().presetVoice).toBe('Nova');
});
