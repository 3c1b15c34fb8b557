/*
 * Asks the usage question during the first setup and keeps the answer locally in earlyAnswer. It
 * is saved as unsettled, which marks it as still to be handed over to the backend.
 */
import { ChartNoAxesColumn } from 'lucide-react';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { analyticsAvailable } from '#page/lib/analytics.ts';
import { setupWasCompleted } from '#page/lib/setup-progress.ts';
import { earlyAnswer } from './early-answer.ts';
import { UsageQuestion } from './usage-question.tsx';

/** Asks before the speech runtime is installed, so that a failure of that can be counted, if the user agrees. */
export function SetupAnalyticsConsent({ analyticsDisabled }: { analyticsDisabled: boolean | undefined }) {
  const { t } = useTranslation();
  const answered = earlyAnswer.use() !== null;
  // A kept no counts as answered just as a yes does, so the question doesn't return. An
  // analyticsDisabled of undefined doesn't hide it; just true does.
  if (answered || analyticsDisabled || !analyticsAvailable() || setupWasCompleted()) return null;
  return (
    <SettingsSection title={t('consent.title')} icon={<ChartNoAxesColumn />}>
      <div className="p-4">
        <UsageQuestion
          note={t('consent.setup_note')}
          onAnswer={(enabled) => earlyAnswer.save({ enabled, settled: false })}
        />
      </div>
    </SettingsSection>
  );
}
