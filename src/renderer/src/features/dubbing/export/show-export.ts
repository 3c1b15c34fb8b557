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
    // It has all of its height only once it is unfolded.
    requestAnimationFrame(() => {
      const unfolding = section.getAnimations({ subtree: true }).map(({ finished }) => finished);
      void Promise.allSettled(unfolding).then(() =>
        document.getElementById(EXPORT_BUTTON)?.scrollIntoView({ block: 'end' }),
      );
    });
  });
}
