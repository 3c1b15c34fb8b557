import { useQuery } from '@tanstack/react-query';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SwitchRow } from '#page/components/settings/switch-row.tsx';
import { useSettingsAction } from '#page/components/settings/use-settings-action.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { answerAnalytics, useAnalyticsConsent } from '#page/lib/analytics-consent.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';

interface PrivacyToggleProps {
  kind: 'watermark' | 'analytics';
  /** Unknown until the backend has told. */
  available: boolean | undefined;
  enabled: boolean | undefined;
  failed: boolean;
  onChange: (enabled: boolean) => Promise<unknown>;
  onRetry: () => unknown;
}

/** A switch that goes away where the backend has nothing to switch. */
function PrivacyToggle({ kind, available, enabled, failed, onChange, onRetry }: PrivacyToggleProps) {
  const { t } = useTranslation();
  const { run, busy, error, clearError } = useSettingsAction();
  if (available === false) return null;
  const retry = () => {
    clearError();
    return onRetry();
  };
  return (
    <>
      <SwitchRow
        id={`privacy-${kind}`}
        title={t(`privacy.${kind}_title`)}
        description={t(`privacy.${kind}_subtitle`)}
        checked={enabled}
        disabled={busy || available === undefined}
        onChange={(next) => run(() => onChange(next), false)}
      />
      {(error || failed) && <SettingsRetry onRetry={retry} />}
    </>
  );
}

interface Watermark {
  audioseal_available: boolean;
  invisible_enabled: boolean;
}

async function setWatermark(enabled: boolean): Promise<void> {
  const changed = await apiJson<Partial<Watermark>>(`/watermark/settings?invisible=${enabled}`, { method: 'POST' });
  queryClient.setQueryData<Watermark>(queryKeys.watermark, (known) => known && { ...known, ...changed });
}

export function WatermarkToggle() {
  const { data, isError, refetch } = useQuery({
    queryKey: queryKeys.watermark,
    queryFn: ({ signal }) => apiJson<Watermark>('/watermark/status', { signal }),
    enabled: useBackendReachable(),
  });
  return (
    <PrivacyToggle
      kind="watermark"
      available={data?.audioseal_available}
      enabled={data?.invisible_enabled}
      failed={isError}
      onChange={setWatermark}
      onRetry={refetch}
    />
  );
}

export function AnalyticsToggle() {
  const { data, isError, refetch } = useAnalyticsConsent();
  return (
    <PrivacyToggle
      kind="analytics"
      available={data?.available}
      enabled={data?.opted_in}
      failed={isError}
      onChange={answerAnalytics}
      onRetry={refetch}
    />
  );
}
