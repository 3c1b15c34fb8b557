/*
 * Checks that new text from outside leaves the selection on the same characters and the scroll
 * position unchanged while the document has no focus.
 */
import { expect, test, vi } from 'vitest';
import { typeOver } from '#page/speech/composer/type-over.ts';

test('what another window writes leaves caret and view where somebody was', () => {
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  const area = document.body.appendChild(document.createElement('textarea'));
  const story = 'The ferry left at nine.\n'.repeat(200);
  area.value = `${story}END`;
  area.setSelectionRange(700, 705);
  area.scrollTop = 300;
  // The first text differs only behind the selection, so it stays at 700. The second puts the six
  // characters of "Title" and a line break before it, which moves it to 706.
  for (const [text, start] of [
    [`${story}THE END`, 700],
    [`Title\n${story}THE END`, 706],
  ] as const) {
    typeOver(area, text);
    expect([area.value === text, area.selectionStart, area.selectionEnd]).toEqual([true, start, start + 5]);
    expect(area.scrollTop).toBe(300);
  }
  area.remove();
});
