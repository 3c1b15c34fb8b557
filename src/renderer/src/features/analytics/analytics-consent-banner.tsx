import { ChartNoAxesColumn, X } from 'lucide-react';
import { useRef, useState } from 'react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { answerAnalytics, needsAnswer, useAnalyticsConsent } from '#page/lib/analytics-consent.ts';
import { useQuestionSpace } from '#page/lib/layout/use-page-foot.ts';
import { useSetupStatus } from '#page/lib/models/setup-status.ts';
import { setupWasStarted } from '#page/lib/setup-progress.ts';
import { AnalyticsConsent } from './analytics-consent.tsx';

/** Asks once whoever has set the application up before there was this question, in room of its own: it can wait long. */
export function AnalyticsConsentBanner() {
  const { data } = useAnalyticsConsent();
  return needsAnswer(data) && !setupWasStarted() ? <Banner /> : null;
}

function Banner() {
  const { data: setup } = useSetupStatus();
  const [closed, setClosed] = useState(false);
  return !closed && setup?.models_ready === true && <Question onClose={() => setClosed(true)} />;
}

function Question({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  const box = useRef<HTMLElement>(null);
  useQuestionSpace(box);
  const refuse = () => {
    onClose();
    // Whoever closes it has not agreed; if that can't be kept, the next start asks again.
    answerAnalytics(false).catch(() => {});
  };
  return (
    <aside ref={box} aria-label={t('consent.title')} className="grid shrink-0 gap-1 border-t bg-card px-4 py-3">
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
