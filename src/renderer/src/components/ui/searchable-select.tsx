/*
 * A button that opens a searchable list. The owner holds the value; `SearchableSelect` holds
 * whether the menu is open, what is typed and the recent choices, and mounts `SelectMenu` while
 * open. The menu joins pinned and found options into one list of entries, and `active` is an index
 * into it. Row ids, `data-idx` and captions use the same index, so keyboard and pointer mean the
 * same row. Both ways of choosing end in `choose`, which tells the owner, updates the recent
 * choices and closes.
 */
import { Check, ChevronDown, Clock, Star } from 'lucide-react';
import {
  memo,
  startTransition,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
} from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import type { StoredKey } from '#page/lib/storage/stored-keys.ts';
import { CommandCaption, CommandList, CommandNone, CommandSearch, optionLook } from './command.tsx';
import { placeMenu, type MenuPlacement } from './menu-placement.ts';
import {
  addRecent,
  mainEntries,
  MAX_DISPLAY,
  optionLabel,
  optionValue,
  pinnedEntries,
  readRecents,
  searchIn,
  writeRecents,
  type Entry,
  type SelectOption,
} from './searchable-options.ts';

export type { SelectOption } from './searchable-options.ts';

export type SearchableSelectProps<Option extends SelectOption> = {
  value: string;
  onChange: (value: string) => void;
  options: readonly Option[];
  placeholder?: string;
  /** Values offered above the list while nothing is searched. */
  popular?: readonly string[];
  /** Where recent choices are kept; without it there are none. */
  recentsKey?: StoredKey | '';
  isRecentable?: (value: string) => boolean;
  /** Makes the text of an option. Pass one function, not a new one for each drawing. */
  renderLabel?: (option: Option) => string;
  /** Makes the content of a row. */
  renderOption?: (option: Option) => ReactNode;
  /** Makes what the closed control shows of the current option. */
  renderValue?: (option: Option) => ReactNode;
  renderGroupHeaders?: boolean;
  disabled?: boolean;
  size?: 'md' | 'sm';
  ariaLabel?: string;
  buttonStyle?: CSSProperties;
  buttonClassName?: string;
  menuClassName?: string;
  /** Draws the menu over the whole window, where no scrolling container can cut it off. */
  menuPortal?: boolean;
  onQueryChange?: (query: string) => void;
  onOpenChange?: (open: boolean) => void;
};

/**
 * One shared array, because a new `[]` at each drawing would make the memo of the pinned entries
 * run again each time.
 */
const NONE: readonly string[] = [];
const ROWS_IN_SIGHT = 12;

/** A drop-down for long lists, with a search field, recent and popular choices. */
export function SearchableSelect<Option extends SelectOption>({
  disabled = false,
  size = 'md',
  buttonStyle,
  buttonClassName,
  recentsKey = '',
  isRecentable,
  onQueryChange,
  onOpenChange,
  renderValue,
  ...props
}: SearchableSelectProps<Option>) {
  const { value, options, placeholder = 'Select…', renderLabel, ariaLabel, onChange } = props;
  const [open, setOpen] = useState(false);
  const [query, setQuery] = useState('');
  // Storage is read once, when the control mounts; after that `choose` keeps state and storage in
  // step.
  const [recents, setRecents] = useState(() => readRecents(recentsKey));
  const trigger = useRef<HTMLButtonElement>(null);
  const wrapper = useRef<HTMLDivElement>(null);
  const listId = useId();

  // Runs after mounting too, so the owner first hears `false`. A callback that is a new function
  // at each drawing is called again with the same value.
  useEffect(() => onOpenChange?.(open), [open, onOpenChange]);
  useEffect(() => onQueryChange?.(query), [query, onQueryChange]);

  const current = useMemo(() => options.find((option) => optionValue(option) === value), [options, value]);
  // A value that is not among the options is shown as it is; an empty one gives way to the
  // placeholder further down.
  const text = current === undefined ? value : optionLabel(current, renderLabel);

  // The query is emptied so that the next opening starts with the full list. Focus returns to the
  // button after a choice or Escape, but not after a press elsewhere, which would lose the focus
  // it has just given.
  function close(refocus: boolean) {
    setOpen(false);
    setQuery('');
    if (refocus) trigger.current?.focus();
  }

  function choose(chosen: string) {
    onChange(chosen);
    // Without `isRecentable` every choice is remembered, provided there is a key.
    if (recentsKey && (isRecentable?.(chosen) ?? true)) {
      const next = addRecent(recents, chosen);
      setRecents(next);
      writeRecents(recentsKey, next);
    }
    close(true);
  }

  return (
    <div ref={wrapper} data-slot="searchable-select" className="relative min-w-0">
      <button
        ref={trigger}
        type="button"
        disabled={disabled}
        aria-haspopup="listbox"
        aria-expanded={open}
        aria-controls={open ? listId : undefined}
        aria-label={ariaLabel && `${ariaLabel}: ${text || placeholder}`}
        title={text || placeholder}
        style={buttonStyle}
        className={cn(
          'flex w-full min-w-0 cursor-default items-center gap-1.5 rounded-md border border-(--field-edge) bg-(--field-ground) text-start transition-colors select-none hover:bg-muted aria-expanded:bg-muted disabled:pointer-events-none disabled:opacity-50',
          size === 'sm' ? 'px-2 py-1 text-[0.65rem]/4' : 'h-8 px-2.5 text-xs',
          buttonClassName,
        )}
        onClick={() => (open ? close(false) : setOpen(true))}
      >
        <span
          // What the owner draws stands as the page does.
          dir={renderValue ? undefined : 'auto'}
          className={cn('text-page-start min-w-0 flex-1 truncate', !text && 'text-placeholder')}
        >
          {current !== undefined && renderValue ? renderValue(current) : text || placeholder}
        </span>
        <ChevronDown className="size-3.5 text-icon-muted" />
      </button>
      {open && (
        <SelectMenu
          {...props}
          placeholder={placeholder}
          listId={listId}
          wrapper={wrapper}
          trigger={trigger}
          recents={recents}
          query={query}
          setQuery={setQuery}
          choose={choose}
          close={close}
        />
      )}
    </div>
  );
}

