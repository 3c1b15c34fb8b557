/*
 * Mounts the audiobook player in a browser page and checks that the marked word and the player's
 * position stay tied together. Clicking a word or a chapter must move the mark, and playing must
 * carry it onward. The two helpers read the highlight from data attributes in the DOM, so
 * assertions see what the page holds at that moment.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SyncedAudiobookPlayer } from '#page/features/longform/audiobook/player/synced-player.tsx';
import { tr } from '#page/i18n/index.ts';
import { toneUrl } from '#tests/support/page/tone.ts';

const marked = () => document.querySelector('[data-active-word]')?.textContent;
const spoken = () => Array.from(document.querySelectorAll('[data-spoken]'), ({ textContent }) => textContent).join(' ');

test('the words light up with the sound, and each leads to its place', async () => {
  // The two chapters add up to the four seconds of the tone, and the untitled one stands for the
  // words before the "# Noon" heading.
  const chapters = [2, 2].map((duration_s, at) => ({ title: at ? 'Noon' : '', status: 'done' as const, duration_s }));
  await render(
    <SyncedAudiobookPlayer src={toneUrl({ seconds: 4 })} script={'a b c d\n# Noon\ne f g h'} chapters={chapters} />,
  );
  const play = page.getByRole('button', { name: tr('player.play') });
  await expect.element(play).toBeEnabled();
  await page.getByText('c', { exact: true }).click();
  await expect.poll(marked).toBe('c');
  expect(spoken()).toBe('a b c');
  await page.getByRole('button', { name: 'Noon' }).click();
  await expect.poll(marked).toBe('e');
  expect(spoken()).toBe('a b c d e');
  await page.getByText('b', { exact: true }).click();
  await expect.poll(spoken).toBe('a b');
  await play.click();
  // The pattern is open at its end because playback goes on while the poll runs.
  await expect.poll(spoken).toMatch(/^a b c d/);
});

test('a book that cannot be played says so and keeps its words', async () => {
  const chapters = [{ title: '', status: 'done' as const, duration_s: 2 }];
  // Four base64 characters give three bytes, too few for a WAV header, so loading must fail.
  await render(<SyncedAudiobookPlayer src="data:audio/wav;base64,AAAA" script="Hello there" chapters={chapters} />);
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('player.unavailable'));
  await expect.element(page.getByText('there')).toBeVisible();
});
