import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { ReferenceSourcePicker } from '#page/components/voices/reference-source-picker.tsx';
import { tr } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';
import { toneUrl } from '#tests/support/page/tone.ts';

afterEach(() => vi.restoreAllMocks());

const onAccept = vi.fn();
const Places = ({ both }: { both: boolean }) => (
  <KitProvider>
    <ReferenceSourcePicker onAccept={onAccept} />
    {both && <ReferenceSourcePicker />}
  </KitProvider>
);
const tone = async (seconds: number) => (await fetch(toneUrl({ seconds }))).blob();
const sound = async (seconds: number, name: string) => new File([await tone(seconds)], name, { type: 'audio/wav' });

function drop(file: File) {
  const files = new DataTransfer();
  files.items.add(file);
  const zone = page.getByRole('button', { name: tr('clone.drop_audio') }).first();
  zone.element().dispatchEvent(new DragEvent('drop', { dataTransfer: files, bubbles: true }));
}

test('a clip is measured to its end though another place for clips closes; what is none says why', async () => {
  const { rerender } = await render(<Places both />);
  drop(await sound(1, 'clip.wav'));
  await rerender(<Places both={false} />);
  await expect.poll(() => onAccept.mock.calls).toEqual([[expect.objectContaining({ name: 'clip.wav' }), 1]]);

  const say = vi.spyOn(toast, 'error');
  drop(new File([], 'clip.wav', { type: 'audio/wav' }));
  drop(new File(['Words'], 'notes.txt', { type: 'text/plain' }));
  expect(say.mock.calls).toEqual([[tr('tts_errors.no_audio_track')], [tr('clone.unsupported_audio')]]);
  expect(onAccept).toHaveBeenCalledOnce();
});

test('of a long recording a part is chosen, and of two picks the newer one counts', async () => {
  onAccept.mockClear();
  await render(<Places both={false} />);
  const long = await sound(76, 'Interview.final.wav');
  drop(long);
  drop(await sound(2, 'newer.wav'));
  await expect.poll(() => onAccept.mock.calls).toEqual([[expect.objectContaining({ name: 'newer.wav' }), 2]]);

  drop(long);
  await expect.element(page.getByText(tr('tts_errors.too_long', { duration: 76, max: 75 }))).toBeVisible();
  await page.getByRole('spinbutton', { name: tr('trimmer.end_label') }).fill('12');
  await page.getByRole('button', { name: tr('trimmer.use_trimmed') }).click();
  await expect
    .poll(() => onAccept.mock.lastCall)
    .toEqual([expect.objectContaining({ name: 'Interview.final.wav' }), expect.closeTo(12, 1)]);
});