/**
 * What the menu needs from the owner's props, together with the state and actions of the control
 * around it.
 */
type MenuProps<Option extends SelectOption> = Pick<
  SearchableSelectProps<Option>,
  | 'value'
  | 'options'
  | 'popular'
  | 'renderLabel'
  | 'renderOption'
  | 'renderGroupHeaders'
  | 'ariaLabel'
  | 'menuClassName'
  | 'menuPortal'
> & {
  placeholder: string;
  listId: string;
  wrapper: RefObject<HTMLDivElement | null>;
  trigger: RefObject<HTMLButtonElement | null>;
  recents: readonly string[];
  query: string;
  setQuery: (query: string) => void;
  choose: (value: string) => void;
  close: (refocus: boolean) => void;
};

/** Exists only while open: a closed control costs no more than its button. */
function SelectMenu<Option extends SelectOption>(props: MenuProps<Option>) {
  const { value, options, popular = NONE, renderLabel, renderOption, renderGroupHeaders = false, recents } = props;
  const { ariaLabel, placeholder, listId, query, wrapper, trigger, choose, close } = props;
  const { t } = useTranslation();
  // The prepared search texts live inside this function, so they last as long as `options` and
  // `renderLabel` stay the same. A new `renderLabel` at each drawing would prepare them anew for
  // every key press.
  const search = useMemo(() => searchIn(options, renderLabel), [options, renderLabel]);
  const found = useMemo(() => search(query), [search, query]);
  // During a search nothing is pinned, so recent and popular options turn up among the matches.
  const pinned = useMemo(
    () => (query ? [] : pinnedEntries(options, recents, popular)),
    [options, query, recents, popular],
  );
  const main = useMemo(() => mainEntries(found, pinned), [found, pinned]);
  const entries = useMemo(() => [...pinned, ...main], [pinned, main]);
  // Only the first drawing uses this: the highlight starts on the current value. A value that is
  // missing, or lies beyond the display limit, gives -1, which becomes the first row.
  const [active, setActive] = useState(() =>
    Math.max(
      0,
      entries.findIndex((entry) => entry.value === value),
    ),
  );
  const menu = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const placement = usePlacement(trigger, props.menuPortal ?? false);

  // Focus waits until the event that opened the menu is over. The timer is cleared in case the
  // menu closes before that.
  useEffect(() => {
    const timer = setTimeout(() => field.current?.focus(), 0);
    return () => clearTimeout(timer);
  }, []);

  // Sees the latest `close` at each call, so the listener below can be attached once and stay.
  const closeOutside = useEffectEvent(({ target }: Event) => {
    // The menu is checked on its own because in a portal it is not inside the wrapper. The button
    // counts as inside: otherwise the press would close the menu and the click that follows would
    // open it again.
    const inside = target instanceof Node && (wrapper.current?.contains(target) || menu.current?.contains(target));
    if (!inside) close(false);
  });
  useEffect(() => {
    const onPress = (event: Event) => closeOutside(event);
    document.addEventListener('mousedown', onPress);
    return () => document.removeEventListener('mousedown', onPress);
  }, []);

  // The rows in sight come at once, the others with the next idle moment.
  const [complete, setComplete] = useState(false);
  // Drawing the rest as a transition lets React interrupt it for more urgent work such as typing.
  // The flag stays set until the menu closes.
  useEffect(() => startTransition(() => setComplete(true)), []);
  // Reaches past the highlighted row, which must exist to be scrolled to: with row 30 active, the
  // first 42 are drawn.
  const drawn = complete ? entries : entries.slice(0, Math.max(active, 0) + ROWS_IN_SIGHT);

  const rowId = (at: number) => `${listId}-option-${at}`;
  // An empty list has no active row, so no id is given that would point at nothing.
  const activeId = active < entries.length ? rowId(active) : undefined;
  // Runs before painting, so the list opens already scrolled to the current value. `nearest`
  // leaves the list still when the row is in view.
  useLayoutEffect(() => {
    if (activeId) document.getElementById(activeId)?.scrollIntoView({ block: 'nearest' });
  }, [activeId]);

  function onKeyDown(event: KeyboardEvent) {
    // While text is being composed, Enter and the arrows belong to the input method and must not
    // choose or move.
    if (isImeComposing(event)) return;
    if (event.key === 'Tab') {
      // The field goes with the menu, so focus moves on from the trigger.
      trigger.current?.focus();
      // Focus is on the button by now. Going backwards it should rest there, and the browser's own
      // step would carry it one further.
      if (event.shiftKey) event.preventDefault();
      close(false);
      return;
    }
    const entry = entries[active];
    // In an empty list the last index is -1; the outer `max` keeps the highlight at 0, ready for
    // when matches return.
    if (event.key === 'ArrowDown') setActive(Math.max(0, Math.min(active + 1, entries.length - 1)));
    else if (event.key === 'ArrowUp') setActive(Math.max(0, active - 1));
    else if (event.key === 'Escape') close(true);
    else if (event.key !== 'Enter') return;
    else if (entry) choose(entry.value);
    // Reached for the arrows, Escape and Enter only; other keys have returned above, so typing
    // works as usual. Enter without a match is swallowed too.
    event.preventDefault();
    // A dialog around the control must not take the key for its own.
    event.stopPropagation();
  }

  // Gives -1 outside a row, as on a caption. No entry has that index, so a press there chooses
  // nothing.
  const rowAt = ({ target }: MouseEvent) =>
    target instanceof Element ? Number(target.closest<HTMLElement>('[data-idx]')?.dataset['idx'] ?? -1) : -1;

  function onMouseDown(event: MouseEvent) {
    const entry = entries[rowAt(event)];
    // The search field keeps the focus.
    event.preventDefault();
    // Only the main button chooses, and it does so on the press, not on the release.
    if (entry && event.button === 0) choose(entry.value);
  }

  function onMouseMove(event: MouseEvent) {
    // Rows that scroll under a resting pointer are not pointed at.
    if (!event.movementX && !event.movementY) return;
    // Leaving the rows keeps the last highlight, so Enter still has something to choose.
    const at = rowAt(event);
    if (at >= 0) setActive(at);
  }

  // Built from all entries, not just the drawn ones, so the index of a caption holds before and
  // after the list is complete.
  const headers = useMemo(() => (renderGroupHeaders ? groupHeaders(entries) : []), [renderGroupHeaders, entries]);

  const content = (
    <div
      ref={menu}
      data-slot="searchable-select-menu"
      className={cn(
        'glass z-50 max-w-[calc(100vw-16px)] overflow-hidden rounded-lg text-sm text-popover-foreground',
        placement ? 'fixed' : 'absolute inset-x-0 top-full mt-1',
        props.menuClassName,
      )}
      style={
        placement && {
          left: placement.left,
          width: placement.width,
          top: placement.top,
          bottom: placement.bottom,
        }
      }
    >
      <CommandSearch
        ref={field}
        controls={listId}
        activeId={activeId}
        aria-label={ariaLabel ?? t('common.search')}
        placeholder={t('common.search')}
        value={query}
        onChange={(event) => {
          props.setQuery(event.target.value);
          // The old index would now mean some other option, so the highlight goes to the first
          // match.
          setActive(0);
        }}
        onKeyDown={onKeyDown}
        className="h-9 gap-2 px-2.5 text-sm"
      />
      {entries.length === 0 && <CommandNone>{t('common.no_matches')}</CommandNone>}
      <CommandList
        hidden={entries.length === 0}
        id={listId}
        aria-label={ariaLabel ?? placeholder}
        className="p-1"
        style={{ maxHeight: placement?.listHeight ?? 280 }}
        onMouseDown={onMouseDown}
        onMouseMove={onMouseMove}
      >
        {pinned.length > 0 && (
          <CommandCaption className="flex items-center gap-1.5 uppercase">
            {recents.length > 0 ? <Clock className="size-3" /> : <Star className="size-3" />}
            {recents.length > 0 ? t('common.recent_and_popular') : t('common.popular_label')}
          </CommandCaption>
        )}
        {drawn.map((entry, at) => (
          <Row
            // Rows are numbered places: typing changes their texts, not their number.
            key={at}
            id={rowId(at)}
            at={at}
            kind={entry.kind}
            option={entry.option}
            label={optionLabel(entry.option, renderLabel)}
            renderOption={renderOption as ((option: SelectOption) => ReactNode) | undefined}
            header={headers[at]}
            active={at === active}
            selected={entry.value === value}
          />
        ))}
        {!query && found.length > MAX_DISPLAY && (
          <CommandCaption>{t('common.showing_of', { shown: MAX_DISPLAY, total: options.length })}</CommandCaption>
        )}
      </CommandList>
    </div>
  );
  // In the body the menu escapes containers that clip it, yet React still passes its events up
  // through the control's own parents.
  return props.menuPortal ? createPortal(content, document.body) : content;
}

