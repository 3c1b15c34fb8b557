import { useLayoutEffect, useRef, type RefObject } from 'react';

interface OwnText {
  field: RefObject<HTMLTextAreaElement | null>;
  noteTyped: (text: string) => void;
}

/**
 * For a field that keeps its own text and is given a new one only from elsewhere: a text that is passed back and forth
 * costs a key press more than anything else.
 */
export function useOwnText(text: string): OwnText {
  const field = useRef<HTMLTextAreaElement>(null);
  const shown = useRef('');
  useLayoutEffect(() => {
    if (!field.current || shown.current === text) return;
    shown.current = text;
    field.current.value = text;
  }, [text]);
  return { field, noteTyped: (typed) => void (shown.current = typed) };
}
