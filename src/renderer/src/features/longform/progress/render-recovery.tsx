/*
 * Draws the card for one piece of unfinished work, with its name, its chapters done out of the
 * total, and buttons to dismiss or resume it. It keeps no state and hands both actions to its
 * callbacks. `blocked` serves twice: any string disables resuming, and the same string is shown as
 * the reason.
 */
import { X } from 'lucide-react';
import { useId } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import type { Recovery } from './use-recoveries.ts';

interface RecoveryCardProps {
  mode: ProjectMode;
  recovery: Recovery;
  /** It is the next step, and not an offer beside it. */
  primary?: boolean;
  /** Why it can't be gone on with now. */
  blocked: string | null;
  onDismiss: () => void;
  onResume: () => void;
}

/** Offers to go on with what was stopped or cut off. */
export function RecoveryCard({ mode, recovery, primary = false, blocked, onDismiss, onResume }: RecoveryCardProps) {
  const { t } = useTranslation();
  // Each card gets an id of its own, so several can stand on one page without their headings and
  // reasons being mixed up.
  const id = useId();
  const { name, job } = recovery;
  // A primary card stays large when blocked but loses its filled look. `blocked` must be null or a
  // real sentence, since an empty string would disable the button and show no reason.
  return (
    <section aria-labelledby={id} className="grid grid-cols-[minmax(0,1fr)] gap-2 rounded-lg border bg-card p-3">
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h3 id={id} className="font-medium">
            {t(`${mode}.recovery_title`)}
          </h3>
          <p dir="auto" className="truncate text-page-start">
            {name || t(`${mode}.untitled`)}
          </p>
          <p className="text-muted-foreground">
            {t('audiobook.recovery_progress', { done: job.chapters_done, total: job.total_chapters })}
          </p>
        </div>
        <IconTool label={t('common.dismiss')} size="icon-xs" onClick={onDismiss}>
          <X />
        </IconTool>
      </div>
      <Button
        variant={primary && !blocked ? 'default' : 'outline'}
        size={primary ? 'lg' : 'default'}
        className="w-full"
        disabled={blocked !== null}
        title={blocked ?? undefined}
        aria-describedby={blocked ? `${id}-reason` : undefined}
        onClick={onResume}
      >
        {t('common.resume')}
      </Button>
      {blocked && (
        <p id={`${id}-reason`} className="text-xs text-muted-foreground">
          {blocked}
        </p>
      )}
    </section>
  );
}