/**
 * `memo` compares these one by one. Moving the highlight from row 3 to row 4 changes `active` in
 * those two only, and the others are not drawn again while `option` and `renderOption` stay the
 * same objects.
 */
type RowProps = {
  id: string;
  at: number;
  kind: Entry<SelectOption>['kind'];
  option: SelectOption;
  label: string;
  renderOption: ((option: SelectOption) => ReactNode) | undefined;
  header: string | undefined;
  active: boolean;
  selected: boolean;
};

/** There are 200 of them to draw at every key press: one that holds only words is one element. */
const Row = memo(function Row(props: RowProps) {
  const { id, at, kind, option, label, renderOption, header, active, selected } = props;
  // An option from the main list that is neither selected nor drawn by the owner needs no icon,
  // tick or inner span.
  const plain = kind === 'main' && !selected && !renderOption;
  const drawn = (
    <div
      id={id}
      role="option"
      aria-selected={selected}
      data-idx={at}
      dir={plain ? 'auto' : undefined}
      data-active={active || selected || undefined}
      className={plain ? plainRow : selected ? chosenRow : row}
    >
      {plain ? (
        label
      ) : (
        <>
          {kind === 'recent' && <Clock className="size-3.5" />}
          {kind === 'popular' && <Star className="size-3.5" />}
          <span dir={renderOption ? undefined : 'auto'} className="text-page-start min-w-0 flex-1 truncate">
            {renderOption ? renderOption(option) : label}
          </span>
          {selected && <Check />}
        </>
      )}
    </div>
  );
  // The caption stands beside the row, not in it, so it is neither part of the option's text nor a
  // place to press.
  if (!header) return drawn;
  return (
    <>
      <CommandCaption>{header}</CommandCaption>
      {drawn}
    </>
  );
});

