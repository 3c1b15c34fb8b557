/*
 * Plays the dubbing demo in a real browser page: a source film beside one of its dubs, with the
 * language switched by buttons. The manifest and the upload are answered from a table, while the
 * players load a real clip, so seeking and playing are the browser's own. The tests read positions
 * straight from the video elements, source first and dub second. They cover shared playback,
 * edited words kept per language, and the way from the demo into a real dub session.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { openDub } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

/** A player's own requests can't be answered from a table. */
vi.mock(import('#page/lib/api/urls.ts'), async (load) => {
  // The path is kept as the query, so fr.mp4 becomes /tests/media/clip.mp4?fr.mp4: the same clip,
  // but a different address for each language. Other paths go through unchanged.
  const urls = await load();
  return { ...urls, apiPath: (path) => (path.endsWith('.mp4') ? `/tests/media/clip.mp4?${path}` : urls.apiPath(path)) };
});

const film = (code: string, label: string, script: string) => ({ code, label, script, video: `${code}.mp4` });
const manifest = {
  source: film('en', 'English', 'Good evening'),
  dubbed: [film('fr', 'Français', 'Bonsoir'), { ...film('ar', 'العربية', 'مساء الخير'), dir: 'rtl' }],
};

async function show() {
  const made = answerRequests({
    'GET /demo_audio/demo/dubbing/manifest.json': { body: manifest },
    'POST /dub/upload': async (request) => {
      // Kept for the test to look at. The 502 then ends the upload there, so no job has to be
      // played through.
      uploaded = (await request.formData()).get('video') as File;
      return { status: 502, body: {} };
    },
  });
  openDub([], { jobId: null, phase: 'idle' });
  await showStudio({ pages: { '/dub': DubPage } });
  return made;
}
let uploaded: File | undefined;
beforeEach(() => queryClient.clear());

const card = (label: string) => page.getByRole('region', { name: new RegExp(`^${label} · `) });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const play = (label: string) =>
  card(label)
    .getByRole('button', { name: tr('player.play') })
    .click();
const videos = () => [...document.querySelectorAll('video')];
/**
 * A missing player gives -1, which no real position equals, so a poll goes on instead of throwing.
 */
const at = (side: number) => videos()[side]?.currentTime ?? -1;
/**
 * Above 2 a video has data beyond its current frame. The list must also have exactly two entries,
 * so this waits for both players.
 */
const canPlay = () => expect.poll(() => videos().map(({ readyState }) => readyState > 2)).toEqual([true, true]);

test('the film and its dub stay at the same place, also when another language comes in between', async () => {
  await show();
  await expect.element(card('English')).toBeVisible();
  await canPlay();
  videos()[0]!.currentTime = 1;
  await expect.poll(() => at(1)).toBe(1);
  await play('English');
  await expect.poll(() => at(0)).toBeGreaterThan(1.6);
  await play('Français');
  await expect.poll(() => videos().map(({ paused }) => paused)).toEqual([true, false]);
  expect(at(1)).toBeGreaterThan(1.6);

  await button('العربية').click();
  await expect.element(card('العربية')).toBeVisible();
  await canPlay();
  // The new player starts from nothing and has to be brought to where the film was, past 1.6
  // seconds.
  await expect.poll(() => at(1)).toBeGreaterThan(1.6);
  await expect.poll(() => Math.abs(at(1) - at(0))).toBeLessThan(0.2);
  expect(videos().map(({ paused }) => paused)).toEqual([true, true]);

  await page.getByRole('switch', { name: tr('demo.dubbing_sync') }).click();
  // With the switch off, a jump of the source to 8 has to leave the dub at exactly this position.
  const before = at(1);
  videos()[0]!.currentTime = 8;
  await expect.poll(() => at(0)).toBe(8);
  expect(at(1)).toBe(before);
});

test('words that were changed come back with their language, and can be put back', async () => {
  await show();
  const words = (label: string) => card(label).getByRole('textbox');
  await words('Français').fill('Bonne nuit');
  await button('العربية').click();
  await expect.element(words('العربية')).toHaveAttribute('dir', 'rtl');
  await button('Français').click();
  await expect.element(words('Français')).toHaveValue('Bonne nuit');
  await button(`${tr('preferences.reset')} Français`).click();
  await expect.element(words('Français')).toHaveValue('Bonsoir');
});

test('the demo opens as a dub, and is gone for good once it is closed', async () => {
  await show();
  await button(`${tr('clone.edit')} Français`).click();
  await expect.poll(() => uploaded?.name).toBe('fr.mp4');
  // The size shows that the clip's bytes were sent, not an empty file with the right name.
  expect(uploaded).toMatchObject({ type: 'video/mp4', size: expect.toSatisfy((size) => size > 1000) });
  expect(dubSession.getState().filename).toBe('fr.mp4');

  openDub([], { jobId: null, phase: 'idle' });
  await button(tr('demo.dubbing_dismiss')).click();
  await expect.element(card('English')).not.toBeInTheDocument();
  expect(localStorage.getItem('kestrane.dubbingDemoDismissed')).toBe('1');
});
