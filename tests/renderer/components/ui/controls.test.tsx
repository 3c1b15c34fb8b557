/*
 * Renders the small controls for real and checks what a caller relies on: measured heights, the
 * element that ends up in the page, the values reported and the notices shown. Heights stand in
 * for the classes, since they show which of two competing sizes won. Notices are sent through the
 * toast functions, apart from the component that draws them.
 */
import { createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { Slider } from '#page/components/ui/slider.tsx';
import { toast } from '#page/lib/toast.ts';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';

/**
 * The exact match keeps a name from also finding longer texts that contain it; the locator has to
 * hit a single element.
 */
const box = (name: string) => page.getByText(name, { exact: true }).element().getBoundingClientRect();

test('a button takes the caller’s classes last, and as a link it is a link', async () => {
  const anchor = createRef<HTMLButtonElement>();
  await render(
    <>
      <Button>Plain</Button>
      <Button className="h-12">Tall</Button>
      <Button ref={anchor} variant="outline" size="sm" render={<a href="#/there" />}>
        Link
      </Button>
      <Badge render={<a href="#/there" />}>Label</Badge>
    </>,
  );
  expect(box('Plain').height).toBe(32);
  // The class h-12 is 3rem, 48 pixels at the usual root size, and must beat the button's own 32.
  expect(box('Tall').height).toBe(48);
  const link = page.getByRole('link', { name: 'Link' });
  await expect.element(link).toHaveAttribute('data-slot', 'button');
  // The ref is typed for a button but receives the element that render put in its place, here the
  // anchor.
  expect(anchor.current).toBe(link.element());
  expect(box('Link').height).toBe(28);
  await expect.element(page.getByRole('link', { name: 'Label' })).toHaveAttribute('data-slot', 'badge');
});

test('a group’s look goes before its items’ own, and alone an item has the usual one', async () => {
  await render(
    <>
      <ToggleGroup size="sm">
        <ToggleGroupItem value="a" size="lg">
          In a small group
        </ToggleGroupItem>
      </ToggleGroup>
      <ToggleGroup>
        <ToggleGroupItem value="b" size="lg">
          In a plain group
        </ToggleGroupItem>
      </ToggleGroup>
      <ToggleGroupItem value="c" size="lg">
        Alone
      </ToggleGroupItem>
    </>,
  );
  // All three items ask for lg. The small group overrules that with 24, the group without a size
  // lets it through with 36, and the item without a group stays at 32.
  expect(['In a small group', 'In a plain group', 'Alone'].map((name) => box(name).height)).toEqual([24, 36, 32]);
});

test('a slider has a thumb for each number and answers to the keyboard', async () => {
  const onValueChange = vi.fn();
  await render(
    <>
      <Slider
        value={[1]}
        min={0.5}
        max={2}
        step={0.1}
        onValueChange={onValueChange}
        thumbProps={{ 'aria-label': 'Speed' }}
      />
      <Slider thumbProps={{ 'aria-label': 'Range' }} />
    </>,
  );
  expect(page.getByRole('slider', { name: 'Speed' }).elements()).toHaveLength(1);
  // Given neither a value nor a default, the slider draws two thumbs, while the one with [1] draws
  // one.
  expect(page.getByRole('slider', { name: 'Range' }).elements()).toHaveLength(2);
  (await page.getByRole('slider', { name: 'Speed' }).findElement()).focus();
  await userEvent.keyboard('{ArrowRight}');
  // One step of 0.1 up from 1. Only the first argument is compared, as the handler may get more.
  expect(onValueChange.mock.lastCall?.[0]).toEqual([1.1]);
});

test('a select shows the label of its value', async () => {
  // The labels are handed to the select itself, so the trigger can show "German" rather than "de"
  // although the list has not been opened.
  const items = [{ value: 'de', label: 'German' }];
  await render(
    <Select items={items} defaultValue="de">
      <SelectTrigger aria-label="Language">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        <SelectItem value="de">German</SelectItem>
      </SelectContent>
    </Select>,
  );
  await expect.element(page.getByRole('combobox')).toHaveTextContent('German');
});

test('a notice that was told before anything could show it shows once, as it was told last', async () => {
  // No Toaster is mounted yet, so both calls must be kept until one is. They share an id, so the
  // second takes the place of the first instead of queueing behind it.
  toast.loading('Reading', { id: 'read' });
  toast.warning('Half read', { id: 'read' });
  await render(<Toaster />);
  await expect.element(page.getByText('Half read')).toBeVisible();
  expect(page.getByText('Reading').elements()).toHaveLength(0);
});

test('a notice offers its action, is replaced by one with its id and can be sent away', async () => {
  const onClick = vi.fn();
  await render(<Toaster />);
  toast.loading('Saving', { id: 'save' });
  await expect.element(page.getByText('Saving')).toBeVisible();
  // The same id turns the loading notice into this one, so "Saving" must be gone and not stand
  // beside it.
  toast.success('Saved', { id: 'save', action: { label: 'Show file', onClick } });
  await expect.element(page.getByText('Saved')).toBeVisible();
  expect(page.getByText('Saving').elements()).toHaveLength(0);
  await page.getByRole('button', { name: 'Show file' }).click();
  expect(onClick).toHaveBeenCalledOnce();
  toast.dismiss('save');
  await expect.element(page.getByText('Saved')).not.toBeInTheDocument();
});
