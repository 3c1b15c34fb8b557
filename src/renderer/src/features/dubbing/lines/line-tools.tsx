/*
 * Renders the buttons at the end of a row: listen, a menu for splitting, merging and inserting,
 * and delete. Listening takes one of two paths, depending on the live preview switch: a toggle
 * that can also stop the line, or a single preview. Both report the speaking line through their
 * own store, and the row combines them for its spinner. Edits go to the line commands by id, and a
 * lock disables all three buttons.
 */
import { Ellipsis, Headphones, Trash2 } from 'lucide-react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#page/components/ui/menu.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { type DubLine, textIn } from '#page/lib/dubbing/line.ts';
import { livePreview, toggleLiveLine, useLiveLine } from '../live-preview/live-preview.ts';
import { previewDubSegment } from '../view/line-preview.ts';
import { useDubView } from '../view/dub-view.ts';
import { deleteLine, insertAfter, mergeLine, splitAtCursor } from './line-commands.ts';
import { useLineSetting } from './line-setting.ts';

/**
 * Kept out of the Tab order; the row's key handler finds it by `data-row-tool` and moves to it
 * with the arrow keys. The caller's props are spread last, so they can override any of these
 * defaults.
 */
const Tool = ({ label, ...props }: ButtonProps & { label: string }) => (
  <Button
    data-row-tool
    variant="ghost"
    size="icon-sm"
    tabIndex={-1}
    aria-label={label}
    title={label}
    className="text-muted-foreground hover:text-foreground"
    {...props}
  />
);

interface LineToolsProps {
  line: DubLine;
  index: number;
}

export function LineTools({ line, index }: LineToolsProps) {
  const { t } = useTranslation();
  const { code, locked } = useLineSetting();
  const speaking = useDubView((view) => view.speaking);
  // With the switch on, the listen button stays usable during speech, because a second click stops
  // the line. With it off, the button is disabled while any line's preview is speaking.
  const live = livePreview.use();
  const liveLine = useLiveLine();
  // Live speech and single previews keep separate ids, so either one may mark this line as busy.
  const isSpeaking = speaking === line.id || liveLine === line.id;
  // Compared inside the selector, so a row takes only a yes or no from the session. The last line
  // has nothing after it to merge with.
  const isLast = useDub(({ segments }) => index === segments.length - 1);
  const { id } = line;
  // Splitting needs at least two characters after trimming: "a" can't give words to both halves,
  // "ab" can.
  const text = textIn(line, code);
  return (
    <>
      <Tool
        label={t('dub.live_preview')}
        disabled={locked || (!live && speaking !== null)}
        aria-busy={isSpeaking}
        aria-pressed={live ? liveLine === id : undefined}
        onClick={() => (live ? toggleLiveLine(line) : void previewDubSegment(line))}
      >
        {isSpeaking ? <Spinner /> : <Headphones aria-hidden />}
      </Tool>
      <Menu>
        <MenuTrigger disabled={locked} render={<Tool label={t('segmentEditing.more')} />}>
          <Ellipsis aria-hidden />
        </MenuTrigger>
        <MenuContent align="end">
          <MenuItem disabled={text.trim().length < 2} onClick={() => splitAtCursor(id, text)}>
            {t('segmentEditing.split')}
          </MenuItem>
          <MenuItem disabled={index === 0} onClick={() => mergeLine(id, 'prev')}>
            {t('segmentEditing.mergePrevious')}
          </MenuItem>
          <MenuItem disabled={isLast} onClick={() => mergeLine(id, 'next')}>
            {t('segmentEditing.mergeNext')}
          </MenuItem>
          <MenuItem onClick={() => insertAfter(id)}>{t('segmentEditing.insert')}</MenuItem>
        </MenuContent>
      </Menu>
      <Tool label={t('common.delete')} disabled={locked} onClick={() => deleteLine(id)}>
        <Trash2 aria-hidden />
      </Tool>
    </>
  );
}
