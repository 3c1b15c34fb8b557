/*
 * Draws the lines of the dub in a virtual list and gives the rows what they share through a
 * context. It also remembers which line was in the middle of the view when the list goes away, and
 * shows that line again when the list returns for the same job.
 */
import { useEffect, useLayoutEffect, useMemo } from 'react';
import { VirtualList, type VirtualListHandle } from '#page/components/ui/virtual-list.tsx';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { DubLine } from '#page/lib/dubbing/line.ts';
import { useSpeakers, useTranslationBegun } from '../view/line-facts.ts';
import { dubView, forgetLines, useDubView } from '../view/dub-view.ts';
import { LineRow } from './line-row.tsx';
import { LineSettingContext } from './line-setting.ts';
import { useRowEvents } from './row-events.ts';
import { showLine, shownLines } from '../view/shown-lines.ts';

const ROW_HEIGHT = 88;
const OVERSCAN = 12;

/**
 * These functions stand outside the component so that the list gets the same ones at each render.
 */
const lineId = ({ id }: DubLine) => id;
const drawLine = (line: DubLine, index: number) => <LineRow line={line} index={index} />;
const setShown = (list: VirtualListHandle | null) => void (shownLines.current = list);

/** Whoever looks at another page meanwhile finds the lines as they have left them. */
function useKeptPlace(scrollBox: HTMLElement | null): void {
  // The cleanup of a layout effect runs while the rows are still in the document. That of a plain
  // effect could run after they are gone, with nothing left to measure.
  useLayoutEffect(() => {
    if (!scrollBox) return;
    const { jobId } = dubSession.getState();
    const { place } = dubView.getState();
    if (place?.jobId === jobId) showLine(place.lineId);
    return () => {
      const { left, top, width, height } = scrollBox.getBoundingClientRect();
      // Looks up whatever is drawn at the centre of the box. If that is no row, such as in an
      // empty list, the place stored earlier is left as it was.
      const middle = document.elementFromPoint(left + width / 2, top + height / 2);
      const lineId = middle?.closest<HTMLElement>('[data-line-row]')?.dataset['lineRow'];
      if (lineId !== undefined) dubView.setState({ place: { jobId, lineId } });
    };
  }, [scrollBox]);
}

export function LineList({ scrollBox }: { scrollBox: HTMLElement | null }) {
  const lines = useDub(({ segments }) => segments);
  const code = useDub(({ target }) => translationTargetCode(target));
  const begun = useTranslationBegun(code);
  const locked = useDubLocked();
  const editing = useDubView((view) => view.editing);
  const speakers = useSpeakers();
  const { data: voices } = useProfiles();
  // Memoized because a new object would make each row that reads the context render again. The
  // fallback for `voices` is inside for the same reason: a fresh [] outside would change at every
  // render.
  const setting = useMemo(
    () => ({ code, begun, locked, speakers, voices: voices ?? [] }),
    [code, begun, locked, speakers, voices],
  );

  useEffect(() => forgetLines(lines), [lines]);
  useKeptPlace(scrollBox);
  useRowEvents(scrollBox);

  return (
    <LineSettingContext value={setting}>
      <VirtualList
        items={lines}
        keyOf={lineId}
        scrollBox={scrollBox}
        estimate={ROW_HEIGHT}
        overscan={OVERSCAN}
        kept={[editing ?? undefined]}
        handle={setShown}
        className="[--gutter:7rem]"
      >
        {drawLine}
      </VirtualList>
    </LineSettingContext>
  );
}
