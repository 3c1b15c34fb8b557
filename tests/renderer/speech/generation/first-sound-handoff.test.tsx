/*
 * Checks the first greeting: after the first-sound event the studio waits for the engine list,
 * then speaks a designed voice and keeps its recipe as the voice design draft. Nothing is spoken
 * or changed if the engine cannot design voices or the user has moved to another page meanwhile.
 * The three visits share one page, so the query cache is cleared between them.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { FIRST_SOUND_EVENT, useFirstSoundAwaited } from '#page/lib/first-sound.ts';
import { readDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { FirstSoundHandoff } from '#page/speech/generation/first-sound-handoff.ts';
import { GenerationProvider } from '#page/speech/generation/generation-provider.tsx';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * The word shown mirrors the waiting state, which gives the tests something visible to wait for.
 */
const Frame = () => (
  <GenerationProvider>
    <Outlet />
    {useFirstSoundAwaited() ? 'Awaited' : 'Settled'}
    <FirstSoundHandoff />
  </GenerationProvider>
);

/** A studio that is entered before its engine has answered. */
async function enter(engine: object, goOn?: string) {
  const spoken: FormData[] = [];
  let answerEngines = () => {};
  // The engine list is held back until answerEngines is called, which leaves time to move on while
  // the greeting is still due.
  const asked = new Promise<void>((resolve) => (answerEngines = resolve));
  answerRequests({
    'GET /engines': async () => {
      await asked;
      return { body: { tts: { active: 'e', backends: [{ id: 'e', available: true, ...engine }] } } };
    },
    'GET /models': { body: { models: [] } },
    'GET /profiles': { body: [] },
    'GET /model/status': { body: { status: 'ready' } },
    'POST /generate': async (request) => {
      spoken.push(await request.formData());
      return { body: new Blob(['RIFF']) };
    },
  });
  // The event is sent before anything is mounted, so the waiting has to be remembered outside the
  // components for "Awaited" to appear.
  window.dispatchEvent(new Event(FIRST_SOUND_EVENT));
  const { router, unmount } = await showStudio({ pages: { '/design': () => null, '/': () => null }, frame: Frame });
  await expect.element(page.getByText('Awaited')).toBeVisible();
  if (goOn) await router.navigate({ to: goOn });
  // Checked before the engines answer: a greeting sent earlier would go out without knowing
  // whether the engine can design a voice.
  expect(spoken).toEqual([]);
  answerEngines();
  await expect.element(page.getByText('Settled')).toBeVisible();
  return { spoken, unmount };
}

test('a designed voice greets whoever enters, once its engine is ready, and voice design shows that voice', async () => {
  const { spoken, unmount } = await enter({});
  await expect.poll(() => spoken).toHaveLength(1);
  const draft = readDesignDraft();
  expect(draft).toMatchObject({ text: tr('demo.first_words'), attrs: { Age: 'middle-aged', Pitch: 'low pitch' } });
  // Text and seed of the request must equal those of the draft; with another seed, voice design
  // would show a voice other than the one just heard.
  expect(Object.fromEntries(spoken[0]!)).toMatchObject({
    text: draft.text,
    seed: String(draft.seed),
    design_recipe: expect.stringContaining('picks'),
  });
  await unmount();
  // With the last engine list still cached, the next visit would not have to wait for the new
  // answer, and would see the old engine.
  queryClient.clear();

  // An engine that can't design a voice changes nothing, and neither is anybody disturbed who has gone on.
  const silent = await enter({ supports_voice_design: false });
  // The draft is compared with the one from the first visit, seed included, so a second greeting
  // that wrote its own would be noticed.
  expect(readDesignDraft()).toEqual(draft);
  await silent.unmount();
  queryClient.clear();
  // Here the engine could design a voice, but the user has gone to another page before it
  // answered. The final hash shows that nobody is pulled back to voice design.
  await enter({}, '/');
  expect(readDesignDraft()).toEqual(draft);
  expect(location.hash).toBe('#/');
});
