/*
 * Shows whether the graphics card is in use, with the cards found, possible remedies and the state
 * of each engine. The report is fetched once the backend can be reached and passed through
 * `readGpuReport`, so that the components deal only with codes that have words. Above the report
 * stands an offer to turn on acceleration, which has its own hook and its own failures. The report
 * itself changes nothing; the offer's button is the only action here.
 */
import { joinList } from '#page/i18n/joined.ts';
import { useQuery } from '@tanstack/react-query';
import { Gpu, Zap } from 'lucide-react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { GpuOfferText } from '#page/components/models/gpu-offer-text.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useGpuOffer } from '#page/lib/engines/gpu-offer.ts';
import type { GpuReport } from '#shared/wire/performance.ts';
import * as performanceRoutes from '#shared/wire/routes/performance.ts';
import { readGpuReport } from './gpu-report.ts';

/** Whether the graphics card does the work, and if it doesn't, why and what helps. */
export function GpuAcceleration() {
  const { t } = useTranslation();
  // The key is the one that a choice of device invalidates, so this section follows such a change
  // without a reload.
  const { data, isError } = useQuery({
    queryKey: queryKeys.gpuReport,
    // Passing the signal on lets the query library abort a request whose result is no longer
    // wanted.
    queryFn: ({ signal }) => apiJson(performanceRoutes.gpuReport, { signal }),
    enabled: useBackendReachable(),
  });
  // Nothing is shown while loading, nor for an answer without a state. An error counts only if
  // there is no report: when a later fetch fails, the data from the earlier one is kept and goes
  // on being shown.
  if (!data?.state && !isError) return null;
  return (
    <SettingsSection title={t('settings.gpu_report_title')} icon={<Gpu />}>
      {data?.state ? <Report report={data} /> : <SettingsNote>{t('settings.gpu_report_unavailable')}</SettingsNote>}
    </SettingsSection>
  );
}

/**
 * Drawn only for a report that has a state. Remedies and engines each disappear if their list is
 * empty, whereas the summary row is always there and says so if no card was found.
 */
function Report({ report }: { report: GpuReport }) {
  const { t } = useTranslation();
  // The params fill the placeholders in the texts for the state and the remedies; each engine
  // brings its own. With 3 of 5 engines on the card, the list's label gets `gpu` 3 and `total` 5.
  // If even one engine is `unknown`, the label falls back to plain details, as the count would
  // then claim more than is known.
  const { state, params, cards, remedies, engines, onGpu } = readGpuReport(report);
  return (
    <>
      <GpuOfferRow />
      <SettingsRow
        id="gpu-report-summary"
        title={t('settings.gpu_report_summary')}
        description={t(`settings.gpu_report_state_${state}`, params)}
      >
        <span className="text-muted-foreground">{joinList(cards) || t('settings.gpu_report_no_gpu_found')}</span>
      </SettingsRow>
      {remedies.length > 0 && (
        <div className="px-4 py-3">
          <h3 className="font-medium">{t('settings.gpu_report_options')}</h3>
          <ul className="list-disc ps-4 text-xs text-muted-foreground">
            {remedies.map((remedy) => (
              <li key={remedy}>{t(`settings.gpu_report_option_${remedy}`, { ...params, defaultValue: remedy })}</li>
            ))}
          </ul>
        </div>
      )}
      {engines.length > 0 && (
        <div className="px-4 py-2">
          <Disclosure
            label={
              engines.some(({ code }) => code === 'unknown')
                ? t('common.details')
                : t('settings.gpu_report_engines', { gpu: onGpu, total: engines.length })
            }
          >
            <ul className="grid gap-1.5 py-2 text-xs">
              {engines.map(({ kind, id, name, code, params: facts }) => (
                <li key={`${kind}/${id}`} className="flex flex-wrap justify-between gap-x-4">
                  <span>
                    {name}{' '}
                    <span className="text-muted-foreground">
                      {t(`settings.gpu_report_kind_${kind}`, { defaultValue: kind })}
                    </span>
                  </span>
                  <span className="text-muted-foreground">
                    {code === 'unknown'
                      ? t('common.unknown')
                      : t(`settings.gpu_report_engine_${code}`, { ...facts, defaultValue: code })}
                  </span>
                </li>
              ))}
            </ul>
          </Disclosure>
        </div>
      )}
    </>
  );
}

/** The offer of the one-time notice, for whoever declined it or never saw it. */
function GpuOfferRow() {
  const { t } = useTranslation();
  // `problem` separates two outcomes: `licence` asks the user to deal with the licence and try
  // again, `failed` is a general error. The button stays in both cases, so the answer can be
  // repeated.
  const { status: offer, busy, problem, answer } = useGpuOffer();
  // No row without a status, for a machine that isn't eligible, or once the acceleration is
  // active. The row thus goes away by itself after an accepted offer has taken effect.
  if (!offer?.eligible || offer.active) return null;
  return (
    <SettingsRow
      id="gpu-offer"
      title={t('gpuOffer.title')}
      description={
        <>
          <GpuOfferText offer={offer} />
          {problem === 'licence' && (
            <output className="text-warning-foreground">{t('gpuOffer.licence_then_retry')}</output>
          )}
          {problem === 'failed' && (
            <p role="alert" className="text-destructive-foreground">
              {t('common.error')}
            </p>
          )}
        </>
      }
    >
      <Button variant="outline" disabled={busy} aria-busy={busy} onClick={() => void answer(true)}>
        <Zap aria-hidden />
        {t('gpuOffer.accept')}
      </Button>
    </SettingsRow>
  );
}
