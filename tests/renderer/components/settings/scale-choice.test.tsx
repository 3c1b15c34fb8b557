/*
 * Picks two scales in turn inside a scrolled box and checks that the choice stays at the same
 * height on screen. The tall blocks around it leave room to scroll both ways.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ScaleChoice } from '#page/components/settings/scale-choice.tsx';
import { updateAppearance } from '#page/lib/theme/appearance.ts';

// The scale belongs to the whole page, so it would carry over into the next test.
afterEach(() => updateAppearance({ scale: 100 }));

test('another scale leaves the choice where the pointer is', async () => {
  await render(
    <div className="h-80 overflow-y-auto">
      <div className="h-200" />
      <ScaleChoice labelledBy="scale" />
      <div className="h-200" />
    </div>,
  );
  const choice = page.getByRole('group').element();
  choice.scrollIntoView({ block: 'center' });
  const { top } = choice.getBoundingClientRect();
  for (const scale of ['125%', '90%']) {
    await userEvent.click(page.getByRole('button', { name: scale }));
    expect(Math.abs(choice.getBoundingClientRect().top - top)).toBeLessThan(2);
  }
});
