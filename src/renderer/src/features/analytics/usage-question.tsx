/*
 * Shows the text of the usage question with its two answers and a link to the guide. It keeps no
 * state and saves nothing: the choice goes to onAnswer, and the caller decides where it is kept.
 * That lets the same question serve before setup and afterwards.
 */
import type { ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { ExternalLink } from '#page/components/external-link.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';

interface UsageQuestionProps {
  /** Beside what is always said. */
  note?: string;
  /**
   * Locks both answers while one is being saved, so a second click can't send the opposite.
   */
  busy?: boolean;
  onAnswer: (enabled: boolean) => void;
  /**
   * Placed below the text and the buttons; AnalyticsConsent puts its failure note here.
   */
  children?: ReactNode;
}

/** What would be sent, and the two answers, neither of which stands out. */
export function UsageQuestion({ note, busy = false, onAnswer, children }: UsageQuestionProps) {
  const { t } = useTranslation();
  return (
    <div className="grid gap-3 @3xl/workspace:grid-cols-[1fr_auto] @3xl/workspace:items-end @3xl/workspace:gap-x-6">
      <p className="max-w-3xl">
        {t('consent.body')}
        {note && ` ${note}`}
      </p>
      <div className="flex flex-wrap items-center gap-2">
        <Button variant="outline" disabled={busy} onClick={() => onAnswer(true)}>
          {t('consent.yes')}
        </Button>
        <Button variant="outline" disabled={busy} onClick={() => onAnswer(false)}>
          {t('consent.no')}
        </Button>
        <ExternalLink href={guideUrl('analytics')} variant="link">
          {t('consent.learn_more')}
        </ExternalLink>
      </div>
      {children}
    </div>
  );
}
