/*
 * Draws the row of tools that belongs to one line and passes each press on to the story board.
 * Hearing the line goes to the board's previews, moving and removing go to its commands by the
 * line's id, and a pause goes back to the block through onInsert, since the block holds the field
 * and its caret.
 */
import { ArrowDown, ArrowUp, CirclePause, Play, Trash2 } from 'lucide-react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { useStoryBoard } from '../story-board.ts';
import { PAUSE } from './story-tokens.ts';

interface LineActionsProps {
  line: StoryTrack;
  /** Absent for the title of a chapter, which isn't spoken. */
  onInsert?: (token: string) => void;
  /**
   * Places the row: a chapter title lays it over its own corner, while a spoken line leaves it in
   * the flow.
   */
  className?: string;
}

export function LineActions({ line, onInsert, className }: LineActionsProps) {
  const { t } = useTranslation();
  const { id } = line;
  // The ids of the first and last line come from the board, so a line needn't know its place in
  // the list. The first can't go up and the last can't go down, which keeps moveLine's need for a
  // neighbour.
  const { disabled, firstId, lastId, commands, previews } = useStoryBoard();
  return (
    <div
      role="toolbar"
      aria-label={t('stories.lineActions')}
      className={cn('flex items-center transition-opacity on-pointing', className)}
    >
      {onInsert && (
        <>
          <IconTool
            label={t('stories.preview')}
            size="icon-xs"
            disabled={disabled || !previews.canSpeak(line)}
            focusableWhenDisabled
            onClick={() => previews.speak(id)}
          >
            <Play className="solid" />
          </IconTool>
          <IconTool label={t('stories.insertPause')} size="icon-xs" disabled={disabled} onClick={() => onInsert(PAUSE)}>
            <CirclePause />
          </IconTool>
        </>
      )}
      <IconTool
        label={t('stories.moveUp')}
        size="icon-xs"
        disabled={disabled || id === firstId}
        onClick={() => commands.run(id, 'moveUp')}
      >
        <ArrowUp />
      </IconTool>
      <IconTool
        label={t('stories.moveDown')}
        size="icon-xs"
        disabled={disabled || id === lastId}
        onClick={() => commands.run(id, 'moveDown')}
      >
        <ArrowDown />
      </IconTool>
      <IconTool label={t('stories.removeLine')} size="icon-xs" disabled={disabled} onClick={() => commands.remove(id)}>
        <Trash2 />
      </IconTool>
    </div>
  );
}
