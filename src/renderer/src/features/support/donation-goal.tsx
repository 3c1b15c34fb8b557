/*
 * Draws a progress bar and a sentence from the donation figures, first the bundled ones and then
 * the fetched ones. The amounts are formatted once and serve both the bar's label and the
 * sentence. A met goal gets a sentence of its own, and the number of sponsors is given to screen
 * readers only, when above 0.
 */
import { useQuery } from '@tanstack/react-query';
import { SignedText } from '#page/components/signed-text.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Progress, ProgressLabel } from '#page/components/ui/progress.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { BUNDLED_PROGRESS, formatMoney, isGoalMet, loadDonationProgress, progressPct } from './donation.ts';

const FRESH_MS = 60_000;
/** Stands in its sentence for the amount that is drawn large. */
const LARGE = '\ufffc';

/** How much of what the work costs in a month is there. */
export function DonationGoal() {
  const { t } = useTranslation();
  // An update time of 0 makes the bundled figures stale at once, so they are shown immediately and
  // still fetched anew. A failed fetch yields the bundled figures, so no error needs drawing.
  const { data: progress } = useQuery({
    queryKey: queryKeys.donationProgress,
    queryFn: ({ signal }) => loadDonationProgress(signal),
    initialData: BUNDLED_PROGRESS,
    initialDataUpdatedAt: 0,
    staleTime: FRESH_MS,
  });
  // Raised 10 of 200 gives 0.05 and so 5; anything beyond the goal stays at 100.
  const percent = Math.round(progressPct(progress) * 100);
  const [raised, goal] = [progress.raised, progress.goal].map((amount) => formatMoney(amount, progress.currency));
  // Splitting the translated sentence at the mark leaves the place of the amount to each language.
  const [before, after] = t('donate.goal.of', { raised: LARGE, goal: goal! }).split(LARGE);
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2.5">
      <Progress aria-label={t('donate.goal.aria', { raised: raised!, goal: goal! })} value={percent}>
        <ProgressLabel>{t('donate.goal.title')}</ProgressLabel>
        <Badge variant="secondary" className="tabular-nums">
          {inPercent(percent)}
        </Badge>
      </Progress>
      <p className="text-muted-foreground">
        {isGoalMet(progress) ? (
          <SignedText text={t('donate.goal.met', { raised: raised! })} />
        ) : (
          <>
            {before}
            <strong className="text-xl font-semibold text-foreground tabular-nums">{raised}</strong>
            {after}
          </>
        )}
      </p>
      {progress.sponsorCount > 0 && (
        <p className="sr-only">{t('donate.goal.social_proof', { count: progress.sponsorCount })}</p>
      )}
    </div>
  );
}
