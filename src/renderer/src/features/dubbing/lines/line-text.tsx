/*
 * Shows a line's spoken words as a button, and swaps in a textarea while the view store names this
 * line as the one being edited. A click works out the letter under the pointer and passes it to
 * `writeLine`; the editor then takes focus and reads the caret back with `caretOf`. Typing goes to
 * the session at once and restarts the wait before the line is spoken aloud. Leaving by Escape,
 * Tab or blur goes through the view store as well, so it alone decides which line is open.
 */
import { useLayoutEffect, useRef, type KeyboardEvent, type MouseEvent } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { type DubLine, textIn } from '#page/lib/dubbing/line.ts';
import { typeDubSegment } from '#page/lib/dubbing/line-edits.ts';
import { useActiveMatch } from '../find/find-state.ts';
import { HighlightedText } from '../find/highlighted-text.tsx';
import { caretOf, rememberCaret, stopWriting, useDubView, writeLine } from '../view/dub-view.ts';
import { speakWhenRested } from '../live-preview/live-preview.ts';
import { useLineSetting } from './line-setting.ts';
import { keepInView } from '../view/shown-lines.ts';

interface LineTextProps {
  line: DubLine;
  /**
   * The line's place in the session's segments, counted from zero. Tab uses it to find the
   * neighbouring line, so it must match that order.
   */
  index: number;
}

/** What is spoken: text on the page until somebody writes in it. */
export function LineText({ line, index }: LineTextProps) {
  const editing = useDubView((view) => view.editing === line.id);
  const { t } = useTranslation();
  const { code, locked } = useLineSetting();
  const button = useRef<HTMLButtonElement>(null);
  // Set only by Escape. When the editor closes because focus went elsewhere, this stays false and
  // the button doesn't pull focus back.
  const returning = useRef(false);
  const match = useActiveMatch(line.id, 'text');

  // Runs once the button is mounted again, which is why the focus call can't sit in the Escape
  // handler: at that moment the textarea is still in place and `button.current` is empty. The flag
  // is reset after every switch, so one Escape returns focus once.
  useLayoutEffect(() => {
    if (!editing && returning.current) button.current?.focus({ preventScroll: true });
    returning.current = false;
  }, [editing]);

  const text = textIn(line, code);
  const blank = !text.trim();
  // A lock that sets in during editing brings back the button, disabled, even though the view
  // still names this line.
  if (editing && !locked) return <LineEditor line={line} index={index} onEscape={() => (returning.current = true)} />;
  return (
    <button
      ref={button}
      type="button"
      data-line-words
      disabled={locked}
      // Without words of its own it needs a name, and a line that shows where to write.
      aria-label={blank ? t('common.named', { action: t('clone.text_label'), name: index + 1 }) : undefined}
      className={cn(
        'block min-h-6 w-full cursor-text rounded-sm text-start text-base',
        blank && 'rounded-none border-b border-dashed border-input',
      )}
      onClick={(event) => writeLine(line.id, caretAt(event) ?? text.length)}
    >
      <span
        dir="auto"
        className={cn('block text-page-start wrap-anywhere whitespace-pre-wrap', !match && 'line-clamp-2')}
      >
        <HighlightedText text={text} active={match} />
      </span>
    </button>
  );
}

/** The letter that was clicked, so that writing begins there. */
function caretAt({ detail, clientX, clientY, currentTarget }: MouseEvent<HTMLElement>): number | undefined {
  // A click made with the keyboard has a `detail` of 0 and no useful pointer position. The caller
  // then puts the caret at the end of the text.
  if (detail === 0) return undefined;
  const place = document.caretPositionFromPoint(clientX, clientY);
  if (!place || !currentTarget.contains(place.offsetNode) || !(place.offsetNode instanceof Text)) return undefined;
  // An offset within one text node is not an offset in the whole text when highlighting splits the
  // words. The range therefore measures from the start of the button: with nodes "Good " and
  // "morning" and a click 3 letters into the second, it holds "Good mor", so the result is 8.
  const before = document.createRange();
  before.selectNodeContents(currentTarget);
  before.setEnd(place.offsetNode, place.offset);
  return before.toString().length;
}

function LineEditor({ line, index, onEscape }: LineTextProps & { onEscape: () => void }) {
  const { t } = useTranslation();
  const { code } = useLineSetting();
  const shown = textIn(line, code);
  const placed = useDubView((view) => view.placed);
  const field = useRef<HTMLTextAreaElement>(null);

  // The field keeps its own text. Given back with every letter, it would have the whole page's styles worked out anew.
  useLayoutEffect(() => {
    // After ordinary typing the session returns what the field already holds, and nothing is
    // touched. Only a change from elsewhere is written in. Setting `value` moves the caret, so it
    // is read before and put back after; a position beyond the new text is clamped to its end.
    const words = field.current;
    if (!words || words.value === shown) return;
    const caret = words.selectionStart;
    words.value = shown;
    words.setSelectionRange(caret, caret);
  }, [shown]);

  // Must stay below the effect that fills the field: on mount, the caret can only be placed in
  // text that is already there. A change of `placed` runs it again, so the caret can be moved
  // while the same line stays open.
  useLayoutEffect(() => {
    const words = field.current;
    if (!words) return;
    const caret = caretOf(line.id) ?? words.value.length;
    words.focus({ preventScroll: true });
    words.setSelectionRange(caret, caret);
  }, [line.id, placed]);

  function onKeyDown(event: KeyboardEvent<HTMLTextAreaElement>) {
    // Keys pressed while an input method composes belong to that method, for example Escape to
    // drop a candidate, and must not close the editor.
    if (isImeComposing(event) || event.ctrlKey || event.metaKey || event.altKey) return;
    if (event.key === 'Escape') {
      // Has to come before `stopWriting`, so that the flag is already set when the editor gives
      // way to the button.
      onEscape();
      stopWriting(line.id);
    }
    if (event.key !== 'Tab') return;
    // From text to text: the rest of a row is a step away from its text, not on the way to the next one.
    const next = dubSession.getState().segments[index + (event.shiftKey ? -1 : 1)];
    // At the first line with Shift+Tab, or the last with Tab, there is no neighbour. The browser's
    // own Tab then goes ahead, so focus isn't trapped in the list.
    if (!next) return;
    event.preventDefault();
    keepInView(next.id);
    writeLine(next.id, textIn(next, code).length);
  }

  return (
    <textarea
      ref={field}
      dir="auto"
      rows={1}
      data-line={line.id}
      aria-label={t('common.named', { action: t('clone.text_label'), name: index + 1 })}
      className="block field-sizing-content max-h-48 min-h-6 w-full resize-y overflow-y-auto bg-transparent text-base text-page-start caret-primary outline-none"
      onChange={({ target: { value: text } }) => {
        typeDubSegment(line.id, text, code);
        // The session is updated first; the delayed speech looks the line up again by id and so
        // speaks the newest words.
        speakWhenRested(line.id);
      }}
      onSelect={({ currentTarget }) => rememberCaret(line.id, currentTarget.selectionStart)}
      onKeyDown={onKeyDown}
      onBlur={({ currentTarget }) => {
        // Another window in front is no reason to close it.
        if (document.activeElement !== currentTarget) stopWriting(line.id);
      }}
    />
  );
}
