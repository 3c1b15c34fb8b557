import { dubView } from '../view/dub-view.ts';

export const EXPORT_SECTION = 'dub-export';
export const EXPORT_BUTTON = 'dub-export-save';

/** Unfolds the choices for an export, wherever the panel that they are in was left. */
export function showExport(): void {
  dubView.setState({ sidebar: 'controls', sidebarFolded: false });
  requestAnimationFrame(() => {
    const section = document.getElementById(EXPORT_SECTION);
    if (!(section instanceof HTMLDetailsElement)) return;
    section.open = true;
    section.querySelector('summary')?.focus();
    const showButton = () => document.getElementById(EXPORT_BUTTON)?.scrollIntoView({ block: 'end' });
    requestAnimationFrame(() => {
      // Of all that moves, only the arrow is told here. The section goes on growing a little longer.
      const turning = section.getAnimations({ subtree: true }).map(({ finished }) => finished);
      void Promise.allSettled(turning).then(() => onceStill(section, showButton));
    });
  });
}

function onceStill(element: HTMLElement, act: () => void, before?: number): void {
  const { height } = element.getBoundingClientRect();
  if (height === before) act();
  else requestAnimationFrame(() => onceStill(element, act, height));
}
