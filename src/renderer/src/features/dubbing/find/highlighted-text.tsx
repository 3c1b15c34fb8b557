import type { ReactNode } from 'react';
import { useFindQuery } from './find-state.ts';
import { queryPattern, type SegmentMatch } from './matches.ts';

interface HighlightedTextProps {
  text: string;
  /** The match that somebody is at, when it is in this text. */
  active: SegmentMatch | undefined;
}

/** A text in which the words that are looked for are marked. */
export function HighlightedText({ text, active }: HighlightedTextProps) {
  const pattern = queryPattern(useFindQuery());
  if (!pattern) return text;
  const parts: ReactNode[] = [];
  let end = 0;
  for (const { 0: found, index } of text.matchAll(pattern)) {
    parts.push(
      text.slice(end, index),
      <mark
        key={index}
        data-active={active?.start === index || undefined}
        className="rounded-xs bg-[color-mix(in_oklab,var(--primary)_25%,transparent)] text-inherit data-active:bg-primary data-active:text-primary-foreground"
      >
        {found}
      </mark>,
    );
    end = index + found.length;
  }
  return [...parts, text.slice(end)];
}
