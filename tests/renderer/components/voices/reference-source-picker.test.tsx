/*
 * Feeds the picker dropped files and recordings with computed sound, and checks whether a clip is
 * accepted, refused with a reason or kept waiting. Pickers with onAccept report to one shared
 * mock; without it, a clip ends up in the reference store. Both outlive a single test, as does a
 * waiting recording, so tests clear the mock, empty the store or use up the recording.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { ReferenceSourcePicker } from '#page/components/voices/reference-source-picker.tsx';
import { tr } from '#page/i18n/index.ts';
import { writeWav } from '#page/lib/audio/write-wav.ts';
import { clearReference, referenceStore, setClipAside } from '#page/lib/voices/reference-clip.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';

const onAccept = vi.fn();
/**
 * With both set, a second picker stands beside the first; taking it away closes one place for
 * clips while the other is still at work.
 */
const Places = ({ both }: { both: boolean }) => (
  <KitProvider>
    <ReferenceSourcePicker onAccept={onAccept} />
    {both && <ReferenceSourcePicker />}
    <Toaster />
  </KitProvider>
);
const Own = () => (
  <KitProvider>
    <ReferenceSourcePicker />
    <Toaster />
  </KitProvider>
);
const tone = async (seconds: number) => (await fetch(toneUrl({ seconds }))).blob();
const sound = async (seconds: number, name: string) => new File([await tone(seconds)], name, { type: 'audio/wav' });

/**
 * Hands over the file as a real drop event on the first picker's zone. It returns without waiting
 * for the clip to be read, so two drops in a row overlap.
 */
function drop(file: File) {
  const files = new DataTransfer();
  files.items.add(file);
  const zone = page.getByRole('button', { name: tr('clone.drop_audio') }).first();
  zone.element().dispatchEvent(new DragEvent('drop', { dataTransfer: files, bubbles: true }));
}

test('a clip is measured to its end though another place for clips closes; what is none says why', async () => {
  const { rerender } = await render(<Places both />);
  drop(await sound(1, 'clip.wav'));
  // The second picker goes while the clip is still being measured; the first must still get it,
  // with its length of 1 second.
  await rerender(<Places both={false} />);
  await expect.poll(() => onAccept.mock.calls).toEqual([[expect.objectContaining({ name: 'clip.wav' }), 1]]);

  const alert = page.getByRole('alert');
  const wav = { type: 'audio/wav' };
  // 16,000 samples at 8000 a second are 2 seconds of pure silence.
  const quiet = writeWav(new Float32Array(16_000), 8000);
  // Six seconds of very low sound, barely louder in the first 0.2 seconds: not silent, but too
  // quiet.
  const faint = writeWav(
    Float32Array.from({ length: 48_000 }, (_, at) => (at < 1600 ? 0.0035 : 0.002) * Math.sin(at)),
    8000,
  );
  // Two seconds long, of which only the first 800 samples, 0.1 seconds, hold sound. The length of
  // the file alone must not satisfy the picker.
  const syllable = writeWav(
    Float32Array.from({ length: 16_000 }, (_, at) => (at < 800 ? Math.sin(at) / 2 : 0)),
    8000,
  );
  for (const [file, message] of [
    [new File([], 'clip.wav', wav), tr('tts_errors.no_audio_track')],
    [new File(['Words'], 'notes.txt', { type: 'text/plain' }), tr('clone.unsupported_audio')],
    [new File([quiet], 'quiet.wav', wav), tr('recording.silent')],
    [new File([faint], 'faint.wav', wav), tr('recording.too_quiet')],
    [new File([syllable], 'syllable.wav', wav), tr('recording.too_short')],
  ] as const) {
    drop(file);
    await expect.element(alert).toHaveTextContent(message);
  }
  expect(onAccept).toHaveBeenCalledOnce();
});

