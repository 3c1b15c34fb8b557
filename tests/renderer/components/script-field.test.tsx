import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { ScriptField } from '#page/components/script-field.tsx';
import { scriptDirection } from '#page/lib/format/script-direction.ts';

test('a script runs the way of its words, not of its marks', async () => {
  const screen = await render(<ScriptField aria-label="Script" defaultValue="[sigh] تلك هي المنارة." />);
  const field = screen.getByRole('textbox');
  await expect.element(field).toHaveAttribute('dir', 'rtl');
  for (const [text, direction] of [
    ['That is مرحبا.', 'auto'],
    ['', 'auto'],
    // Else each key press takes seconds in a long paragraph.
    ['[sigh] Früh — 早い.', 'ltr'],
    ['# 1\n[[voice:الراوي]] كانت', 'rtl'],
  ] as const) {
    await userEvent.clear(field);
    if (text) await userEvent.type(field, text);
    await expect.element(field).toHaveAttribute('dir', direction);
  }
  // So many marks without a word must not hold up whoever writes.
  expect(scriptDirection('[1] '.repeat(99))).toBe('auto');
});
