/*
 * Runs the voice comparison against a fake backend and checks what its two generate requests carry
 * and what stays on the page when one fails. show() fills in the phrase, picks both voices and
 * returns the list to which the handler adds each form it receives. The tests press the button
 * themselves and then read that list. The synthesis slot is shared with other work, so a test can
 * hold it to block a comparison.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { comparisonStore } from '#page/features/tools/compare/comparison-state.ts';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { DEFAULT_CLONE_SETTINGS, patchCloneSettings } from '#page/lib/clone-settings.ts';
import type { Answer } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';
import { button, showTool } from '#tests/support/page/tools.tsx';
import { voice } from '#tests/support/page/voices.ts';

beforeEach(() => {
  queryClient.clear();
  // true replaces the whole state instead of merging into it, so nothing from an earlier
  // comparison is left.
  comparisonStore.setState(comparisonStore.getInitialState(), true);
  patchCloneSettings(DEFAULT_CLONE_SETTINGS);
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Fetched while the module loads, before a test puts its own answers in place, and shared by all
 * of them.
 */
const tone = await (await fetch(toneUrl())).blob();
const side = (name: 'compare.voice_a' | 'compare.voice_b') => page.getByRole('region', { name: tr(name) });
const played = (name: 'compare.voice_a' | 'compare.voice_b') =>
  side(name).getByRole('button', { name: tr('player.play') });

async function show(answer: (take: number) => Answer = () => ({ body: tone })) {
  const sent: Record<string, unknown>[] = [];
  await showTool('compare.title', {
    'GET /engines': {
      body: { tts: { active: 'one', backends: [{ id: 'one', available: true, instruct_vocabulary: 'freeform' }] } },
    },
    'GET /profiles': {
      body: [voice('Ada', { seed: 7, language: '', instruct: 'As if out of breath' }), voice('Ben')],
    },
    'POST /generate': async (request) => {
      sent.push(Object.fromEntries(await request.formData()));
      // The form is pushed first, so answer gets 1 for the first take and 2 for the second.
      return answer(sent.length);
    },
  });
  await page.getByRole('textbox', { name: tr('compare.test_phrase') }).fill('Hello there. ');
  // The phrase alone isn't enough: until both voices are chosen, the button's description gives
  // the reason.
  await expect.element(button('compare.compare_btn')).toHaveAccessibleDescription(tr('disabledReason.voices_required'));
  await side('compare.voice_a').getByRole('option', { name: 'Ada' }).click();
  await side('compare.voice_b').getByRole('option', { name: 'Whisper' }).click();
  return sent;
}

test('both voices speak with the same controls, and with nothing of the voice that was cloned last', async () => {
  // Fills the clone settings with the traces of another voice. Of these only the speed may come
  // through, as "1.2"; the language is sent as "Auto", not "French".
  patchCloneSettings({
    text: 'A chapter',
    refText: 'Words of another clip',
    presetVoice: 'Clara',
    selectedProfileId: 'Ben',
    instruct: 'elderly',
    language: 'French',
    speed: 1.2,
  });
  const sent = await show();
  await button('compare.compare_btn').click();
  await expect.element(played('compare.voice_b')).toBeVisible();
  await expect.element(played('compare.voice_a')).toBeVisible();
  // The space at the end of the phrase is kept, and numbers arrive as strings because they travel
  // in a form.
  const shared = { text: 'Hello there. ', language: 'Auto', speed: '1.2' };
  expect(sent).toEqual([
    expect.objectContaining({ ...shared, profile_id: 'Ada', seed: '7', instruct: 'As if out of breath' }),
    expect.objectContaining({ ...shared, instruct: 'young adult, whisper' }),
  ]);
  for (const leftover of ['ref_text', 'preset_voice', 'ref_audio', 'emo_text'])
    for (const form of sent) expect(form).not.toHaveProperty(leftover);
  // The second voice isn't a saved profile and is described by its instruct text alone.
  expect(sent[1]).not.toHaveProperty('profile_id');

  // Another voice on one side drops the sound of that side only.
  await side('compare.voice_b').getByRole('option', { name: 'Ben' }).click();
  await expect.element(side('compare.voice_b')).toHaveTextContent(tr('compare.no_audio'));
  await expect.element(played('compare.voice_a')).toBeVisible();
});

test('another take that is being made goes first, and a failure leaves what was made', async () => {
  // The first take succeeds and the second fails, so voice A has something to play when the error
  // shows.
  const sent = await show((take) => (take === 1 ? { body: tone } : { status: 500, body: { detail: 'Out of breath' } }));
  // Takes the slot as other work would. The call gives a function that frees it, or null when it
  // is already taken.
  const release = acquireSynthesis()!;
  await button('compare.compare_btn').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('tts_errors.generation_in_progress'));
  expect(sent).toEqual([]);
  release();
  await button('compare.compare_btn').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Out of breath');
  await expect.element(played('compare.voice_a')).toBeVisible();
  // null here would mean that the failed comparison still held the slot.
  expect(acquireSynthesis()).not.toBeNull();
});
