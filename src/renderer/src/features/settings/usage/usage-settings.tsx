/*
 * Shows the usage figures that the local backend counts: totals first, then bars by mode and by
 * language. UsageSettings chooses between Summary and, for a remote backend, the offer to switch
 * back. Summary settles failure, loading and an empty count in turn before it formats anything,
 * then turns the raw names into labels for Bars.
 */
import { languageEntry } from '#page/lib/languages/name-languages.ts';
import { useQuery } from '@tanstack/react-query';
import { ChartNoAxesColumn, Shield, ShieldCheck } from 'lucide-react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Figure, Figures } from '#page/components/figures.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { formatLength } from '#page/lib/format/seconds.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable, useBackendStatus } from '#page/lib/backend/status.ts';
import { dateFormat } from '#page/lib/format/formatters.ts';
import * as statsRoutes from '#shared/wire/routes/stats.ts';
import { Bars } from './bars.tsx';
import { UseLocalBackend } from './use-local-backend.tsx';

/** Where each kind of take is made; a newer backend may know more. */
const MODES = new Map<string, PlainKey>([
  ['clone', 'clone.title'],
  ['design', 'designWorkspace.title'],
  ['convert', 'player.kind_convert'],
  ['effect', 'sfx.title'],
]);

/** What somebody has made, as the backend of this computer counts it. */
export function UsageSettings() {
  const { t } = useTranslation();
  // Besides choosing the content, this hides the privacy line for a remote backend. Summary is not
  // mounted then, so its query does not run.
  const { remote } = useBackendStatus();
  return (
    <SettingsSection title={t('settings.usage')} icon={<ChartNoAxesColumn />}>
      <SettingsRow
        id="usage-overview"
        title={t('settings.usage')}
        titleHidden
        className="flex items-center justify-between"
        description={
          <>
            <p className="text-sm font-medium text-foreground">{t('settings.usage_desc')}</p>
            {!remote && (
              <p className="flex items-center gap-1 [&>svg]:size-3">
                <Shield aria-hidden />
                {t('settings.usage_privacy')}
              </p>
            )}
          </>
        }
      >
        <ShieldCheck aria-hidden className="text-icon-muted" />
      </SettingsRow>
      {remote ? <UseLocalBackend /> : <Summary />}
    </SettingsSection>
  );
}

function Summary() {
  const { t, i18n } = useTranslation();
  const { data, isPending, error, refetch } = useQuery({
    queryKey: queryKeys.usageSummary,
    // The signal lets the query cancel a request that is no longer needed.
    queryFn: ({ signal }) => apiJson(statsRoutes.usage, { signal }),
    enabled: useBackendReachable(),
  });
  // Comes before the data is used, so a failed refetch replaces figures that were already on
  // screen.
  if (error)
    return (
      <div className="p-3">
        <PipelineFailure fallback={describeError(error)} action={<RetryButton onClick={refetch} />} />
      </div>
    );
  // Past this line data is known to be there, which the code below relies on.
  if (isPending) return <SettingsRowsSkeleton label={t('common.loading')} />;
  // Takes alone decide: with none, the note appears even if other figures are above zero.
  if (data.takes === 0) return <SettingsNote>{t('settings.usage_empty')}</SettingsNote>;
  const numbers = new Intl.NumberFormat(i18n.language);
  const count = (value: number) => numbers.format(value);
  // first_at is in seconds and the formatter expects milliseconds, hence the factor of 1000. If it
  // is missing, there is no date to put in the hint.
  const since = data.first_at && dateFormat(i18n.language).format(data.first_at * 1000);
  const modes = (data.by_mode ?? []).map(({ name, ...row }) => {
    // A mode that the map does not know keeps the name the backend gave it, so it still gets a
    // bar.
    const title = MODES.get(name);
    return { name: title ? t(title) : name, ...row };
  });
  // Some programs ask for a language by its name, others by its code.
  const languages = new Map<string, number>();
  // Adds up entries that come out with the same label. If "English" with 3 takes and "en" with 2
  // both get one label, a single bar shows 5. This also keeps the names unique, as Bars needs them
  // for its keys.
  for (const { name, count: takes } of data.by_language ?? []) {
    const label = languageEntry(name, i18n.language);
    // A Map keeps the place of a label's first appearance, so a sum that grows does not move its
    // bar up.
    languages.set(label, (languages.get(label) ?? 0) + takes);
  }
  return (
    <>
      <Figures>
        <Figure
          value={count(data.takes)}
          label={t('settings.usage_takes')}
          hint={since && t('settings.usage_since', { date: since })}
        />
        <Figure
          value={formatLength(Number(data.audio_seconds) || 0, { decimals: 0 })}
          label={t('settings.usage_audio')}
        />
        <Figure value={count(data.voices)} label={t('settings.usage_voices')} />
        <Figure value={count(data.active_days)} label={t('settings.usage_active_days')} />
        {data.dubs > 0 && <Figure value={count(data.dubs)} label={t('settings.usage_dubs')} />}
        {data.starred > 0 && <Figure value={count(data.starred)} label={t('settings.usage_starred')} />}
      </Figures>
      <Bars title={t('settings.usage_by_mode')} rows={modes} />
      <Bars
        title={t('settings.usage_by_language')}
        rows={Array.from(languages, ([name, takes]) => ({ name, count: takes }))}
      />
    </>
  );
}
