/*
 * Drops files on an upload zone and checks what reaches onAccept. The spy is shared by the whole
 * test, so its single call from the good clip also proves that the empty file was not passed on.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { UploadZone } from '#page/components/voices/upload-zone.tsx';
import { tr } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';
import { toneUrl } from '#tests/support/page/tone.ts';

const onAccept = vi.fn();
const Zones = ({ both }: { both: boolean }) => (
  <>
    <UploadZone onAccept={onAccept} />
    {both && <UploadZone />}
  </>
);

function drop(...content: BlobPart[]) {
  const files = new DataTransfer();
  // Without content this makes a file of zero bytes that still calls itself audio.
  files.items.add(new File(content, 'clip.wav', { type: 'audio/wav' }));
  const zone = page.getByRole('button').first().element();
  zone.dispatchEvent(new DragEvent('drop', { dataTransfer: files, bubbles: true }));
}

test('a clip is measured to its end though another place for clips closes, and an empty file is refused', async () => {
  const { rerender } = await render(<Zones both />);
  drop(await (await fetch(toneUrl())).blob());
  // The second zone goes while the clip may still be being measured, which must not break off the
  // first zone's work.
  await rerender(<Zones both={false} />);
  await expect.poll(() => onAccept.mock.calls).toEqual([[expect.objectContaining({ name: 'clip.wav' }), 1]]);

  const say = vi.spyOn(toast, 'error');
  drop();
  // There is no polling here: the refusal has to come during the drop itself.
  expect(say).toHaveBeenCalledWith(tr('tts_errors.no_audio_track'));
  expect(onAccept).toHaveBeenCalledOnce();
});
