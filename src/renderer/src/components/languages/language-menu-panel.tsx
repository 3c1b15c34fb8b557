/*
 * Draws the open language menu: a search field that keeps the focus, and a virtualized listbox
 * whose highlighted entry the field points to by aria-activedescendant. Query, recents and column
 * count go through rankOptions and layoutMenu, which yield the rows to draw and the flat order
 * that the arrow keys walk. Enter and clicks both end in commit, which either folds the
 * unavailable languages in or out, or stores a recent choice and calls onChoose. The state lasts
 * as long as the mount, so the owner starts the menu afresh by giving it a new key.
 */
import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { Search, X } from 'lucide-react';
import {
  useEffect,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
} from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { addRecent, readRecents, writeRecents } from '#page/components/ui/searchable-options.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { layoutMenu, MORE_ROW, type LanguageMenuRow } from '#page/lib/languages/language-menu-layout.ts';
import { rankOptions, type LanguageOption } from '#page/lib/languages/language-options.ts';
import type { StoredKey } from '#page/lib/storage/stored-keys.ts';
import { LanguageMenuRowView } from './language-menu-row.tsx';

/**
 * Heights in pixels. The virtualizer places rows by these numbers and never measures the drawn
 * ones, so the styles of a row have to fit them.
 */
const HEADER_HEIGHT = 28;
const HEIGHT = 38;
const LIST_MAX_HEIGHT = 320;
/**
 * The least width of a column: a list 450 pixels wide gets floor(450 / 200) = 2 columns, and one
 * of 900 would get 4 but is held at MAX_COLUMNS.
 */
const COLUMN_WIDTH = 200;
const MAX_COLUMNS = 3;
const MAX_RECENTS = 4;

const heightOf = (row: LanguageMenuRow | undefined) =>
  row?.kind === 'header' || row?.kind === 'family' ? HEADER_HEIGHT : HEIGHT;

interface LanguageMenuPanelProps {
  value: string;
  options: readonly LanguageOption[];
  ariaLabel: string;
  renderOption: (option: LanguageOption) => ReactNode;
  header: ReactNode;
  footer: ReactNode;
  unavailableLabel: string;
  recentsKey: StoredKey | '';
  /**
   * Owned by the parent, which focuses the field on opening; the panel focuses it again after a
   * fold or a cleared search.
   */
  searchRef: RefObject<HTMLInputElement | null>;
  onChoose: (value: string) => void;
}

