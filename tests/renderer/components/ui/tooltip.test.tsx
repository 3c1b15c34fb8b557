import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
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
  await expect.element(page.getByText('Takes it off the list')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Notices' })).toHaveFocus();
});
