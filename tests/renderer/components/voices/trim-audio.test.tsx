/*
 * Drives the trimmer in a real browser with a generated tone and checks both the stretch it holds
 * and the sound it hands over. Each test renders through trim, which returns the two spies for
 * saving and cancelling. The long test is one chain: every expected figure follows from the one
 * before, so its steps cannot be reordered or dropped singly.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { TrimAudio } from '#page/components/voices/trim/trim-audio.tsx';
import { tr } from '#page/i18n/index.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';

afterEach(() => vi.unstubAllGlobals());

const recording = async (seconds: number) => (await fetch(toneUrl({ seconds }))).blob();
/**
 * An edge and its figure carry the same label and differ only in role: the slider is dragged, the
 * spinbutton is typed into.
 */
const edge = (side: 'start' | 'end') => page.getByRole('slider', { name: tr(`trimmer.${side}_label`) });
const bound = (side: 'start' | 'end') => page.getByRole('spinbutton', { name: tr(`trimmer.${side}_label`) });
const secondsOf = (side: 'start' | 'end') => (bound(side).element() as HTMLInputElement).valueAsNumber;

async function trim(src: string | Blob) {
  const onSave = vi.fn<(clip: File) => void>();
  const onCancel = vi.fn();
  await render(
    <KitProvider>
      <TrimAudio src={src} name="Interview" onSave={onSave} onCancel={onCancel} />
    </KitProvider>,
  );
  return { onSave, onCancel };
}

test('a stretch is chosen by keyboard or pointer, never longer than a minute, and cut out as it was heard', async () => {
  const { onSave, onCancel } = await trim(await recording(200));
  await expect.element(bound('end')).toHaveValue(60);
  // The first figure typed alone would have pushed the end away.
  await bound('end').fill('150');
  // With at most 60 seconds allowed, an end at 150 pulls the start up to 150 - 60 = 90.
  await expect.element(bound('start')).toHaveValue(90);
  await userEvent.clear(bound('start'));
  await userEvent.type(bound('start'), '110');
  await expect.element(bound('end')).toHaveValue(150);

  (await edge('end').findElement()).focus();
  // With Shift an arrow moves one second, without it a tenth: 150 - 1 + 0.1 = 149.1.
  await userEvent.keyboard('{Shift>}{ArrowLeft}{/Shift}{ArrowRight}');
  await expect.element(bound('end')).toHaveValue(149.1);

  const wave = edge('end').element().parentElement!;
  // The wave spans all 200 seconds, so this is the width of one second.
  const pixels = wave.offsetWidth / 200;
  const { left, top } = edge('start').element().getBoundingClientRect();
  const at = (x: number) => ({ bubbles: true, pointerId: 1, clientX: left + x, clientY: top });
  const grip = edge('start').element();
  // The browser refuses to capture a pointer that isn't really down, as with these made-up events,
  // so the method is replaced.
  grip.setPointerCapture = vi.fn();
  grip.dispatchEvent(new PointerEvent('pointerdown', at(0)));
  grip.dispatchEvent(new PointerEvent('pointermove', at(30 * pixels)));
  await expect.element(bound('start')).toHaveValue(140);
  grip.dispatchEvent(new PointerEvent('lostpointercapture', at(0)));

  // What is pressed beside it brings it there.
  wave.setPointerCapture = vi.fn();
  // `left` was measured while the start stood at 110, so 100 seconds back is second 10. The
  // stretch keeps its 9.1 seconds and is centred there: 10 - 4.55 = 5.45. Moving on to second 20
  // puts the end at 24.55.
  wave.dispatchEvent(new PointerEvent('pointerdown', at(8 - 100 * pixels)));
  await expect.poll(() => secondsOf('start')).toBeCloseTo(5.45, 1);
  wave.dispatchEvent(new PointerEvent('pointermove', at(8 - 90 * pixels)));
  await expect.poll(() => secondsOf('end')).toBeCloseTo(24.55, 1);

  await userEvent.keyboard('{Enter}');
  await expect.poll(() => onSave.mock.calls).toHaveLength(1);
  const clip = onSave.mock.lastCall![0];
  expect(clip.name).toBe('Interview.wav');
  const sound = await new OfflineAudioContext(1, 1, 22_050).decodeAudioData(await clip.arrayBuffer());
  expect(sound.duration).toBeCloseTo(9.1, 2);
  // The last 4000 samples, about 0.18 seconds, must still be audible, as the right length alone
  // could hide a silent end.
  expect(
    sound
      .getChannelData(0)
      .slice(-4000)
      .some((sample) => sample > 0.1),
  ).toBe(true);

  // Enter in a figure must not save a second time.
  (await bound('start').findElement()).focus();
  await userEvent.keyboard('{Enter}');
  expect(onSave).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');
  expect(onCancel).toHaveBeenCalledOnce();
});

test('what holds no sound says so, and the backend is quoted', async () => {
  answerRequests({ 'GET /gallery/voices/gone/preview': { status: 404, body: { detail: 'Clip not found' } } });
  await trim(new Blob(['no sound'], { type: 'video/mp4' }));
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('trimmer.audio_load_failed'));
  await trim('/gallery/voices/gone/preview');
  // The first trimmer is still mounted with its own alert, hence the last one.
  await expect.element(page.getByRole('alert').last()).toHaveTextContent(/Clip not found/);
});
