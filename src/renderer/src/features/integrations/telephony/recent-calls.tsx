import type { TwilioState } from '#shared/wire/telephony.ts';
import { SectionLabel } from '#page/components/section-label.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { textOr } from '#page/i18n/text-or.ts';
import { shortMomentFormat } from '#page/lib/format/formatters.ts';

/** Who has called, and how it went. */
export function RecentCalls({ calls: { active, max_concurrent, recent } }: { calls: TwilioState['calls'] }) {
  const { t, i18n } = useTranslation();
  const format = shortMomentFormat(i18n.language);
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-2">
      <div className="flex flex-wrap items-baseline justify-between gap-x-3">
        <SectionLabel>{t('twilioIntegration.recentCalls')}</SectionLabel>
        <span className="text-xs text-muted-foreground tabular-nums">
          {t('twilioIntegration.activeCalls', { active, max: max_concurrent })}
        </span>
      </div>
      {recent.length === 0 ? (
        <p className="text-muted-foreground">{t('twilioIntegration.noCalls')}</p>
      ) : (
        <ul className="divide-y">
          {recent.map(({ started_at, call, outcome, audio_seconds }, index) => (
            // Two can come in the same second, and nothing else tells them apart.
            // oxlint-disable-next-line react/no-array-index-key
            <li key={`${started_at} ${index}`} className="py-1.5">
              <p className="text-xs text-muted-foreground tabular-nums">
                {format.format(started_at * 1000)} · <bdi>{call}</bdi>
              </p>
              <p className="flex flex-wrap justify-between gap-x-3">
                {textOr(t, `twilioIntegration.outcome_${outcome}`, t('twilioIntegration.outcome_error'))}
                <span className="text-muted-foreground tabular-nums">
                  {t('twilioIntegration.audioSeconds', { seconds: audio_seconds })}
                </span>
              </p>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
