import { Download, ExternalLink, RotateCw, TriangleAlert } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { releasePage } from '#page/lib/updates/release-page.ts';
import { primaryUpdateAction, runUpdateAction, type UpdateAction } from '#page/lib/updates/update-actions.ts';
import { useUpdateState } from '#page/lib/updates/use-update-state.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { updateHeadline } from '../describe.ts';
import { MarkdownLite } from '../notes/markdown-lite.tsx';
import { UpdateFacts, UpdateVersions } from '../update-facts.tsx';
import { capNotes } from './cap-notes.ts';
import { ProgressRing } from './progress-ring.tsx';

/** Whoever has put a version off is asked again for the next one. */
function asksForAttention({ status, availableVersion, dismissedVersion }: UpdateState): boolean {
  if (status === 'available' || status === 'downloaded')
    return !availableVersion || availableVersion !== dismissedVersion;
  return status === 'downloading' || status === 'error';
}

const ACTIONS = {
  download: { icon: <Download aria-hidden />, short: 'update.pill_update', label: 'update.download' },
  install: { icon: <RotateCw aria-hidden />, short: 'update.pill_restart', label: 'update.pill_restart' },
  retry: { icon: <TriangleAlert aria-hidden />, short: 'update.retry', label: 'update.retry' },
  check: { icon: <TriangleAlert aria-hidden />, short: 'update.pill_update', label: 'updates.check_now' },
} as const;

function pillContent(t: Translate, { progress, ...state }: UpdateState): ReactNode {
  const action = primaryUpdateAction({ progress, ...state });
  if (action)
    return (
      <>
        {ACTIONS[action].icon}
        {t(ACTIONS[action].short)}
      </>
    );
  if (state.status === 'checking') return <Spinner />;
  return (
    <>
      <ProgressRing percent={progress} />
      {inPercent(progress)}
    </>
  );
}

/** In the window's corner, while there is a newer version or something went wrong with it. */
export function UpdatePill() {
  const { t } = useTranslation();
  const state = useUpdateState({ steady: true });
  const [open, setOpen] = useState(false);
  const [restarting, setRestarting] = useState(false);
  // Whoever asked for another check here sees how it ends.
  const shown = state && (asksForAttention(state) || (open && state.status === 'checking'));
  if (!shown) {
    // Nobody has asked for what the next version would open.
    if (state && open) setOpen(false);
    return null;
  }

  const label = updateHeadline(t, state);
  const failed = state.status === 'error';
  const run = (action: UpdateAction) => {
    if (action === 'install' || action === 'later' || action === 'manual') setOpen(false);
    if (action === 'install') setRestarting(true);
    void runUpdateAction(action, state).finally(() => setRestarting(false));
  };
  return (
    <Popover open={open} onOpenChange={(next) => setOpen(next)}>
      <PopoverTrigger
        data-slot="update-pill"
        data-status={state.status}
        aria-label={label}
        aria-busy={restarting}
        title={label}
        className={cn(
          'flex h-6 shrink-0 cursor-default items-center gap-1 rounded-full px-2.5 text-xs font-medium tabular-nums transition-opacity select-none [app-region:no-drag] hover:opacity-80 [&>svg]:size-3.5',
          failed ? 'bg-error-surface text-destructive-foreground' : 'bg-update-surface text-update-foreground',
        )}
      >
        {restarting ? <Spinner /> : pillContent(t, state)}
      </PopoverTrigger>
      <PopoverContent align="end" className="w-[22rem] gap-3">
        <UpdatePanel state={state} label={label} run={run} />
      </PopoverContent>
    </Popover>
  );
}

interface UpdatePanelProps {
  state: UpdateState;
  label: string;
  run: (action: UpdateAction) => void;
}

function UpdatePanel({ state, label, run }: UpdatePanelProps) {
  const { t } = useTranslation();
  const { status, notes, availableVersion } = state;
  const failed = status === 'error';
  const action = primaryUpdateAction(state);
  return (
    <>
      <div>
        <PopoverTitle>{label}</PopoverTitle>
        <p className="text-xs text-muted-foreground">
          <UpdateVersions prefix="v" state={state} />
        </p>
      </div>
      <UpdateFacts state={state} />
      {notes && !failed && <MarkdownLite text={capNotes(notes)} className="max-h-48 overflow-y-auto" />}
      {releasePage(state, availableVersion) && (
        <Button variant="link" className="justify-self-start" onClick={() => run('manual')}>
          <ExternalLink aria-hidden />
          {t(failed ? 'update.download_manually' : 'update.view_release')}
        </Button>
      )}
      {action && (
        <div className="flex justify-end gap-2">
          <Button size="sm" variant="outline" onClick={() => run('later')}>
            {t('update.toast_later')}
          </Button>
          <Button size="sm" onClick={() => run(action)}>
            {!failed && ACTIONS[action].icon}
            {t(ACTIONS[action].label)}
          </Button>
        </div>
      )}
    </>
  );
}
