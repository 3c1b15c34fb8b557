/*
 * Shows the current source on one line, with its name, length and size, and a menu to change or
 * remove it. All that is shown is derived from the session fields on each render; the only state
 * is whether the loss dialog is open. Removing goes straight to `onRemove` or, when something
 * would be lost, through the dialog, which calls the same function. A problem with the input
 * changes the icon and adds a line of text below.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { AudioLines, Ellipsis, Film, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#page/components/ui/menu.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { DUB_INPUT_ISSUE_KEYS } from '#page/lib/dubbing/input-issues.ts';
import { compactSourceLabel } from '#page/lib/dubbing/source-label.ts';
import { formatFileSize } from './file-size.ts';
import { LossDialog } from './loss-dialog.tsx';

interface DubSourceRowProps {
  /**
   * Only what the row reads. The job's id stays with the parent, which binds it into
   * `onToggleLink`.
   */
  session: Pick<DubSession, 'filename' | 'inputType' | 'duration' | 'fullDuration' | 'inputIssue'>;
  /** In bytes, while it is known. */
  size: number | undefined;
  disabled: boolean;
  /**
   * Governs the remove entry alone; `disabled` governs the other two. Removing can therefore stay
   * possible while the source can't be changed.
   */
  removable: boolean;
  linkMode: boolean;
  /** Lines or an interrupted job would be lost. */
  confirmRemove: boolean;
  onChangeFile: () => void;
  /** None where no link is taken. */
  onToggleLink: (() => void) | undefined;
  onRemove: () => unknown;
}

/** The film or recording that is dubbed, and what can be done with it. */
export function DubSourceRow(props: DubSourceRowProps) {
  const { session, size, disabled, removable, linkMode, confirmRemove, onChangeFile, onToggleLink, onRemove } = props;
  const { t } = useTranslation();
  const [asking, setAsking] = useState(false);
  // Without a known full length the default of 0 can't exceed `duration`, so nothing is reported
  // as cut off.
  const { filename, inputType, duration, fullDuration = 0, inputIssue: issue } = session;
  // With 600 seconds here of 900 in the whole, the source counts as cut off; with equal lengths it
  // doesn't.
  const cutOff = fullDuration > duration;
  // An issue with the input outranks the cut-off notice, so at most one text is shown. With
  // neither, the value is `false`, which also selects the plain icon.
  const problem = issue
    ? t(DUB_INPUT_ISSUE_KEYS[issue])
    : cutOff && t('dub.source_cut_off', { there: formatClock(duration), whole: formatClock(fullDuration) });
  const Icon = problem ? TriangleAlert : inputType === 'audio' ? AudioLines : Film;
  // A length of 0 counts as unknown and becomes `false`. The filter drops such gaps, so that
  // `joinFacts` joins only facts that are there.
  const facts = [duration > 0 && formatClock(duration), formatFileSize(size)].filter(Boolean);
  // Serves as the menu entry and as the title and button of the dialog, so the question names what
  // was pressed.
  const removeLabel = t(inputType === 'audio' ? 'dub.remove_audio' : 'dub.remove_video');
  return (
    <div data-issue={issue ?? undefined}>
      <div className="flex min-h-8 items-center gap-2">
        <Icon aria-hidden className={problem ? 'text-warning' : 'text-icon-muted'} />
        <bdi title={filename} className="min-w-0 flex-1 truncate font-medium">
          {compactSourceLabel(filename)}
        </bdi>
        <span className="shrink-0 text-muted-foreground tabular-nums">{joinFacts(facts)}</span>
        <Menu>
          <MenuTrigger
            render={
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label={t('dub.file_actions')}
                title={t('dub.file_actions')}
                className="flush-end text-muted-foreground hover:text-foreground"
              />
            }
          >
            <Ellipsis />
          </MenuTrigger>
          <MenuContent align="end">
            <MenuItem disabled={disabled} onClick={onChangeFile}>
              {t('dub.change_file')}
            </MenuItem>
            {onToggleLink && (
              <MenuItem disabled={disabled} onClick={onToggleLink}>
                {t(linkMode ? 'common.cancel' : 'dub.use_link')}
              </MenuItem>
            )}
            <MenuItem
              variant="destructive"
              disabled={!removable}
              onClick={() => (confirmRemove ? setAsking(true) : onRemove())}
            >
              {removeLabel}
            </MenuItem>
          </MenuContent>
        </Menu>
      </div>
      {problem && <output className="block text-xs text-warning-foreground">{problem}</output>}
      <LossDialog open={asking} onOpenChange={setAsking} action={removeLabel} onConfirm={onRemove} />
    </div>
  );
}