/**
 * Put together once when the module loads, not for each row. `Row` reads them only when it draws,
 * so they may stand below it.
 */
const row = cn(optionLook, 'min-h-10 gap-2 hover:text-accent-foreground');
const chosenRow = cn(row, 'font-medium');
/**
 * A block, since the ellipsis of `truncate` does not work on bare text in a flex box. The line
 * height equals the row's height, which centres the words.
 */
const plainRow = cn(row, 'text-page-start block h-10 truncate leading-10');

/** The captions of groups, by the place of the row that they stand before. */
function groupHeaders(entries: readonly Entry<SelectOption>[]): (string | undefined)[] {
  let previous: string | undefined;
  return entries.map(({ option, kind }) => {
    // Pinned rows get no caption and leave `previous` alone, so the first group of the main list
    // is still announced.
    if (kind !== 'main') return undefined;
    const { group, groupLabel } = typeof option === 'string' ? {} : option;
    // Only neighbours are compared: groups A, A, B give captions at the first and third row, while
    // A, B, A would show A twice. Leading options without a group start no caption.
    const starts = group !== previous;
    previous = group;
    return starts ? groupLabel : undefined;
  });
}

/**
 * Measures in a layout effect, so the position is set before the first paint and the menu is not
 * seen jumping into place.
 */
function usePlacement(trigger: RefObject<HTMLButtonElement | null>, enabled: boolean): MenuPlacement | undefined {
  const [placement, setPlacement] = useState<MenuPlacement>();
  useLayoutEffect(() => {
    if (!enabled) return;
    const place = () => {
      const box = trigger.current?.getBoundingClientRect();
      if (box) setPlacement(placeMenu(box, { width: window.innerWidth, height: window.innerHeight }));
    };
    place();
    // Scroll events do not bubble; listening in the capture phase hears those of inner containers
    // as well, and the menu follows its button.
    window.addEventListener('scroll', place, true);
    window.addEventListener('resize', place);
    return () => {
      // The capture flag must match the one used for adding, or the listener would stay.
      window.removeEventListener('scroll', place, true);
      window.removeEventListener('resize', place);
    };
  }, [trigger, enabled]);
  return enabled ? placement : undefined;
}
