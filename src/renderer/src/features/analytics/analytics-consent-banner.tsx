import { ChartNoAxesColumn, X } from 'lucide-react';
import { useState } from 'react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { answerAnalytics, needsAnswer, useAnalyticsConsent } from '#page/lib/analytics-consent.ts';
import { useSetupStatus } from '#page/lib/models/setup-status.ts';
import { setupWasStarted } from '#page/lib/setup-progress.ts';
import { AnalyticsConsent } from './analytics-consent.tsx';

/** Asks once whoever has set the application up before there was this question. */
export function AnalyticsConsentBanner() {
  const { data } = useAnalyticsConsent();
  return needsAnswer(data) && !setupWasStarted() ? <Banner /> : null;
}

function Banner() {
  const { t } = useTranslation();
  const { data: setup } = useSetupStatus();
  const [closed, setClosed] = useState(false);
  if (closed || setup?.models_ready !== true) return null;
  const refuse = () => {
    setClosed(true);
    // Whoever closes it has not agreed; if that can't be kept, the next start asks again.
    answerAnalytics(false).catch(() => {});
  };
  return (
    <aside
      aria-label={t('consent.title')}
      className="glass fixed inset-x-0 top-14 z-30 mx-auto grid w-120 max-w-[calc(100vw-2rem)] gap-3 rounded-lg p-4 text-popover-foreground"
    >
      <div className="flex items-start gap-2">
        <ChartNoAxesColumn aria-hidden className="mt-0.5 text-icon-muted" />
        <h2 className="min-w-0 flex-1 font-medium">{t('consent.title')}</h2>
        <IconTool label={t('consent.dismiss')} size="icon-xs" className="-mt-0.5 flush-end" onClick={refuse}>
          <X />
        </IconTool>
      </div>
      <AnalyticsConsent compact />
    </aside>
  );
}
