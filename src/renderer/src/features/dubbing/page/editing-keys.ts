import { useEffect } from 'react';
import { dubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { mergeLine, redoEdit, splitLineAt, undoEdit } from '../lines/line-commands.ts';

const TYPED_IN = 'input, textarea, [contenteditable]:not([contenteditable="false"])';

/** The words of a line that are being written; their undo is the dub's. */
const lineEditor = (target: Element | null) =>
  target instanceof HTMLTextAreaElement && target.dataset['line'] ? target : null;

function onKeyDown(event: KeyboardEvent): void {
  if (isImeComposing(event) || event.repeat || !(event.ctrlKey || event.metaKey)) return;
  if (dubLocked()) return;
  const target = event.target instanceof Element ? event.target : null;
  const editor = lineEditor(target);
  const key = event.key.toLowerCase();
  if (key === 'z') {
    if (!editor && target?.closest(TYPED_IN)) return;
    event.preventDefault();
    if (event.shiftKey) redoEdit();
    else undoEdit();
  } else if (editor && (key === 'd' || key === 'm')) {
    event.preventDefault();
    const id = editor.dataset['line']!;
    if (key === 'd') splitLineAt(id, editor.selectionStart);
    else mergeLine(id, event.shiftKey ? 'prev' : 'next');
  }
}

/** Undo and redo from anywhere on the page; splitting and merging from within a line's words. */
export function useEditingKeys(): void {
  useEffect(() => {
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
}
