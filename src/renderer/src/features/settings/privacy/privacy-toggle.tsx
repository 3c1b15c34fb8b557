/*
 * Two switches, for the watermark and for analytics, share one private component that draws the
 * row, runs the change and offers a retry. The exported wrappers read their own query and pass its
 * fields on as available and enabled, together with the function that saves. A change goes through
 * useOneAction, whose busy flag locks the switch and whose failure shows below it, as does a
 * failed read.
 */
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SwitchRow } from '#page/components/settings/switch-row.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readAgain } from '#page/lib/api/backend-setting.ts';
import { answerAnalytics, useAnalyticsConsent } from '#page/lib/analytics-consent.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { setWatermark, useWatermark } from './watermark.ts';

interface PrivacyToggleProps {
  /**
   * Also forms the id and the translation keys of the row: 'watermark' gives privacy-watermark and
   * privacy.watermark_title.
   */
  kind: 'watermark' | 'analytics';
  /** Unknown until the backend has told. */
  available: boolean | undefined;
  enabled: boolean | undefined;
  failed: boolean;
  onChange: (enabled: boolean) => Promise<unknown>;
  refetch: () => Promise<{ isSuccess: boolean }>;
}

/** A switch that goes away where the backend has nothing to switch. */
function PrivacyToggle({ kind, available, enabled, failed, onChange, refetch }: PrivacyToggleProps) {
  const { t } = useTranslation();
  const { run, busy, failure, dismiss } = useOneAction();
  // Undefined must not end here: the row then stays, disabled, and a failed first read can still
  // show its retry.
  if (available === false) return null;
  return (
    <>
      <SwitchRow
        id={`privacy-${kind}`}
        title={t(`privacy.${kind}_title`)}
        description={t(`privacy.${kind}_subtitle`)}
        checked={enabled}
        disabled={busy || available === undefined}
        onChange={(next) => run(() => onChange(next))}
      />
      {(failure || failed) && (
        <SettingsRetry reason={failure?.reason} onRetry={() => readAgain({ refetch, dismiss })} />
      )}
    </>
  );
}

export function WatermarkToggle() {
  const { data, isError, refetch } = useWatermark();
  return (
    <PrivacyToggle
      kind="watermark"
      available={data?.audioseal_available}
      enabled={data?.invisible_enabled}
      failed={isError}
      onChange={setWatermark}
      refetch={refetch}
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
      refetch={refetch}
    />
  );
}