test('of a long recording a part is chosen, and of two picks the newer one counts', async () => {
  onAccept.mockClear();
  await render(<Places both={false} />);
  const long = await sound(76, 'Interview.final.wav');
  drop(long);
  // Dropped while the long one is still being read. Only this one may be accepted, and the late
  // result of the first must not show up.
  drop(await sound(2, 'newer.wav'));
  await expect.poll(() => onAccept.mock.calls).toEqual([[expect.objectContaining({ name: 'newer.wav' }), 2]]);

  drop(long);
  // At 76 seconds the clip is one over the limit of 75, so a part must be chosen before it is
  // accepted.
  await expect.element(page.getByText(tr('tts_errors.too_long', { duration: 76, max: 75 }))).toBeVisible();
  await page.getByRole('spinbutton', { name: tr('trimmer.end_label') }).fill('12');
  await page.getByRole('button', { name: tr('trimmer.use_trimmed') }).click();
  await expect
    .poll(() => onAccept.mock.lastCall)
    .toEqual([expect.objectContaining({ name: 'Interview.final.wav' }), expect.closeTo(12, 1)]);
});

const button = (name: string) => page.getByRole('button', { name, exact: true });

/** The noise removal answers with what the microphone is to have heard. */
async function record(heard: Blob) {
  answerRequests({ 'POST /clean-audio': { body: heard } });
  const stop = button(tr('clone.stop_recording'));
  await button(tr('clone.record')).click();
  // Waits for the counter to reach a full second: "0.9" does not match, "1.0" does.
  await expect.element(stop).toHaveTextContent(/[1-9]\d*\.\d/);
  // What is read out would be recorded, too.
  expect(document.querySelector('output:not(:empty)')).toBeNull();
  await stop.click();
}

test('a recording that is refused is not called ready', async () => {
  await render(<Places both={false} />);
  await record(writeWav(new Float32Array(16_000), 8000));
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('recording.silent'));
  await expect.element(button(tr('clone.record'))).toBeVisible();
  expect(page.getByText(tr('recording.cleaned_loaded')).elements()).toEqual([]);
});

test('a quiet voice is heard beside a knock; what was recorded waits also when it is refused or overtaken', async () => {
  // A soft tone of at most 0.09 that swells and fades as speech does.
  const speech = (seconds: number) =>
    Float32Array.from({ length: 8000 * seconds }, (_, at) => 0.09 * Math.sin(at) * Math.abs(Math.sin(at / 1500)));
  const knocked = speech(3);
  // The knock is near full volume and lasts 0.1 seconds, from 1.5 to 1.6. Measured against it, the
  // voice would seem faint, yet it must be accepted.
  knocked.fill(0.95, 12_000, 12_800);
  const discard = button(tr('recording.discard'));
  const { unmount } = await render(<Own />);
  // Silences all but the first 0.2 seconds. The recording is refused, but the discard button shows
  // that it is still kept.
  await record(writeWav(speech(3).fill(0, 1600), 8000));
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('recording.too_short'));
  await discard.click();

  // Sets the clip aside as soon as the store reports one pending, as if something else had
  // overtaken it.
  const overtaken = referenceStore.subscribe(({ pending }) => pending && void setClipAside());
  await record(writeWav(knocked, 8000));
  await expect.element(discard).toBeVisible();
  // Unsubscribed before resuming, or the resumed clip would be set aside again.
  overtaken();
  expect(page.getByText(tr('recording.cleaned_loaded')).elements()).toEqual([]);
  await page.getByRole('button', { name: tr('recording.resume') }).click();
  await expect.poll(() => referenceStore.getState().recorded).toBe(true);
  await expect.element(discard).not.toBeInTheDocument();
  // The store outlives the component, so the accepted clip has to be removed by hand.
  clearReference();
  await unmount();
});

test('a long recording waits until a part of it is used, however often the choice is left', async () => {
  onAccept.mockClear();
  const resume = page.getByRole('button', { name: tr('recording.resume') });
  const use = button(tr('trimmer.use_trimmed'));
  const first = await render(<Places both={false} />);
  await record(await tone(76));
  await expect.element(use).toBeVisible();
  // Leaves with the choice still open. The recording must not go with the component: the next
  // picker offers to resume it.
  await first.unmount();
  const second = await render(<Places both={false} />);
  await resume.click();
  await button(tr('common.cancel')).first().click();
  await expect.element(resume).toHaveFocus();
  await resume.click();
  await use.click();
  await expect.poll(() => onAccept.mock.calls).toHaveLength(1);
  await second.unmount();
  await render(<Places both={false} />);
  // Once a part has been used nothing waits any more, so a fresh picker offers to record.
  await expect.element(button(tr('clone.record'))).toBeVisible();
});
