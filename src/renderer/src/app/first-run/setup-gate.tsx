/*
 * Holds back the setup wizard until the setup status has data. Meanwhile it shows the brand and
 * one button, which reads as loading and is disabled until the request fails, then becomes the
 * retry. The first data also marks the setup as started.
 */
import { useEffect } from 'react';
import { BrandMark } from '#page/components/brand-mark.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useSetupStatus } from '#page/lib/models/setup-status.ts';
import { rememberSetupStarted } from '#page/lib/setup-progress.ts';
import { SetupWizard } from './setup-wizard.tsx';

/** Waits until the backend can say what it has, so that nobody is asked for what is there. */
export function SetupGate({ onComplete }: { onComplete: () => void }) {
  const { t } = useTranslation();
  const { data, isError, refetch } = useSetupStatus();
  // Looks at the data and not at the error, so a later failed request doesn't take the wizard away
  // as long as data is held.
  const known = data !== undefined;
  useEffect(() => {
    if (known) rememberSetupStarted();
  }, [known]);
  if (known) return <SetupWizard onComplete={onComplete} />;
  return (
    <main className="grid flex-1 place-content-center justify-items-center gap-3 bg-background">
      <BrandMark className="size-8" />
      <h1 className="text-base font-semibold">{t('app.name')}</h1>
      <Button variant="ghost" disabled={!isError} onClick={() => void refetch()}>
        {isError ? t('backend.retry') : t('preferences.loading')}
      </Button>
    </main>
  );
}
