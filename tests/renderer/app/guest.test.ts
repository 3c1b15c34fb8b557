/*
 * Takes functions away from the browser and lets `provideMissingFunctions` put its own in their
 * place, then checks them by results, for the caret against the browser's own answer.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { provideMissingFunctions } from '#page/app/guest/missing-functions.ts';

const field = () => {
  const made = document.createElement('textarea');
  made.className = 'field-sizing-content';
  // A fixed size switches off the browser's own growing, so any change in height comes from the
  // replacement.
  Object.assign(made.style, { width: '12rem', minHeight: '2rem', font: '16px/24px monospace', fieldSizing: 'fixed' });
  return made;
};

test('what browsers of other devices lack is made up for', async () => {
  const words = document.body.appendChild(document.createElement('p'));
  words.textContent = 'Good morning, Ada';
  const { left, right, top, height } = words.getBoundingClientRect();
  const caret = () => {
    const { offsetNode, offset } = document.caretPositionFromPoint(Math.min(left + 60, right), top + height / 2)!;
    return [offsetNode, offset];
  };
  // Asked before the removal, to have the real answer to compare with.
  const own = caret();
  for (const [owner, name] of [
    [URL, 'parse'],
    [window, 'requestIdleCallback'],
    [window, 'cancelIdleCallback'],
    [document, 'caretPositionFromPoint'],
  ] as const)
    Object.defineProperty(owner, name, { value: undefined, configurable: true });
  vi.spyOn(CSS, 'supports').mockReturnValue(false);
  provideMissingFunctions();

  expect(caret()).toEqual(own);
  expect([URL.parse('nowhere'), URL.parse('/a', 'http://b')?.href]).toEqual([null, 'http://b/a']);
  const idle = vi.fn<() => void>();
  // A cancelled callback that ran all the same would fail the test.
  cancelIdleCallback(requestIdleCallback(() => expect.unreachable()));
  requestIdleCallback(idle);
  await expect.poll(() => idle.mock.calls.length).toBe(1);

  const box = field();
  box.value = 'One line that is by far too long for so narrow a field, and goes on';
  document.body.append(box);
  const cut = () => box.scrollHeight - box.clientHeight;
  await expect.poll(() => box.clientHeight).toBeGreaterThan(60);
  expect(cut()).toBe(0);
  const before = box.clientHeight;
  await userEvent.type(box, '{Enter}{Enter}{Enter}');
  // Three more lines of 24px each make 72.
  expect(box.clientHeight).toBe(before + 72);
  box.style.width = '40rem';
  await expect.poll(() => box.clientHeight).toBeLessThan(before + 72);
  // Setting the value by script fires no input event, yet the field must shrink at once, since the
  // height is read without waiting.
  box.value = '';
  expect(box.clientHeight).toBeLessThan(40);
});
