/*
 * Draws one row of the language menu: a heading, a grid of options or the toggle for unavailable
 * languages. Nothing here holds state: the panel says which entry is active and which is chosen,
 * and hears of pointing and clicking through onPoint and onCommit. Options and toggle carry their
 * place in the whole list, because the panel draws only the rows near the visible ones and
 * assistive technology could not count the rest.
 */
import { Check, ChevronDown, ChevronRight } from 'lucide-react';
import type { PointerEvent, ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { MORE_ROW, type LanguageMenuRow } from '#page/lib/languages/language-menu-layout.ts';
import type { LanguageOption } from '#page/lib/languages/language-options.ts';

/**
 * The data-active styles match the mere presence of the attribute, so entries pass undefined, not
 * false, when they are inactive.
 */
const entryLook =
  'flex h-full min-w-0 cursor-default items-center gap-2.5 rounded-md px-2 text-start select-none hover:bg-muted data-active:bg-accent data-active:text-accent-foreground';

/** Rows that scroll under a resting pointer are not pointed at; touch points only by pressing. */
const pointed = ({ pointerType, movementX, movementY }: PointerEvent) =>
  pointerType === 'mouse' && (movementX !== 0 || movementY !== 0);

interface LanguageMenuRowProps {
  row: LanguageMenuRow;
  /**
   * The chosen language, which gets the check mark; active is the highlighted entry, and the two
   * can differ.
   */
  value: string;
  active: string | undefined;
  columns: number;
  /** How many places the whole list has. */
  size: number;
  entryId: (entry: string) => string;
  unavailableId: string;
  renderOption: (option: LanguageOption) => ReactNode;
  onPoint: (entry: string) => void;
  onCommit: (entry: string) => void;
}

/**
 * Row is taken out of the props so that the switch can narrow it by kind; the rest is passed on to
 * the entries as it is.
 */
export function LanguageMenuRowView({ row, ...props }: LanguageMenuRowProps) {
  switch (row.kind) {
    // Headings are for the eye only: hidden from assistive technology, and without id or handlers,
    // so they can't become active.
    case 'header':
    case 'family':
      return (
        <div
          aria-hidden
          className={cn(
            'flex h-full items-end px-2 pb-1 text-xs text-muted-foreground',
            row.kind === 'family' && 'ps-4',
          )}
        >
          {row.label}
        </div>
      );
    case 'more':
      return <MoreEntry {...props} row={row} />;
    // start counts from 0 but aria-posinset from 1: in a row with start 6, the second option has
    // index 1 and gets place 8.
    case 'items':
      // The grid has all columns even when the row has fewer options, so a single option in a last
      // row keeps the width of those above it.
      return (
        <div
          role="presentation"
          className="grid h-full gap-x-1"
          style={{ gridTemplateColumns: `repeat(${props.columns}, minmax(0, 1fr))` }}
        >
          {row.items.map((option, index) => (
            <OptionEntry key={option.value} {...props} option={option} place={row.start + index + 1} />
          ))}
        </div>
      );
  }
}

type EntryProps = Omit<LanguageMenuRowProps, 'row'>;

/**
 * The button stays out of the tab order because the focus remains in the search field, which
 * refers to it by the id from entryId. A disabled option ignores the pointer and is described by
 * the panel's hidden text.
 */
function OptionEntry({
  option,
  place,
  value,
  active,
  size,
  entryId,
  unavailableId,
  renderOption,
  onPoint,
  onCommit,
}: EntryProps & { option: LanguageOption; place: number }) {
  const selected = option.value === value;
  return (
    <button
      type="button"
      role="option"
      tabIndex={-1}
      id={entryId(option.value)}
      disabled={option.disabled}
      aria-label={option.label}
      aria-selected={selected}
      aria-disabled={option.disabled}
      aria-describedby={option.disabled ? unavailableId : undefined}
      aria-posinset={place}
      aria-setsize={size}
      data-active={option.value === active || undefined}
      className={cn(entryLook, 'disabled:pointer-events-none disabled:opacity-50', selected && 'font-medium')}
      onPointerMove={(event) => pointed(event) && onPoint(option.value)}
      onClick={() => onCommit(option.value)}
    >
      {renderOption(option)}
      {selected && <Check />}
    </button>
  );
}

/** Shows and hides the languages that can't be chosen. */
function MoreEntry({
  row,
  active,
  size,
  entryId,
  unavailableId,
  onPoint,
  onCommit,
}: EntryProps & { row: Extract<LanguageMenuRow, { kind: 'more' }> }) {
  // The toggle counts as an option so that the arrow keys and Enter reach it, but it is never
  // selected. Its id and both callbacks use MORE_ROW, the marker by which commit tells it from a
  // language.
  const { t } = useTranslation();
  // The label names what a click will do, not the present state.
  const label = row.expanded ? t('languagePicker.hideUnsupported') : t('languagePicker.showAll');
  return (
    <button
      type="button"
      role="option"
      tabIndex={-1}
      id={entryId(MORE_ROW)}
      aria-label={label}
      aria-selected={false}
      aria-describedby={unavailableId}
      aria-posinset={row.position + 1}
      aria-setsize={size}
      data-active={active === MORE_ROW || undefined}
      className={cn(entryLook, 'w-full text-muted-foreground')}
      onPointerMove={(event) => pointed(event) && onPoint(MORE_ROW)}
      onClick={() => onCommit(MORE_ROW)}
    >
      {row.expanded ? <ChevronDown /> : <ChevronRight className="turns" />}
      {label}
      {!row.expanded && <span className="rounded-full bg-secondary px-1.5 text-xs">+{row.hidden}</span>}
    </button>
  );
}
