import { useEffect, useMemo } from 'react';
import { VirtualList, type VirtualListHandle } from '#page/components/ui/virtual-list.tsx';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { DubLine } from '#page/lib/dubbing/line.ts';
import { useSpeakers, useTranslationBegun } from '../view/line-facts.ts';
import { forgetLines, useDubView } from '../view/dub-view.ts';
import { LineRow } from './line-row.tsx';
import { LineSettingContext } from './line-setting.ts';
import { useRowEvents } from './row-events.ts';
import { shownLines } from '../view/shown-lines.ts';

const ROW_HEIGHT = 88;
const OVERSCAN = 12;

const lineId = ({ id }: DubLine) => id;
const drawLine = (line: DubLine, index: number) => <LineRow line={line} index={index} />;
const setShown = (list: VirtualListHandle | null) => void (shownLines.current = list);

export function LineList({ scrollBox }: { scrollBox: HTMLElement | null }) {
  const lines = useDub(({ segments }) => segments);
  const code = useDub(({ target }) => translationTargetCode(target));
  const begun = useTranslationBegun(code);
  const locked = useDubLocked();
  const editing = useDubView((view) => view.editing);
  const speakers = useSpeakers();
  const { data: voices } = useProfiles();
  const setting = useMemo(
    () => ({ code, begun, locked, speakers, voices: voices ?? [] }),
    [code, begun, locked, speakers, voices],
  );

  useEffect(() => forgetLines(lines), [lines]);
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
