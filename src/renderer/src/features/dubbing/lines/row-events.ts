import { useEffect } from 'react';
import { setCurrent } from '../view/dub-view.ts';

const ROW = '[data-line-row]';
const TOOL = '[data-row-tool]';

const closest = ({ target }: Event, selector: string) =>
  target instanceof Element ? target.closest<HTMLElement>(selector) : null;

/** Whoever does something in a row is at its line. */
function onFocus(event: FocusEvent): void {
  const id = closest(event, ROW)?.dataset['lineRow'];
  if (id !== undefined) setCurrent(id);
}

/** A row's buttons are one stop for Tab; arrows move among them. */
function onKeyDown(event: KeyboardEvent): void {
  const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
  const tool = closest(event, TOOL);
  const row = closest(event, ROW);
  if (!step || !tool || !row) return;
  const tools = [...row.querySelectorAll<HTMLElement>(`${TOOL}:not(:disabled, [data-disabled])`)];
  tools[tools.indexOf(tool) + (getComputedStyle(row).direction === 'rtl' ? -step : step)]?.focus();
}

/** For all rows in the box, however they come and go. */
export function useRowEvents(box: HTMLElement | null): void {
  useEffect(() => {
    if (!box) return;
    const controller = new AbortController();
    const { signal } = controller;
    box.addEventListener('focusin', onFocus, { signal });
    box.addEventListener('keydown', onKeyDown, { signal });
    return () => controller.abort();
  }, [box]);
}
