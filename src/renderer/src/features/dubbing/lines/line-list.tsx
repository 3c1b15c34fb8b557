import { useDeferredValue, useEffect, useMemo, useState } from 'react';
import { VirtualList, type VirtualListHandle } from '#page/components/ui/virtual-list.tsx';
import { castSpeakers } from '#page/lib/dubbing/cast.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { DubSegment } from '#shared/wire/dubbing.ts';
import { isLocked } from '../page/stage.ts';
import { forgetLines, useDubView } from '../page/view.ts';
import { LineRow } from './line-row.tsx';
import { LineSettingContext } from './line-setting.ts';
import { useRowEvents } from './row-events.ts';
import { shownLines } from './shown-lines.ts';

const ROW_HEIGHT = 88;
const OVERSCAN = 12;

const lineId = ({ id }: DubSegment) => id;
const drawLine = (line: DubSegment, index: number) => <LineRow line={line} index={index} />;
const setShown = (list: VirtualListHandle | null) => void (shownLines.current = list);

export function LineList({ scrollBox }: { scrollBox: HTMLElement | null }) {
  const lines = useDub(({ segments }) => segments);
  const code = useDub(({ target }) => translationTargetCode(target));
  const locked = useDub(isLocked);
  const editing = useDubView((view) => view.editing);
  const speakers = useSpeakers();
  const { data: voices } = useProfiles();
  const setting = useMemo(() => ({ code, locked, speakers, voices: voices ?? [] }), [code, locked, speakers, voices]);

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

/** Follows what is typed a moment later, and stays the same list while the cast does. */
function useSpeakers(): readonly string[] {
  const lines = useDeferredValue(useDub(({ segments }) => segments));
  const found = useMemo(() => castSpeakers(lines), [lines]);
  const [kept, setKept] = useState(found);
  const same = found.length === kept.length && found.every((speaker, place) => speaker === kept[place]);
  if (!same) setKept(found);
  return same ? kept : found;
}
