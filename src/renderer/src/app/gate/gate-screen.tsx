import type { ReactNode } from 'react';
import { BrandMark } from '#page/components/brand-mark.tsx';
import { latePart } from '#page/components/late-part.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { appVersion } from '#page/lib/bridge.ts';
import { gateHeading, isStarting } from './gate-heading.ts';
import { GateHeadline } from './gate-headline.tsx';
import { BackendStatusPill } from './status-pill.tsx';

const ReleaseNote = latePart(async () => (await import('./setup/release-note.tsx')).ReleaseNote);

/** The first thing that anybody sees. Causes and remedies come once it stands: most starts never need them. */
const GateContent = latePart(async () => (await import('./gate-content.tsx')).GateContent, <Opening />);

function Opening() {
  const { t } = useTranslation();
  const status = useBackendStatus();
  const starting = isStarting(status.stage);
  const sign = starting ? (
    <BackendStatusPill state="starting" seconds={Math.floor(status.elapsedMs / 1000)} repeats={0} />
  ) : (
    <Spinner aria-hidden={false} aria-label={t('common.loading')} className="size-5" />
  );
  return (
    <GateHeadline sign={sign} heading={gateHeading(t, status)}>
      {starting && <p className="text-muted-foreground">{t('backend.first_run_hint')}</p>}
    </GateHeadline>
  );
}

interface GateScreenProps {
  /** The studio has been open before: the backend comes back, it doesn't start for the first time. */
  returning: boolean;
  repairDock: ReactNode;
}

/** Stands in the studio's place while there is no speech backend: what goes on, why, and what helps. */
export function GateScreen({ returning, repairDock }: GateScreenProps) {
  const { t } = useTranslation();
  const { stage } = useBackendStatus();
  return (
    <div
      data-slot="backend-gate"
      data-stage={stage}
      data-usable={isStarting(stage) ? 'soon' : 'now'}
      className="flex min-w-0 flex-1 flex-col bg-background"
    >
      <header className="title-bar px-3.5">
        <BrandMark className="size-5" />
        <span className="text-base font-semibold">{t('app.name')}</span>
        <bdi className="text-xs text-muted-foreground">{t('app.version', { version: appVersion() })}</bdi>
        <ReleaseNote />
      </header>
      <main className="min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable_both-edges]">
        <div className="mx-auto grid w-[min(100%-2*var(--margin),40rem)] grid-cols-[minmax(0,1fr)] gap-5 pt-[clamp(1.5rem,9vh,5rem)] pb-6">
          <GateContent returning={returning} />
        </div>
      </main>
      {repairDock}
    </div>
  );
}
