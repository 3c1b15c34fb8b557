/*
 * Sends `cancel` events by hand to a dialog and to a file input, and checks that only the input
 * leads to a toast, and only the first time.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { PressOpen } from '#page/app/notices/press-open.ts';
import { tr } from '#page/i18n/index.ts';
import { toastManager } from '#page/lib/toast.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => vi.unstubAllGlobals());

test('whoever has chosen nothing in the browser’s own dialog hears once how to', async () => {
  bridgeDouble();
  const told = vi.spyOn(toastManager, 'add');
  const { container } = await render(
    <>
      <PressOpen />
      <dialog />
      <input type="file" aria-label="Film" />
    </>,
  );
  // Bubbling lets a listener further up hear the event. A `<dialog>` has a `cancel` event too, so
  // its name alone does not tell that a file was being chosen.
  const cancel = (selector: string) =>
    container.querySelector(selector)!.dispatchEvent(new Event('cancel', { bubbles: true }));
  cancel('dialog');
  expect(told).not.toHaveBeenCalled();
  cancel('input');
  cancel('input');
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: tr('app.press_open') }));
});
