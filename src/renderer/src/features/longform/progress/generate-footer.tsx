import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { useTranslation } from '#page/i18n/index.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';
import { renderLongform, stopLongform } from '#page/lib/longform/render.ts';
import type { Blocker } from './generate-blocker.ts';
import { GeneratePanel } from './generate-panel.tsx';
import { RenderRecovery } from './render-recovery.tsx';

interface GenerateFooterProps {
  mode: ProjectMode;
  blocker: Blocker | null;
  busy: boolean;
  canSynthesize: boolean;
}

/** What makes the text speak, below what can be gone on with. */
export function GenerateFooter({ mode, blocker, busy, canSynthesize }: GenerateFooterProps) {
  const { t } = useTranslation();
  // Without the documents: a key press is no news here.
  const render = useStore(
    longformSession,
    useShallow(({ drafts: _drafts, ...state }) => state),
  );
  const active = render.active !== null;
  return (
    <div className="@container grid grid-cols-[minmax(0,1fr)] gap-2">
      <RenderRecovery
        mode={mode}
        active={active}
        disabled={busy || active || !canSynthesize}
        disabledReason={t(canSynthesize ? 'audiobook.recovery_busy' : 'engines.none_ready_title')}
        onResume={(job) => void renderLongform(mode, job)}
      />
      <GeneratePanel
        mode={mode}
        render={render}
        blocker={blocker}
        onGenerate={() => void renderLongform(mode)}
        onStop={stopLongform}
      />
    </div>
  );
}
