/*
 * Installs the page-wide guards one by one and provokes what each is there for: foreign changes to
 * the DOM, a chunk that fails to load, files dropped beside their target, and invisible marks in
 * copied text. The events are made by hand, and `dispatchEvent` returning false is the sign that a
 * handler prevented the browser's own action. Some guards and the guest state stay in place after
 * their test, so the order of the tests matters.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { installCopyGuard } from '#page/app/guards/copied-marks.ts';
import { installFileDropGuard } from '#page/app/guards/file-drops.ts';
import { installForeignDomGuard } from '#page/app/guards/foreign-dom.ts';
import { ownerAwayStore } from '#page/lib/owner-away.ts';
import { installPreloadRecovery } from '#page/app/guards/preload-recovery.ts';
import { becomeGuest } from '#page/lib/guest.ts';
import { useFileDrop } from '#page/lib/hooks/use-file-drop.ts';

test('a page translated by the browser goes on working', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The result tells whether this call installed the guard; a second call changes nothing and says
  // false.
  expect([installForeignDomGuard(), installForeignDomGuard()]).toEqual([true, false]);
  // Two pieces of text that React inserts and removes separately. Adding 'one' needs 'two' as the
  // node to insert before, and replacing 'two' removes it from the paragraph. Both calls throw
  // once the text sits in another element.
  const Words = ({ first, last }: { first: boolean; last: boolean }) => (
    <p>
      {first && 'one'}
      {last ? 'two' : <b>three</b>}
    </p>
  );
  const screen = await render(<Words first={false} last />);
  // As a translator does: each text becomes an element with the translated text.
  const paragraph = screen.container.querySelector('p')!;
  // Copied first, because `childNodes` is live and the loop replaces its members.
  const texts = Array.from(paragraph.childNodes);
  for (const text of texts) {
    const font = document.createElement('font');
    // The element takes the place of the text before the text moves into it. The other way round,
    // the text would already be inside and could not be replaced by its own parent.
    text.replaceWith(font);
    font.append(text);
  }
  await screen.rerender(<Words first last />);
  expect(paragraph.textContent).toContain('one');
  await screen.rerender(<Words first last={false} />);
  expect(paragraph.textContent).toContain('three');
  expect(paragraph.textContent).not.toContain('two');
  // Both renders above met moved nodes, yet the warning is given once.
  expect(warn).toHaveBeenCalledOnce();
});

test('a part of the page that is gone reloads it once for an address, and again later', () => {
  const target = new EventTarget();
  const reload = vi.fn();
  let later = () => {};
  let address = 'page#/a';
  const start = () =>
    installPreloadRecovery({ target, reload, address: () => address, schedule: (callback) => (later = callback) });
  // True when the error was taken over, that is, when its default was prevented.
  const fails = () => !target.dispatchEvent(new Event('vite:preloadError', { cancelable: true }));

  let stop = start();
  expect(fails()).toBe(true);
  stop();
  // Stopping and starting again stands for the reloaded page. The memory of the address has to
  // outlive it, or a part that stays missing would reload the page without end.
  stop = start();
  expect(fails()).toBe(false);
  expect(reload).toHaveBeenCalledTimes(1);
  address = 'page#/b';
  expect(fails()).toBe(true);
  // Runs the scheduled callback, after which the same address may reload again. That makes three:
  // one for a, one for b and one more for b.
  later();
  expect(fails()).toBe(true);
  expect(reload).toHaveBeenCalledTimes(3);
  stop();
});

test('a guest’s page is loaded anew only from a computer that answers', async () => {
  becomeGuest('1');
  const target = new EventTarget();
  const reload = vi.fn();
  // Only the first request fails, as if the owner's computer were away; then there must be no
  // reload, and the store says so.
  const ask = vi.spyOn(window, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const stop = installPreloadRecovery({ target, reload, address: () => 'page#/guest' });
  const fails = () => !target.dispatchEvent(new Event('vite:preloadError', { cancelable: true }));
  expect(fails()).toBe(false);
  await expect.poll(() => ownerAwayStore.getState()).toBe(true);
  expect(reload).not.toHaveBeenCalled();
  ask.mockResolvedValueOnce(new Response());
  fails();
  await expect.poll(() => reload).toHaveBeenCalledOnce();
  expect(ownerAwayStore.getState()).toBe(false);
  stop();
});

test('a file is taken where it is wanted, and opens no window of the browser elsewhere', async () => {
  installFileDropGuard();
  const Zone = ({ onFile }: { onFile: (file: File) => void }) => (
    <div {...useFileDrop(onFile).dropProps}>
      <p>Here</p>
    </div>
  );
  const taken = vi.fn();
  const screen = await render(<Zone onFile={taken} />);
  const inside = screen.getByText('Here').element();
  // All events share this object. It is empty for the first one and holds a file from there on.
  const dataTransfer = new DataTransfer();
  const send = (type: string, target: Element) =>
    target.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
  // Words may be dragged as ever.
  expect(send('dragover', document.body)).toBe(true);

  dataTransfer.items.add(new File(['x'], 'voice.wav'));
  for (const type of ['dragenter', 'dragover', 'drop']) expect(send(type, document.body)).toBe(false);
  expect(taken).not.toHaveBeenCalled();
  // A browser that is refused at the first step onto a child drops nothing there.
  let accepted = false;
  // React's root lies inside the body, so its handlers have run by the time this listener reads
  // the event.
  document.body.addEventListener('dragenter', (event) => (accepted = event.defaultPrevented), { once: true });
  for (const type of ['dragenter', 'drop']) send(type, inside);
  expect(accepted).toBe(true);
  expect(taken).toHaveBeenCalledOnce();
});

test('text that is copied by hand has no invisible marks', async () => {
  installCopyGuard();
  const screen = await render(<p>{'\u20686.0 MB\u2069 · \u2068Ida\u2069'}</p>);
  getSelection()!.selectAllChildren(screen.container);
  // A copy event made by script carries no text of its own, so what is read from it was put there
  // by the guard.
  const clipboardData = new DataTransfer();
  document.body.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
  expect(clipboardData.getData('text/plain').trim()).toBe('6.0 MB · Ida');
});
