import type { SettingsField } from './page-sections.ts';

export type Target = Pick<SettingsField, 'target' | 'otherwise'>;

const TOUCHES = ['wheel', 'pointerdown', 'keydown'];

/** Sections that are still loading would push a setting out of view again. Whoever does something stays where they are. */
function keepInView(heading: HTMLElement): () => void {
  const show = () => heading.scrollIntoView({ block: 'center' });
  const growth = new ResizeObserver(show);
  const letGo = () => {
    growth.disconnect();
    for (const touch of TOUCHES) window.removeEventListener(touch, letGo, true);
  };
  for (const touch of TOUCHES) window.addEventListener(touch, letGo, { capture: true, passive: true });
  const column = heading.closest('[data-slot=settings-column]');
  if (column) growth.observe(column);
  show();
  return letGo;
}

/** Brings a setting into view as soon as its row is there. */
export function reachSetting({ target, otherwise = '' }: Target, onReached?: () => void): () => void {
  let letGo = () => {};
  const reach = () => {
    const heading = document.getElementById(target) ?? document.getElementById(otherwise);
    if (!heading) return;
    rows.disconnect();
    onReached?.();
    letGo = keepInView(heading);
    heading.focus({ preventScroll: true });
  };
  const rows = new MutationObserver(reach);
  rows.observe(document.body, { childList: true, subtree: true });
  reach();
  return () => {
    rows.disconnect();
    letGo();
  };
}
