/*
 * Puts the resize hook into two real layouts, a pane at the side and a dock at the foot, and reads
 * the outcome from the ARIA values on the separator. The hook's size goes back into the style of
 * the host element, and the surroundings decide how much of the wished size fits. The wish itself
 * is kept in localStorage, so the stored number and the shown one may differ.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { usePaneResize } from '#page/lib/layout/use-pane-resize.ts';

/**
 * The wrapper with 'display: contents' has no box of its own, so the room must be measured further
 * up than the host's parent.
 */
function Pane({ room, dir }: { room: number; dir?: 'rtl' }) {
  const { host, size: width, separatorProps } = usePaneResize({ storageKey: 'ondrelle.editor-width', side: 'left' });
  return (
    <div dir={dir} style={{ width: room, display: 'flex' }}>
      <div style={{ display: 'contents' }}>
        <div ref={host} style={{ width, flexShrink: 0 }}>
          <div {...separatorProps} aria-label="Width" style={{ height: 20 }} />
        </div>
      </div>
    </div>
  );
}

const edge = page.getByRole('separator');

test('a pane keeps the width chosen for it, within the room there is', async () => {
  localStorage.setItem('ondrelle.editor-width', '500');
  const screen = await render(<Pane room={700} />);
  await expect.element(edge).toHaveAttribute('aria-valuenow', '380');
  // Room 700 allows 380, yet the stored 500 stays, so it returns once there is room for it.
  expect(localStorage.getItem('ondrelle.editor-width')).toBe('500');
  await screen.rerender(<Pane room={1000} />);
  await expect.element(edge).toHaveAttribute('aria-valuenow', '500');

  (await edge.findElement()).focus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(edge).toHaveAttribute('aria-valuenow', '520');
  expect(localStorage.getItem('ondrelle.editor-width')).toBe('520');
  await screen.rerender(<Pane room={1000} dir="rtl" />);
  // Mirrored, the same key narrows the pane: 520 back to 500.
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(edge).toHaveAttribute('aria-valuenow', '500');

  await userEvent.dblClick(edge);
  await expect.element(edge).toHaveAttribute('aria-valuenow', '360');
});

test('a width that cannot be one is ignored', async () => {
  localStorage.setItem('ondrelle.editor-width', '12');
  await render(<Pane room={1000} />);
  await expect.element(edge).toHaveAttribute('aria-valuenow', '360');
});

function Dock({ room }: { room: number }) {
  const { host, size, separatorProps } = usePaneResize({
    storageKey: 'ondrelle.agent-workspace-height',
    side: 'foot',
    minimum: 256,
    initial: 420,
    share: 0.4,
    maximum: 720,
    reserve: 220,
  });
  return (
    <div style={{ height: room }}>
      <div ref={host} style={{ height: size }}>
        <div {...separatorProps} aria-label="Height" style={{ height: 20 }} />
      </div>
    </div>
  );
}

test('a pane at the foot begins low, grows upwards, and leaves room for the page', async () => {
  const screen = await render(<Dock room={700} />);
  // 40% of 700 is 280, less than the initial 420.
  await expect.element(edge).toHaveAttribute('aria-valuenow', '280');
  (await edge.findElement()).focus();
  // The second step would pass below the minimum, so 256 holds.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(edge).toHaveAttribute('aria-valuenow', '256');
  await screen.rerender(<Dock room={900} />);
  // 900 less the reserve of 220 gives 680, which is below the maximum of 720.
  await expect.element(edge).toHaveAttribute('aria-valuemax', '680');
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(edge).toHaveAttribute('aria-valuenow', '280');
  expect(localStorage.getItem('ondrelle.agent-workspace-height')).toBe('280');
});
