/*
 * Checks the voice list against answered requests: what it offers and in which order, when it asks
 * the gallery, and which value it reports. The show helper mounts the selector with an owner that
 * stores each choice, as a real page would, and returns the list of choices. That list and the
 * list of requests fill up as the test goes on, so they can be compared at any step.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { VoiceSelector } from '#page/components/voices/voice-selector.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { notifyStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

const FAVORITES = 'ondrelle.gallery.favorites.v1';
/**
 * The ids are the first letters, F and S, so the favorite "S" set below is Second.
 */
const archetypes = ['First', 'Second'].map((name) => ({ id: name[0], name, icon: 'Moon', instruct: 'female' }));
const profiles = [
  { id: 'b', name: 'Ben', instruct: null },
  { id: 'a', name: 'Ada', instruct: 'low pitch' },
];

beforeEach(() => {
  // The client is shared by the tests, and cached answers would keep requests from being made.
  queryClient.clear();
  localStorage.setItem(FAVORITES, '["S"]');
  // A window gets no storage event for its own writes, so the change has to be announced by hand.
  notifyStorageKey(FAVORITES);
});
afterEach(() => vi.unstubAllGlobals());

async function show(start: string, more: Partial<Parameters<typeof VoiceSelector>[0]> = {}) {
  const chosen: string[] = [];
  function Trial() {
    const [value, setValue] = useState(start);
    const change = (next: string) => {
      chosen.push(next);
      setValue(next);
    };
    return <VoiceSelector ariaLabel="Voice" value={value} onChange={change} profiles={profiles} {...more} />;
  }
  await render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <Trial />
      </KitProvider>
    </QueryClientProvider>,
  );
  return chosen;
}
const control = () => page.getByRole('button', { name: /^Voice: / });
const options = () => page.getByRole('option').elements();
/**
 * Where an option has a part with a dir attribute, that part alone is its label; otherwise the
 * whole text is.
 */
const labels = () => options().map((option) => (option.querySelector('[dir]') ?? option).textContent.trim());

test('a voice of the gallery becomes a saved one before it is chosen', async () => {
  const requests = answerRequests({
    'GET /archetypes': { body: { items: archetypes, offset: 0, total: 2 } },
    'POST /archetypes/F/use': { body: { profile_id: 'new', name: 'First' } },
  });
  const chosen = await show('');
  // The gallery is asked only once the list is opened.
  expect(requests).toEqual([]);
  await control().click();
  // The one with a star stands first.
  await expect.poll(labels).toEqual([tr('voiceSelector.engineDefault'), 'Ben', 'Ada', 'Second', 'First']);
  await userEvent.keyboard('fir st');
  await expect.poll(() => requests).toContain('GET /archetypes?q=fir+st&limit=40');
  // Three steps back turn "fir st" into "fir", which matches First, and Enter takes it.
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}{Enter}');
  // The value reported is the id of the saved profile, never the gallery's own "F".
  await expect.poll(() => chosen).toEqual(['new']);
  // The fixed profiles hold no "new", yet the control has to show the name of the voice just
  // saved.
  await expect.element(control()).toHaveAccessibleName('Voice: First');
  expect(requests[0]).toBe('GET /archetypes?featured=true&limit=60');
  expect(requests.at(-1)).toBe('POST /archetypes/F/use?name=First');
});

test('speakers of a dub and ready-made designs are offered, and a voice that has gone says so', async () => {
  const requests = answerRequests({});
  await show('gone', { gallery: false, engineDefault: false, presets: true, speakerClones: { 'Jean-Luc 1': {} } });
  const missing = tr('voiceSelector.missingVoice');
  await expect.element(control()).toHaveAccessibleName(`Voice: ${missing}`);
  await control().click();
  expect(labels().slice(0, 3)).toEqual(['🎤 Jean-Luc 1', 'Ben', 'Ada']);
  // The value that matches nothing stays in the list, at its end, behind the ready-made designs.
  expect(labels().at(-1)).toBe(missing);
  expect(requests).toEqual([]);
});
