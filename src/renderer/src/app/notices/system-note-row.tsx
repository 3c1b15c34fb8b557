/*
 * Draws one system note as a list item: an icon and text tinted by the note's level, and a button
 * to dismiss it where that is allowed. The caller decides what a click does. With a handler in
 * onOpen the whole text becomes a button and may show a label with an arrow; with null the same
 * text stands in a plain box. The row keeps no state, so it stays in the list until the caller
 * takes the note out.
 */
import { ChevronRight, CircleAlert, Info, TriangleAlert, X } from 'lucide-react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { SystemNote } from '#shared/wire/system-info.ts';

const LOOKS = {
  error: { icon: CircleAlert, panel: 'bg-error-surface', ink: 'text-destructive-foreground' },
  warn: { icon: TriangleAlert, panel: 'bg-warning-surface', ink: 'text-warning-foreground' },
  info: { icon: Info, panel: 'bg-update-surface', ink: 'text-update-foreground' },
};

interface SystemNoteRowProps {
  note: SystemNote;
  /** Left out where a click would lead nowhere. */
  onOpen: (() => void) | null;
  onDismiss: () => void;
}

export function SystemNoteRow({ note, onOpen, onDismiss }: SystemNoteRowProps) {
  const { t } = useTranslation();
  const { id, level, title, message, persistent, action } = note;
  // Any level other than error or warn takes the info look, so a level that LOOKS doesn't know
  // still finds an icon and colours.
  const { icon: Icon, panel, ink } = LOOKS[level === 'error' || level === 'warn' ? level : 'info'];
  // The label of the action wins; without one only disk-low has a text of its own. Other notes
  // then show no label line, though the row can still be clicked if onOpen is given.
  const label = action?.label || (id === 'disk-low' && t('settings.storage'));
  const text = (
    <>
      <Icon aria-hidden className={cn('mt-0.5', ink)} />
      <span className="grid min-w-0 flex-1 gap-1 wrap-anywhere" dir="auto">
        {title && <span className="font-medium">{title}</span>}
        {message && <span className="text-muted-foreground">{message}</span>}
        {onOpen && label && (
          <span className={cn('flex items-center gap-1 text-xs font-medium', ink)}>
            {label}
            <ChevronRight aria-hidden className="turns size-3.5" />
          </span>
        )}
      </span>
    </>
  );
  const body = 'flex min-w-0 flex-1 items-start gap-2.5 rounded-lg p-3 text-start';
  return (
    <li className={cn('flex items-start rounded-lg', panel)}>
      {onOpen ? (
        <button
          type="button"
          className={cn(body, 'hover:bg-[color-mix(in_oklab,var(--foreground)_4%,transparent)]')}
          onClick={onOpen}
        >
          {text}
        </button>
      ) : (
        <div className={body}>{text}</div>
      )}
      {level !== 'error' && !persistent && (
        <IconTool
          size="icon-xs"
          className="m-2 ms-0"
          label={t('common.named', { action: t('common.dismiss'), name: title || message || id })}
          hint={t('common.dismiss')}
          onClick={onDismiss}
        >
          <X />
        </IconTool>
      )}
    </li>
  );
}
