/*
 * Shows a set of options as a list box in which one row at a time can be reached by Tab. The
 * chosen value belongs to the owner, and the list itself remembers only which row was last
 * focused. Keys are handled on the container: `moveFocus` reads the rows from the DOM, `nextRow`
 * works out the target, and focusing that row updates the memory. Moving the focus selects
 * nothing; a click on a row does, and so does Enter or Space, which a button turns into a click.
 */
import { Check } from 'lucide-react';
import { useState, type KeyboardEvent, type ReactNode, type Ref } from 'react';
import { cn } from '#page/lib/cn.ts';
import { listRow } from './list-row.ts';

export interface Choice {
  /** Null stands for "none of the others", as a default voice. */
  id: string | null;
  name: string;
}

interface ChoiceListProps<Option extends Choice> {
  ref?: Ref<HTMLDivElement>;
  label: string;
  options: readonly Option[];
  /**
   * Undefined is treated as null, so both choose the option whose id is null, if there is one.
   */
  value: string | null | undefined;
  disabled?: boolean;
  onSelect: (id: Option['id']) => void;
  /** Makes the content of a row, in place of the name with a tick. */
  children?: (option: Option) => ReactNode;
  className?: string;
  optionClassName?: string;
}

/** One choice of several, all in view. It is one stop for Tab; arrows and first letters move in it. */
export function ChoiceList<Option extends Choice>({
  ref,
  label,
  options,
  value = null,
  disabled = false,
  onSelect,
  children,
  className,
  optionClassName,
}: ChoiceListProps<Option>) {
  // Undefined means that no row was visited, since null can be the id of a real row.
  const [visited, setVisited] = useState<string | null>();
  // The first of these ids that still exists gets the Tab stop. With options a and b and a value c
  // that is gone, an unvisited list is entered at a.
  const entry = [visited, value, options[0]?.id].find((id) => options.some((option) => option.id === id));

  return (
    <div
      ref={ref}
      role="listbox"
      tabIndex={-1}
      aria-label={label}
      aria-disabled={disabled || undefined}
      data-slot="choice-list"
      className={cn('grid grid-cols-[minmax(0,1fr)] gap-0.5', className)}
      onKeyDown={moveFocus}
      onBlur={({ currentTarget, relatedTarget }) => {
        // Blur also arrives here when the focus goes from row to row. Only when it leaves the list
        // is the visit forgotten, so that Tab next enters at the chosen row.
        if (!currentTarget.contains(relatedTarget)) setVisited(undefined);
      }}
    >
      {options.map((option) => {
        const chosen = option.id === value;
        return (
          <button
            key={option.id ?? ''}
            type="button"
            role="option"
            aria-selected={chosen}
            aria-disabled={disabled || undefined}
            tabIndex={option.id === entry ? 0 : -1}
            className={cn(
              listRow,
              '[contain-intrinsic-height:auto_2.25rem] [content-visibility:auto] focus-visible:-outline-offset-2 aria-disabled:pointer-events-none aria-disabled:not-aria-selected:opacity-50',
              'aria-selected:bg-sidebar-row-selected aria-selected:font-medium',
              optionClassName,
            )}
            onFocus={() => setVisited(option.id)}
            onClick={() => !disabled && onSelect(option.id)}
          >
            {children ? (
              children(option)
            ) : (
              <>
                <span dir="auto" className="min-w-0 flex-1 truncate text-page-start">
                  {option.name}
                </span>
                {chosen && <Check aria-hidden />}
              </>
            )}
          </button>
        );
      })}
    </div>
  );
}

function moveFocus(event: KeyboardEvent<HTMLElement>) {
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=option]')];
  const at = rows.findIndex((row) => row === document.activeElement);
  if (at < 0 || event.ctrlKey || event.metaKey || event.altKey) return;
  // An index before the first or after the last row finds nothing, and the key is then left to the
  // browser.
  const next = rows[nextRow(event, rows, at)];
  if (!next) return;
  event.preventDefault();
  next.focus();
}

function nextRow({ key, currentTarget }: KeyboardEvent<HTMLElement>, rows: readonly HTMLElement[], at: number): number {
  // The columns are counted from the layout: with tops of 0, 0, 0 and 40 the first row lower down
  // has index 3, so ArrowDown moves by 3. If all rows share one line, up and down lead out of the
  // list and do nothing.
  const second = rows.findIndex((row) => row.offsetTop !== rows[0]?.offsetTop);
  const columns = second < 0 ? rows.length : second;
  const sideways = getComputedStyle(currentTarget).direction === 'rtl' ? -1 : 1;
  const step = { ArrowDown: columns, ArrowUp: -columns, ArrowRight: sideways, ArrowLeft: -sideways }[key];
  if (step) return at + step;
  if (key === 'Home') return 0;
  if (key === 'End') return rows.length - 1;
  if (key.length !== 1 || key === ' ') return -1;
  const begins = (row: HTMLElement) => row.textContent.trim().toLocaleLowerCase().startsWith(key.toLocaleLowerCase());
  // Looks below the current row first, then from the top, so that repeating a letter goes round
  // all rows that begin with it.
  const after = rows.findIndex((row, index) => index > at && begins(row));
  return after < 0 ? rows.findIndex(begins) : after;
}
