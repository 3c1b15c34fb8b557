/*
 * Asks the usage question for as long as the backend's consent state says an answer is needed, and
 * renders nothing after that. An answer goes through useOneAction, which supplies the busy state
 * and the failure shown below the question. The parent can follow along: it hears whether an
 * answer is required and when one has been kept.
 */
import { ChartNoAxesColumn } from 'lucide-react';
import { useEffect } from 'react';
import { FailureNote } from '#page/components/settings/failure-note.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { answerAnalytics, needsAnswer, useAnalyticsConsent } from '#page/lib/analytics-consent.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { UsageQuestion } from './usage-question.tsx';

interface AnalyticsConsentProps {
  /** Told whether an answer is still needed, as soon as that is known. */
  onRequirementChange?: (required: boolean) => void;
  /** The answer is kept. */
  onDone?: (enabled: boolean) => void;
  /** Without a heading of its own. */
  compact?: boolean;
}

/** Asks whether usage may be counted, until there is an answer. */
export function AnalyticsConsent({ onRequirementChange, onDone, compact = false }: AnalyticsConsentProps) {
  const { t } = useTranslation();
  const { data, isPending, isError, refetch } = useAnalyticsConsent();
  const { run, busy, failure } = useOneAction();
  const required = needsAnswer(data);
  // Stays silent while the query is pending, so the parent isn't told something that may change a
  // moment later. A callback with a new identity is called again, so callers should pass a stable
  // one.
  useEffect(() => {
    if (!isPending) onRequirementChange?.(required);
  }, [isPending, required, onRequirementChange]);

  // Comes before the check of required, so a failed query offers a retry whatever needsAnswer
  // makes of the data.
  if (isError)
    return (
      <Button variant="outline" className="justify-self-start" onClick={() => void refetch()}>
        {t('backend.retry')}
      </Button>
    );
  if (!required) return null;
  const answer = (enabled: boolean) =>
    void run(async () => {
      // A rejection here skips onDone, so the parent isn't told of an answer that wasn't kept, and
      // the question stays for another try.
      await answerAnalytics(enabled);
      onDone?.(enabled);
    });
  const question = (
    <UsageQuestion busy={busy} onAnswer={answer}>
      <FailureNote failure={failure} />
    </UsageQuestion>
  );
  if (compact) return question;
  return (
    <SettingsSection title={t('consent.title')} icon={<ChartNoAxesColumn />}>
      <div className="p-4">{question}</div>
    </SettingsSection>
  );
}
