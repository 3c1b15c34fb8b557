import type { VirtualListHandle } from '#page/components/ui/virtual-list.tsx';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { setCurrent } from './dub-view.ts';

/** The list on the page, while there is one. */
export const shownLines: { current: VirtualListHandle | null } = { current: null };

const indexOf = (id: string) => dubSession.getState().segments.findIndex((line) => line.id === id);

/** Makes sure that a line can be seen, with as little movement as it takes. */
export function keepInView(id: string): void {
  const index = indexOf(id);
  if (index >= 0) shownLines.current?.scrollToIndex(index, 'nearest');
}

/** For a command that took away the control that had the focus. */
export function focusLine(id: string): void {
  requestAnimationFrame(() => {
    if (document.activeElement !== document.body) return;
    document.querySelector<HTMLElement>(`[data-line-row="${CSS.escape(id)}"] [data-line-words]`)?.focus();
  });
}

/** Brings a line into the middle of those that show. */
export function showLine(id: string): void {
  const index = indexOf(id);
  if (index >= 0) requestAnimationFrame(() => shownLines.current?.scrollToIndex(index, 'center'));
}

/** Goes to a line from elsewhere. */
export function selectLine(id: string): void {
  if (indexOf(id) < 0) return;
  setCurrent(id);
  showLine(id);
}
