import { useMemo, useRef, useState } from 'react';
import { parseChapterOutline } from '#page/lib/longform/script-analysis.ts';
import { ChapterOutline } from './chapter-outline.tsx';
import { Manuscript } from './manuscript.tsx';
import { AudiobookMarkupToolbar } from './markup-toolbar.tsx';

interface AudiobookWorkspaceProps {
  /** Rested: the field has its own words. */
  script: string;
  disabled: boolean;
  /** Somebody writes: what was said of the script may be mended. */
  onType: () => void;
}

/** The manuscript with the tools that write its markup, and the way to each chapter. */
export function AudiobookWorkspace({ script, disabled, onType }: AudiobookWorkspaceProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  const chapters = useMemo(() => parseChapterOutline(script), [script]);
  const [caret, setCaret] = useState(0);
  return (
    <>
      <AudiobookMarkupToolbar textareaRef={field} disabled={disabled} />
      <div className="flex min-h-48 flex-[0_1_auto] gap-8 border-t py-4 @max-[50rem]:min-h-80 @max-[50rem]:flex-col @max-[50rem]:gap-2">
        <div className="flex w-56 shrink-0 flex-col @max-[50rem]:w-full">
          <ChapterOutline chapters={chapters} caret={caret} textareaRef={field} disabled={disabled} onJump={setCaret} />
        </div>
        <Manuscript field={field} disabled={disabled} onType={onType} onCaret={setCaret} />
      </div>
    </>
  );
}
