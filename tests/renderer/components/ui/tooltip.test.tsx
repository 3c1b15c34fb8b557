/*
 * Moves focus and pointer over tools with hints and reads which hints are in the page. The first
 * test puts a tool in a panel, where one Escape has to reach past the hint; the second passes from
 * one tool to another within a shared provider.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';

test('Escape closes a panel at once, though a hint shows in it', async () => {
  await render(
    <Popover>
      <PopoverTrigger>Notices</PopoverTrigger>
      <PopoverContent aria-label="Notices">
        <IconTool label="Dismiss" hint="Takes it off the list" />
      </PopoverContent>
    </Popover>,
  );
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  // The hint must be showing before Escape is pressed, or the test would not prove that it fails
  // to swallow the key.
  await expect.element(page.getByText('Takes it off the list')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Notices' })).toHaveFocus();
});

test('one hint shows at a time, for what the focus or the pointer reached last', async () => {
  await render(
    <KitProvider>
      <div className="flex gap-20 p-20">
        <IconTool label="Play" hint="Plays it" />
        <IconTool label="Save" hint="Keeps it" />
        <p>Elsewhere</p>
      </div>
    </KitProvider>,
  );
  const play = page.getByRole('button', { name: 'Play' });
  const save = page.getByRole('button', { name: 'Save' });
  // Collects every hint in the page, so one that lingers beside the new one fails the comparison.
  const hints = () => [...document.querySelectorAll('[data-slot=tooltip-content]')].map((hint) => hint.textContent);

  await userEvent.tab();
  await expect.poll(hints).toEqual(['Plays it']);
  await expect.element(play).toHaveFocus();
  // Play still has the focus, yet its hint must give way to the pointer's, and must not return
  // when the pointer leaves.
  await save.hover();
  await expect.poll(hints).toEqual(['Keeps it']);
  await page.getByText('Elsewhere').hover();
  await expect.poll(hints).toEqual([]);

  await userEvent.tab();
  await expect.poll(hints).toEqual(['Keeps it']);
  await userEvent.keyboard('{Escape}');
  await expect.poll(hints).toEqual([]);

  await play.hover();
  await expect.poll(hints).toEqual(['Plays it']);
  // The pointer stays on the button after the press, and the hint has to go all the same.
  await play.click();
  await expect.poll(hints).toEqual([]);
});
