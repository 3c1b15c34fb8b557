import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { installForeignDomGuard } from '#page/app/guards/foreign-dom.ts';
import { installPreloadRecovery } from '#page/app/guards/preload-recovery.ts';

test('a page translated by the browser goes on working', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect([installForeignDomGuard(), installForeignDomGuard()]).toEqual([true, false]);
  const Words = ({ first, last }: { first: boolean; last: boolean }) => (
    <p>
      {first && 'one'}
      {last ? 'two' : <b>three</b>}
    </p>
  );
  const screen = await render(<Words first={false} last />);
  // As a translator does: each text becomes an element with the translated text.
  const paragraph = screen.container.querySelector('p')!;
  const texts = Array.from(paragraph.childNodes);
  for (const text of texts) {
    const font = document.createElement('font');
    text.replaceWith(font);
    font.append(text);
  }
  await screen.rerender(<Words first last />);
  expect(paragraph.textContent).toContain('one');
  await screen.rerender(<Words first last={false} />);
  expect(paragraph.textContent).toContain('three');
  expect(paragraph.textContent).not.toContain('two');
  expect(warn).toHaveBeenCalledOnce();
});

test('a part of the page that is gone reloads it once for an address, and again later', () => {
  const target = new EventTarget();
  const reload = vi.fn();
  let later = () => {};
  let address = 'page#/a';
  const start = () =>
    installPreloadRecovery({ target, reload, address: () => address, schedule: (callback) => (later = callback) });
  const fails = () => !target.dispatchEvent(new Event('vite:preloadError', { cancelable: true }));

  let stop = start();
  expect(fails()).toBe(true);
  stop();
  stop = start();
  expect(fails()).toBe(false);
  expect(reload).toHaveBeenCalledTimes(1);
  address = 'page#/b';
  expect(fails()).toBe(true);
  later();
  expect(fails()).toBe(true);
  expect(reload).toHaveBeenCalledTimes(3);
  stop();
});
