/** A window without a frame is moved by the parts of its page that say so in their style. */
export function watchDragRegions(onDrag: () => void): void {
  const listener = ({ target, button }: MouseEvent) => {
    if (button !== 0) return;
    for (let part = target as Element | null; part; part = part.parentElement) {
      const region = getComputedStyle(part).getPropertyValue('app-region');
      if (region === 'drag') onDrag();
      if (region === 'drag' || region === 'no-drag') return;
    }
  };
  addEventListener('mousedown', listener, true);
}
