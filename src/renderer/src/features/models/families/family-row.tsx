import { ChevronRight } from 'lucide-react';
import { memo, useCallback, useId, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { cn } from '#page/lib/cn.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { RowFacts, RowLines } from '../rows/row-lines.tsx';
import type { FamilyListItem } from './family-list-item.ts';

interface FamilyRowProps {
  item: FamilyListItem;
  /** A search has found something in its body. */
  forceOpen?: boolean;
  /** Keeps the row and what the user has unfolded, out of sight. */
  hidden?: boolean;
  /** Only its name is drawn until it comes near the part in view: for long lists. */
  whenNear?: boolean;
}

/** How far from the part in view a row is drawn. */
const AHEAD = '500px';

/** One engine or model of a family. */
export function FamilyRow({ item, forceOpen = false, hidden = false, whenNear = false }: FamilyRowProps) {
  const [drawn, setDrawn] = useState(!whenNear);
  const watch = useCallback((row: HTMLLIElement | null) => {
    if (!row) return undefined;
    const comes = new IntersectionObserver(
      (changes) => {
        if (changes.some(({ isIntersecting }) => isIntersecting)) setDrawn(true);
      },
      { scrollMargin: AHEAD },
    );
    comes.observe(row);
    return () => comes.disconnect();
  }, []);
  return (
    <li
      ref={drawn ? null : watch}
      data-slot="family-row"
      data-active={item.rank.active || undefined}
      hidden={hidden}
      className={cn('relative border-t py-3 ps-9 pe-4', item.rank.active && 'here-long')}
    >
      {drawn ? (
        <Content item={item} forceOpen={forceOpen} />
      ) : (
        <h3 id={item.anchorId} tabIndex={-1} className="h-13 truncate font-medium">
          {item.name}
        </h3>
      )}
    </li>
  );
}

/** Drawn anew only when it changes itself, however long the list and whatever is searched for. */
const Content = memo(function Content({ item, forceOpen }: { item: FamilyListItem; forceOpen: boolean }) {
  const { anchorId, name, summary, badges, meta, actions, notices, body, defaultOpen = false } = item;
  const bodyId = useId();
  const togglerId = useId();
  const [chosen, setChosen] = useState<boolean | null>(null);
  // Its controls come and go with the state of the engine.
  const lines = useFocusOnSuccessor(item);
  const open = Boolean(body) && (forceOpen || (chosen ?? defaultOpen));
  return (
    <>
      {body && (
        <Button
          id={togglerId}
          variant="ghost"
          size="icon-xs"
          aria-expanded={open}
          aria-controls={open ? bodyId : undefined}
          aria-labelledby={anchorId}
          className="absolute start-2 top-3 text-muted-foreground hover:text-foreground aria-expanded:bg-transparent"
          onClick={() => setChosen(!open)}
        >
          <ChevronRight aria-hidden className={cn('turns transition-transform', open && 'rotate-90 rtl:-rotate-90')} />
        </Button>
      )}
      <RowLines
        {...lines}
        labelledBy={anchorId}
        heading={
          <>
            <h3 id={anchorId} tabIndex={-1} className="min-w-0 truncate rounded-sm font-medium">
              {body ? <label htmlFor={togglerId}>{name}</label> : name}
            </h3>
            {badges}
          </>
        }
        summary={
          summary && (
            <div className={cn(!open && 'line-clamp-2')} title={typeof summary === 'string' ? summary : undefined}>
              {summary}
            </div>
          )
        }
      >
        {meta && <RowFacts>{meta}</RowFacts>}
        {actions}
      </RowLines>
      {notices}
      {open && (
        <div id={bodyId} className="mt-3 divide-y border-t">
          {body}
        </div>
      )}
    </>
  );
});
