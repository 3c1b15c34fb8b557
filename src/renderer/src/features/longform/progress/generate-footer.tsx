/*
 * Decides what stands at the foot of the workspace: renders that can be gone on with, and below
 * them the way to start one. `useRecoveries` tells the draft's own recovery from the others; its
 * own takes the place of the generate panel, while the others are listed above in a box that
 * scrolls. Whatever is pressed ends in `renderLongform`. The reasons that hold it back come from
 * the owner and are only passed on or put in words here.
 */
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { LongformDraft, ProjectMode } from '#page/lib/longform/draft.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';
import { renderLongform, stopLongform } from '#page/lib/longform/render.ts';
import type { Blocker } from './generate-blocker.ts';
import { GeneratePanel } from './generate-panel.tsx';
import { RecoveryCard } from './render-recovery.tsx';
import { useRecoveries } from './use-recoveries.ts';

interface GenerateFooterProps {
  mode: ProjectMode;
  draft: LongformDraft;
  blocker: Blocker | null;
  /** What to mend first, in words. */
  reason: string | null;
  busy: boolean;
  canSynthesize: boolean;
}

/** What makes the text speak, below what can be gone on with. */
export function GenerateFooter({ mode, draft, blocker, reason, busy, canSynthesize }: GenerateFooterProps) {
  const { t } = useTranslation();
  // Without the documents: a key press is no news here.
  const render = useStore(
    longformSession,
    useShallow(({ drafts: _drafts, ...state }) => state),
  );
  // The third argument tells whether a render is active. `retry` goes with `failed`, for when the
  // recoveries couldn't be loaded.
  const { own, others, failed, retry, dismiss } = useRecoveries(mode, draft, render.active !== null);
  // Used by the generate panel and by the draft's own recovery, without a job in either case. Only
  // the other recoveries hand over their job.
  const generate = () => void renderLongform(mode);
  // The others don't depend on what the current draft lacks, so `reason` doesn't hold them back: a
  // missing voice blocks the draft but not them. They wait only for an engine that can speak and
  // for running work to end. When both apply, the missing engine is named.
  const blockedOthers = !canSynthesize ? t('engines.none_ready_title') : busy ? t('audiobook.recovery_busy') : null;
  return (
    <div className="@container grid grid-cols-[minmax(0,1fr)] gap-2">
      {failed && (
        <Callout tone="error" title={t('audiobook.recovery_load_failed')} actions={<RetryButton onClick={retry} />} />
      )}
      {others.length > 0 && (
        <div className="grid max-h-[24vh] grid-cols-[minmax(0,1fr)] gap-2 overflow-y-auto">
          {others.map((recovery) => (
            <RecoveryCard
              key={recovery.job.job_id}
              mode={mode}
              recovery={recovery}
              blocked={blockedOthers}
              onDismiss={() => dismiss(recovery.job)}
              onResume={() => void renderLongform(mode, recovery.job)}
            />
          ))}
        </div>
      )}
      {own ? (
        // Made again, a book takes over the chapters that are done, also when others have changed since.
        <RecoveryCard
          mode={mode}
          recovery={own}
          primary
          blocked={reason}
          onDismiss={() => dismiss(own.job)}
          onResume={generate}
        />
      ) : (
        <GeneratePanel
          mode={mode}
          render={render}
          blocker={blocker}
          reason={reason}
          onGenerate={generate}
          onStop={stopLongform}
        />
      )}
    </div>
  );
}
