/*
 * Shows the known expression tags as a floating menu at a point in the window and reports the
 * chosen one through onInsert. Tags the active engine supports come first, the others follow
 * dimmed, with a note that explains them. That single order carries the rest: a tag's place is its
 * index for the focus and also tells whether it can be inserted. The menu doesn't touch the script
 * or its own visibility; the parent does both.
 */
import { useEffect, useId, useRef, type KeyboardEvent, type RefObject } from 'react';
import { createPortal } from 'react-dom';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { KNOWN_TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import { engineShortName, expressionCaps } from '#page/speech/generation/expression-caps.ts';
import { ReactionRows } from '#page/speech/generation/reaction-rows.tsx';

interface InsertMenuProps {
  menu: RefObject<HTMLDivElement | null>;
  /** In the window. */
  anchor: { left: number; top: number };
  onInsert: (tag: string) => void;
  onClose: () => void;
}

/**
 * The direction an arrow key moves in the list, or undefined for other keys. In a right-to-left
 * page the sideways arrows swap: ArrowRight gives -1 there. Up and down stay the same.
 */
function stepOf(key: string): number | undefined {
  const sideways = document.dir === 'rtl' ? -1 : 1;
  return { ArrowRight: sideways, ArrowLeft: -sideways, ArrowDown: 1, ArrowUp: -1 }[key];
}

/** The reactions that can stand in a script, at the caret. */
export function InsertMenu({ menu, anchor, onInsert, onClose }: InsertMenuProps) {
  const { t } = useTranslation();
  const { activeTts } = useEngines();
  const noteId = useId();
  const { tags } = expressionCaps(activeTts);
  // Known tags the engine lacks are kept in the menu, so that the user sees they exist.
  const unsupported = KNOWN_TAGS.filter((tag) => !tags.includes(tag));
  // The buttons by place, filled by their refs; moveFocus relies on this order being the one on
  // screen.
  const items = useRef<(HTMLElement | null)[]>([]);

  useEffect(() => {
    // Waits for a frame so that the menu is in place before its first item takes the focus, and
    // keeps the page from scrolling to it. Closing the menu before that cancels the request.
    const frame = requestAnimationFrame(() => items.current[0]?.focus({ preventScroll: true }));
    return () => cancelAnimationFrame(frame);
  }, []);

  const count = tags.length + unsupported.length;
  function moveFocus(event: KeyboardEvent) {
    const at = items.current.findIndex((item) => item === document.activeElement);
    const step = stepOf(event.key);
    // Adding count before the remainder wraps the list at both ends: with 5 items, ArrowUp on the
    // first gives (0 - 1 + 5) % 5 = 4, the last. An unrelated key has no step, so next stays
    // undefined.
    const next = event.key === 'Home' ? 0 : event.key === 'End' ? count - 1 : step && (at + step + count) % count;
    // Tab closes the menu but isn't held back: next is undefined for it, so the function returns
    // before preventDefault and the browser moves the focus as usual.
    if (event.key === 'Tab') onClose();
    if (next === undefined) return;
    event.preventDefault();
    items.current[next]?.focus();
  }

  return createPortal(
    <div
      ref={menu}
      role="menu"
      tabIndex={-1}
      aria-label={t('clone.insert_token')}
      className="glass fixed z-50 max-h-56 w-[min(360px,calc(100vw-16px))] overflow-y-auto rounded-lg p-2"
      style={anchor}
      onKeyDown={moveFocus}
    >
      <ReactionRows tags={[...tags, ...unsupported]}>
        {(tag, place) => {
          // With 3 supported tags, places 0 to 2 can be inserted and those from 3 on can't. The
          // latter are marked with aria-disabled and not disabled, so the arrow keys still reach
          // them and the note can be read out; the click handler is what ignores them.
          const supported = place < tags.length;
          return (
            <Button
              key={tag}
              ref={(element) => void (items.current[place] = element)}
              role="menuitem"
              dir="ltr"
              variant="outline"
              size="xs"
              className="rounded-full aria-disabled:text-muted-foreground aria-disabled:opacity-50"
              aria-disabled={!supported}
              aria-describedby={supported ? undefined : noteId}
              onClick={() => supported && onInsert(tag)}
            >
              {tag}
            </Button>
          );
        }}
      </ReactionRows>
      {unsupported.length > 0 && (
        <p id={noteId} className="px-1 pt-2 text-xs text-muted-foreground">
          {t('expression.tags_unsupported', { engine: engineShortName(activeTts) || t('engineSidebar.tts') })}
        </p>
      )}
    </div>,
    document.body,
  );
}
