/*
 * Shows one switch for the compile setting, read from the backend and written back through
 * `useBackendSetting`. If the backend names the CPU as its device, a plain row with an explanation
 * takes the switch's place.
 */
import { Rocket } from 'lucide-react';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readAgain, useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { SwitchRow } from '#page/components/settings/switch-row.tsx';
import * as performanceRoutes from '#shared/wire/routes/performance.ts';

/** A way out for engines that don't start. */
export function CompileSetting() {
  const { t } = useTranslation();
  // The switch shows `enabled` as the backend reports it and sends the new value unchanged;
  // nothing is inverted on the way, in either direction.
  const setting = useBackendSetting(queryKeys.torchCompileDisabled, {
    read: (asked) => apiJson(performanceRoutes.uncompiled, asked),
    write: (json: { enabled: boolean }) => apiJson(performanceRoutes.switchUncompiled, { json }),
  });
  /** Only a backend that optimises models for a graphics card alone names the device. */
  const idle = setting.state?.device === 'cpu';
  // Before the first answer `idle` is false, so the switch is drawn but disabled, with no
  // description. With the device `cpu`, the restart note goes as well, as there is nothing to
  // change. A failure adds a retry below whichever row is shown.
  return (
    <SettingsSection title={t('settings.perf_title')} icon={<Rocket />}>
      {idle ? (
        <SettingsRow
          id="torch-compile"
          title={t('settings.perf_torch_compile')}
          description={t('settings.offload_after_generation_cpu')}
        />
      ) : (
        <SwitchRow
          id="torch-compile"
          title={t('settings.perf_torch_compile')}
          description={setting.state && t('settings.perf_torch_compile_note')}
          checked={setting.state?.enabled}
          disabled={!setting.state || setting.busy}
          onChange={(enabled) => setting.change({ enabled })}
        />
      )}
      {!idle && <SettingsNote>{t('settings.compute_device_restart')}</SettingsNote>}
      {setting.failed && <SettingsRetry reason={setting.failure?.reason} onRetry={() => readAgain(setting)} />}
    </SettingsSection>
  );
}
