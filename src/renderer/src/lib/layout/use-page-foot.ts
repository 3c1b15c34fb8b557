import { useLayoutEffect, useRef, type RefObject } from 'react';
import { surroundingBox } from './use-pane-resize.ts';

const SIDES = {
  '--foot-space': 'blockSize',
  '--pane-space': 'inlineSize',
  '--question-space': 'blockSize',
  '--agent-space': 'blockSize',
} as const;
type Side = keyof typeof SIDES;

/** What stands at each side of the page now, with how much of it is taken. */
const taken: Record<Side, Map<object, number>> = {
  '--foot-space': new Map(),
  '--pane-space': new Map(),
  '--question-space': new Map(),
  '--agent-space': new Map(),
};

function publish(side: Side): void {
  const { style } = document.documentElement;
  const sizes = [...taken[side].values()];
  const space = sizes.length > 0 ? `${Math.ceil(Math.max(...sizes))}px` : '';
  // Each change has the whole page styled anew, and whoever scrolls asks with every frame.
  if (style.getPropertyValue(side) !== space) style.setProperty(side, space);
}

function useTakenSpace(box: RefObject<HTMLElement | null>, side: Side): void {
  useLayoutEffect(() => {
    const key = {};
    const sizes = new ResizeObserver(([entry]) => {
      const size = entry?.borderBoxSize[0]?.[SIDES[side]] ?? 0;
      // A pane that has the whole page to itself leaves no room beside it.
      const alone = side === '--pane-space' && box.current && size >= (surroundingBox(box.current)?.clientWidth ?? 0);
      taken[side].set(key, alone ? 0 : size);
      publish(side);
    });
    if (box.current) sizes.observe(box.current);
    return () => {
      sizes.disconnect();
      taken[side].delete(key);
      publish(side);
    };
  }, [box, side]);
}

/** For buttons at the foot of a page or pane: notices stand above it. */
export function usePageFoot() {
  const box = useRef<HTMLDivElement>(null);
  useTakenSpace(box, '--foot-space');
  return box;
}

/** So far up notices reach, in pixels. */
const REACH = 144;

/** For buttons that scroll with the page: notices stand above them as well, where they would cover them. */
export function useScrollingFoot() {
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const foot = box.current!;
    const page = foot.closest('[data-slot=page]') ?? document.body;
    const key = {};
    const measure = () => {
      const end = page.getBoundingClientRect().bottom;
      const { top, bottom } = foot.getBoundingClientRect();
      taken['--foot-space'].set(key, end - bottom < REACH ? Math.max(0, end - top) : 0);
      publish('--foot-space');
    };
    // What grows around it moves it.
    const sizes = new ResizeObserver(measure);
    for (const one of [page, foot, foot.parentElement!]) sizes.observe(one);
    addEventListener('scroll', measure, { capture: true, passive: true });
    return () => {
      sizes.disconnect();
      removeEventListener('scroll', measure, { capture: true });
      taken['--foot-space'].delete(key);
      publish('--foot-space');
    };
  }, []);
  return box;
}

/** For a pane at the page's end: notices stand beside it, and not over the control that caused them. */
export const usePaneSpace = (pane: RefObject<HTMLElement | null>): void => useTakenSpace(pane, '--pane-space');

/** For a question between the page and the dock. */
export const useQuestionSpace = (question: RefObject<HTMLElement | null>): void =>
  useTakenSpace(question, '--question-space');

/** For the dock below the page, which has a foot of its own above it. */
export const useDockSpace = (dock: RefObject<HTMLElement | null>): void => useTakenSpace(dock, '--agent-space');
