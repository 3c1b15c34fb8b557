/*
 * Draws the bar for finding and replacing, while the search itself lives in the shared find state.
 * Typing goes straight into that state, and the matches, the count and what may be replaced come
 * back through useSegmentFind. Enter steps forward and Shift with Enter steps back, as the two
 * arrow buttons do. The row for replacing is mounted only while it is needed, and both rows are
 * disabled while the dub is locked.
 */
import { ChevronDown, ChevronUp, Replace, ReplaceAll, Search } from 'lucide-react';
import { useEffect, useRef, useState, type ComponentProps, type KeyboardEvent } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { replaceAll, replaceCurrent, step, typeQuery, typeReplacement, useSegmentFind } from './find-state.ts';

const row = 'flex min-h-10 items-center gap-2';

/**
 * The native onChange is left out because the field sets its own and passes on just the text.
 * Other input props are spread last, so they would win over the defaults set here.
 */
interface BareFieldProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  label: string;
  onText: (text: string) => void;
  onEnter: (event: KeyboardEvent) => void;
}

/** The bar is its frame: a line under the words tells that they are written here. */
const BareField = ({ label, onText, onEnter, ...props }: BareFieldProps) => (
  <input
    type="text"
    dir="auto"
    aria-label={label}
    placeholder={label}
    className="h-7 min-w-0 flex-1 border-b border-transparent bg-transparent text-sm text-page-start outline-none placeholder:text-placeholder focus-visible:border-primary disabled:opacity-50"
    onChange={({ target }) => onText(target.value)}
    onKeyDown={(event) => {
      // While an input method is composing, Enter confirms the characters and must not step or
      // replace.
      if (event.key !== 'Enter' || isImeComposing(event)) return;
      event.preventDefault();
      onEnter(event);
    }}
    {...props}
  />
);

/** Looks for words in all lines, and puts others in their place. */
export function SegmentFindBar() {
  const { t } = useTranslation();
  const locked = useDubLocked();
  const [opened, setOpened] = useState(false);
  const { query, replacement, matchIndex, matchCount } = useSegmentFind();
  // Words left in the replacement keep the row open even after the bar was mounted anew, when
  // opened is false again.
  const replacing = opened || replacement !== '';
  // Disables the arrows only. Enter still calls step without matches, which then finds nothing to
  // go to and changes nothing.
  const nowhere = locked || matchCount === 0;
  return (
    <div className="shrink-0 border-b px-(--lines-margin)">
      <div className={row}>
        <Search aria-hidden className="size-4 shrink-0 text-icon-muted" />
        <BareField
          label={t('segment.search_placeholder')}
          value={query}
          disabled={locked}
          onText={typeQuery}
          onEnter={({ shiftKey }) => step(shiftKey ? -1 : 1)}
        />
        <output aria-live="polite" className="shrink-0 text-xs text-muted-foreground tabular-nums">
          {query.trim() &&
            (matchCount > 0
              ? t('segment.find_count', { current: matchIndex + 1, total: matchCount })
              : t('segment.find_none'))}
        </output>
        <div className="flex shrink-0 items-center gap-0.5 flush-end">
          <IconTool label={t('segment.find_prev')} disabled={nowhere} onClick={() => step(-1)}>
            <ChevronUp aria-hidden />
          </IconTool>
          <IconTool label={t('segment.find_next')} disabled={nowhere} onClick={() => step(1)}>
            <ChevronDown aria-hidden />
          </IconTool>
          <IconTool
            label={t('segment.replace_toggle')}
            aria-expanded={replacing}
            disabled={locked}
            onClick={() => {
              // Closing has to empty the replacement as well: with words still in it, replacing
              // would stay true and the row would not go away.
              if (replacing) typeReplacement('');
              setOpened(!replacing);
            }}
          >
            <Replace aria-hidden />
          </IconTool>
        </div>
      </div>
      {replacing && <ReplaceRow />}
    </div>
  );
}

function ReplaceRow() {
  const { t } = useTranslation();
  const locked = useDubLocked();
  // The two differ: canReplace is about the current match, canReplaceAll about any match. On a
  // match in the source's words the first is false, though the second may be true.
  const { replacement, canReplace, canReplaceAll } = useSegmentFind();
  const field = useRef<HTMLInputElement>(null);
  // Runs once for each mount, so opening the row puts the cursor into its field.
  useEffect(() => field.current?.focus(), []);
  return (
    <div className={row}>
      <Replace aria-hidden className="size-4 shrink-0 text-icon-muted" />
      <BareField
        ref={field}
        label={t('segment.replace_placeholder')}
        value={replacement}
        disabled={locked}
        onText={typeReplacement}
        onEnter={({ repeat }) => {
          // A held key sends repeated events, and replaceCurrent moves on to the next match each
          // time. Without the check for repeat, one long press would replace match after match.
          if (canReplace && !repeat) replaceCurrent();
        }}
      />
      <div className="flex shrink-0 items-center gap-0.5 flush-end">
        <Button variant="ghost" size="sm" disabled={locked || !canReplace} onClick={replaceCurrent}>
          {t('segment.replace')}
        </Button>
        <Button variant="ghost" size="sm" disabled={locked || !canReplaceAll} onClick={replaceAll}>
          <ReplaceAll aria-hidden />
          {t('segment.replace_all')}
        </Button>
      </div>
    </div>
  );
}
