import { ChevronRight } from 'lucide-react';
import { memo, useId, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { cn } from '#page/lib/cn.ts';
import { RowFacts, RowLines } from '../rows/row-lines.tsx';
import type { FamilyListItem } from './family-list-item.ts';

interface FamilyRowProps {
  item: FamilyListItem;
  /** A search has found something in its body. */
  forceOpen?: boolean;
  /** Keeps the row and what the user has unfolded, out of sight. */
  hidden?: boolean;
}

/** One engine or model of a family. Drawn anew only when it changes itself, however long the list. */
export const FamilyRow = memo(function FamilyRow({ item, forceOpen = false, hidden = false }: FamilyRowProps) {
  const { anchorId, name, summary, badges, meta, actions, notices, body, defaultOpen = false, rank } = item;
  const bodyId = useId();
  const [chosen, setChosen] = useState<boolean | null>(null);
  const open = Boolean(body) && (forceOpen || (chosen ?? defaultOpen));
  return (
    <li
      data-slot="family-row"
      data-active={rank.active || undefined}
      hidden={hidden}
      className={cn('relative border-t py-3 ps-9 pe-4', rank.active && 'here-long')}
    >
      {body && (
        <Button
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
        labelledBy={anchorId}
        heading={
          <>
            <h3 id={anchorId} tabIndex={-1} className="min-w-0 truncate rounded-sm font-medium">
              {name}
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
    </li>
  );
});