/** What the language menu shows while it is open: search, list and the owner's header and footer. */
export function LanguageMenuPanel({
  value,
  options,
  ariaLabel,
  renderOption,
  header,
  footer,
  unavailableLabel,
  recentsKey,
  searchRef,
  onChoose,
}: LanguageMenuPanelProps) {
  const { t, i18n } = useTranslation();
  const id = useId();
  const list = useRef<HTMLDivElement>(null);
  const [query, setQuery] = useState('');
  // The highlighted entry, not the chosen one. It may name something that the list no longer
  // holds; activeEntry makes up for that.
  const [active, setActive] = useState(value);
  const [expanded, setExpanded] = useState(false);
  // Read once per mount, so that the order doesn't shift while the menu is open.
  const [recents] = useState(() => readRecents(recentsKey).slice(0, MAX_RECENTS));
  const columns = useColumns(list);
  const rtl = i18n.dir(i18n.language) === 'rtl';

  const sorted = useMemo(() => rankOptions(options, query, recents), [options, query, recents]);
  const recent = t('languagePicker.recent');
  const available = t('languagePicker.available');
  // False only when the current value is itself a disabled option; a value missing from the
  // options gives true.
  const toggle = !options.some((option) => option.value === value && option.disabled);
  const { rows, navigation, size } = useMemo(
    () =>
      layoutMenu({
        sorted,
        query,
        recents,
        columns,
        expanded,
        toggle,
        labels: { recent, available, unavailable: unavailableLabel },
      }),
    [sorted, query, recents, columns, expanded, toggle, recent, available, unavailableLabel],
  );
  // An entry that a search or a fold has removed gives way to the first one. Without any match
  // this is undefined, and the field has no active descendant.
  const activeEntry = navigation.includes(active) ? active : navigation[0];
  // The row that holds the active entry, or -1. It differs from the position in navigation, since
  // headings take rows too and one row can hold several options.
  const activeRow = rows.findIndex((row) =>
    row.kind === 'items'
      ? row.items.some((item) => item.value === activeEntry)
      : activeEntry === MORE_ROW && row.kind === 'more',
  );

  const virtual = useVirtualizer({
    count: rows.length,
    getScrollElement: () => list.current,
    estimateSize: (index) => heightOf(rows[index]),
    getItemKey: (index) => rows[index]?.key ?? index,
    overscan: 3,
    // Rows are there with the first frame, before the list has been measured.
    initialRect: { width: 0, height: LIST_MAX_HEIGHT },
    // The active option must exist for assistive technology to read it.
    rangeExtractor: (range) =>
      [...new Set([...defaultRangeExtractor(range), ...(activeRow < 0 ? [] : [activeRow])])].toSorted((a, b) => a - b),
  });
  // The virtualizer caches row sizes by key; new rows drop that cache before the browser paints,
  // so no row is placed by old heights.
  useLayoutEffect(() => virtual.measure(), [virtual, rows]);
  // 'auto' scrolls only when the row is out of view. A new column count runs this again, because
  // the options are then spread over other rows.
  useEffect(() => {
    if (activeRow >= 0) virtual.scrollToIndex(activeRow, { align: 'auto' });
  }, [virtual, activeRow, columns]);

  // A menu above its button would carry the search field along as the list gets shorter.
  const needed = rows.length > 0 ? Math.min(LIST_MAX_HEIGHT, virtual.getTotalSize()) : HEIGHT;
  // The greatest height reached with this column count. If all languages filled 320 pixels and a
  // search leaves two options in one column, 76 are needed but 320 are kept; another column count
  // starts again from what is needed.
  const [kept, setKept] = useState({ columns, height: needed });
  const listHeight = kept.columns === columns ? Math.max(kept.height, needed) : needed;
  // Set while rendering, so React renders again at once instead of first showing the old height.
  // The second pass finds both values equal, which ends the repetition.
  if (kept.columns !== columns || kept.height !== listHeight) setKept({ columns, height: listHeight });

  // Encoded because an id must not contain spaces, which a language name may. The field and the
  // rows have to build ids with this same function, or the active descendant points nowhere.
  const entryId = (entry: string) => `${id}-${encodeURIComponent(entry)}`;

  const commit = (entry: string | undefined) => {
    if (entry === MORE_ROW) {
      setExpanded(!expanded);
      // The highlight stays on the toggle, so a second Enter undoes the first.
      setActive(MORE_ROW);
      searchRef.current?.focus();
      return;
    }
    // An undefined, unknown or disabled entry ends here, and the menu stays open.
    const chosen = options.find((option) => option.value === entry && !option.disabled);
    if (!chosen) return;
    // Pinned options are kept out of the recents. The new list is built from the one read at mount
    // and cut to MAX_RECENTS.
    if (recentsKey && !chosen.pinned) writeRecents(recentsKey, addRecent(recents, chosen.value).slice(0, MAX_RECENTS));
    onChoose(chosen.value);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    // While an input method composes text, Enter and the arrows belong to it.
    if (isImeComposing(event)) return;
    // Left and right move through the list only with Alt; without it they move the caret in the
    // field. From right to left the signs swap, so Alt+ArrowLeft steps forward by 1.
    const sideways = event.altKey ? (rtl ? -1 : 1) : 0;
    // Other keys give undefined and plain left or right give zero; both are left to the field.
    const step = { ArrowDown: 1, ArrowUp: -1, ArrowRight: sideways, ArrowLeft: -sideways }[event.key];
    if (event.key === 'Enter') commit(activeEntry);
    else if (!step) return;
    else {
      // The step stops at the ends instead of wrapping: with ten entries, ArrowDown on index 9
      // stays at 9. In an empty list the index becomes -1, the lookup gives undefined and active
      // is kept.
      const at = Math.max(0, navigation.indexOf(activeEntry ?? ''));
      setActive(navigation[Math.min(navigation.length - 1, Math.max(0, at + step))] ?? active);
    }
    event.preventDefault();
  };

  // Query and highlight change together. Typing lets the highlight fall to the first match, while
  // clearing passes the current value, so that the chosen language is highlighted again.
  const search = (text: string, next: string) => {
    setQuery(text);
    setActive(next);
    list.current?.scrollTo({ top: 0 });
  };

  return (
    <div className="flex min-h-0 flex-col">
      <div className="flex h-11 shrink-0 items-center gap-2.5 border-b ps-3.5 pe-2">
        <Search className="text-icon-muted" />
        <input
          ref={searchRef}
          role="combobox"
          aria-label={ariaLabel}
          aria-expanded
          aria-autocomplete="list"
          aria-controls={`${id}-list`}
          aria-activedescendant={activeEntry === undefined ? undefined : entryId(activeEntry)}
          aria-describedby={`${id}-status`}
          autoComplete="off"
          spellCheck={false}
          placeholder={t('clone.search_languages', { count: options.length })}
          value={query}
          onChange={(event) => search(event.currentTarget.value, '')}
          onKeyDown={onKeyDown}
          className="h-full min-w-0 flex-1 bg-transparent outline-none placeholder:text-placeholder"
        />
        {query && (
          <Button
            variant="ghost"
            size="icon-xs"
            aria-label={t('languagePicker.clearSearch')}
            onClick={() => {
              search('', value);
              searchRef.current?.focus();
            }}
          >
            <X />
          </Button>
        )}
      </div>
      <div className="flex shrink-0 items-center gap-3 px-3.5 pt-2 text-xs text-muted-foreground">
        <div className="min-w-0 flex-1 truncate">{header}</div>
        <output id={`${id}-status`} aria-live="polite" aria-atomic className="tabular-nums">
          {t('languagePicker.results', {
            enabled: sorted.filter(({ disabled }) => !disabled).length,
            total: sorted.length,
          })}
        </output>
      </div>
      <span id={`${id}-unavailable`} hidden>
        {unavailableLabel}
      </span>
      <div
        ref={list}
        id={`${id}-list`}
        role="listbox"
        tabIndex={-1}
        aria-label={ariaLabel}
        data-columns={columns}
        className="relative m-1.5 min-h-0 overflow-y-auto overscroll-contain outline-none"
        style={{ height: listHeight }}
        // The search field keeps the focus.
        onMouseDown={(event) => event.preventDefault()}
      >
        {rows.length === 0 && (
          <p aria-hidden className="px-2 py-2 text-muted-foreground">
            {t('clone.no_language_match', { query })}
          </p>
        )}
        <div role="presentation" className="relative" style={{ height: virtual.getTotalSize() }}>
          {virtual.getVirtualItems().map(({ key, index, start, size: height }) => {
            const row = rows[index];
            return (
              row && (
                <div
                  key={key}
                  role="presentation"
                  className="absolute inset-x-0 top-0"
                  style={{ height, translate: `0 ${start}px` }}
                >
                  <LanguageMenuRowView
                    row={row}
                    value={value}
                    active={activeEntry}
                    columns={columns}
                    size={size}
                    entryId={entryId}
                    unavailableId={`${id}-unavailable`}
                    renderOption={renderOption}
                    onPoint={setActive}
                    onCommit={commit}
                  />
                </div>
              )
            );
          })}
        </div>
      </div>
      {footer && <div className="shrink-0 border-t px-3.5 py-2 text-xs text-muted-foreground">{footer}</div>}
    </div>
  );
}

/** As many columns as the list has room for. */
function useColumns(list: RefObject<HTMLElement | null>) {
  // One column until the list is measured, which the layout effect does before the first paint.
  const [columns, setColumns] = useState(1);
  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    const measure = () =>
      setColumns(Math.min(MAX_COLUMNS, Math.max(1, Math.floor(element.clientWidth / COLUMN_WIDTH))));
    // The observer reports later changes of size; the direct call to measure gives the first
    // number without waiting for it. Setting an unchanged number doesn't lay the menu out again.
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, [list]);
  return columns;
}
