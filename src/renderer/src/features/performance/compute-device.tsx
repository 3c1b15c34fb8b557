/*
 * Lets the user choose the kind of device for the engines and, where it matters, the graphics
 * card. These are two independent backend settings, each with its own state, busy flag and
 * failure, and both are written by the same `choose` function. Every choice also refreshes the
 * report on the graphics card, which other parts of the page read. The notes at the end tell why a
 * control is locked, why a choice has no effect, or that a restart is needed.
 */
import { Cpu } from 'lucide-react';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { SearchableSelect } from '#page/components/ui/searchable-select.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readAgain, useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import * as performanceRoutes from '#shared/wire/routes/performance.ts';

/** What the engines run on, and on which card where there are several. */
export function ComputeDevice() {
  const { t } = useTranslation();
  // The family of devices, such as `auto` or `cpu`. What is chosen (`value`) and what is in use
  // (`effective_family`) are separate fields, and the page shows both.
  const device = useBackendSetting(queryKeys.computeDevice, {
    read: (asked) => apiJson(performanceRoutes.device, asked),
    write: (json: { value: string }) => apiJson(performanceRoutes.chooseDevice, { json }),
  });
  // The single card, stored apart from the family, so changing one leaves the other's request
  // alone.
  const card = useBackendSetting(queryKeys.cudaDevice, {
    read: (asked) => apiJson(performanceRoutes.card, asked),
    write: (json: { value: string }) => apiJson(performanceRoutes.chooseCard, { json }),
  });
  const { state } = device;

  // Asks only for `change`, which both settings offer with the same `{ value }` body.
  async function choose(setting: Pick<typeof card, 'change'>, value: string) {
    // The write has to finish first: a report fetched earlier could still describe the former
    // device.
    await setting.change({ value });
    // The report tells what is in use, and why.
    await queryClient.invalidateQueries({ queryKey: queryKeys.gpuReport });
  }

  // A family that the translations don't know appears under its raw name instead of a missing key.
  const nameOf = (family: string) =>
    family === 'auto'
      ? t('settings.compute_device_auto')
      : t(`settings.device_family_${family}`, { defaultValue: family });
  // `auto` always comes first, and the set drops a second one if the backend lists it too: `auto`,
  // `cpu` stays at two choices, not three.
  const choices = [...new Set(['auto', ...(state?.available_families ?? [])])];
  const cards = card.state?.devices ?? [];
  const cardChosen = card.state?.value ?? 'auto';
  // True only once the state is loaded, with one card at most and the choice on `auto`. Two cards
  // show the row, and so does a single card with the choice on `disabled`, since otherwise there
  // would be no way back. While loading, the row shows with its select disabled.
  const nothingToChoose = card.state && cards.length <= 1 && cardChosen === 'auto';
  // `disabled` is listed only while it is the current value, so that the select has a label for
  // it. After another choice is in effect, it is no longer offered.
  const cardChoices = [
    { value: 'auto', label: t('settings.compute_device_auto') },
    ...(cardChosen === 'disabled' ? [{ value: 'disabled', label: t('supportPlans.disabled') }] : []),
    ...cards.map(({ value, index, name }) => ({
      value,
      label: `${t('settings.device_family_gpu')} ${index} — ${name}`,
    })),
  ];

  // Pressing the family that is already chosen empties the toggle group's value; the check for a
  // value ignores that, so no empty choice is sent. Both controls are locked while the environment
  // pins their setting. One retry reads both settings again, and if both failed, the device's
  // reason is the one shown.
  return (
    <SettingsSection title={t('settings.compute_device_title')} icon={<Cpu />}>
      <SettingsRow
        id="compute-device"
        title={t('settings.compute_device')}
        description={t('settings.compute_device_desc')}
      >
        <ToggleGroup
          variant="segmented"
          aria-labelledby="compute-device"
          disabled={!state || device.busy || state.env_pinned === true}
          value={state ? [state.value] : []}
          onValueChange={([value]) => value && void choose(device, value)}
        >
          {choices.map((family) => (
            <ToggleGroupItem key={family} value={family}>
              {nameOf(family)}
            </ToggleGroupItem>
          ))}
        </ToggleGroup>
      </SettingsRow>
      <SettingsRow id="compute-active" title={t('settings.llmp_active_badge')}>
        {state ? nameOf(state.effective_family) : t('common.loading')}
      </SettingsRow>
      {!nothingToChoose && (
        <SettingsRow
          id="cuda-device"
          title={t('settings.device_family_cuda')}
          description={t('settings.compute_device_restart')}
        >
          <SearchableSelect
            ariaLabel={t('settings.device_family_cuda')}
            value={cardChosen}
            options={cardChoices}
            disabled={!card.state || card.busy || card.state.env_pinned === true}
            onChange={(value) => void choose(card, value)}
            menuPortal
          />
        </SettingsRow>
      )}
      {state?.env_pinned && <SettingsNote>{t('settings.compute_device_env_pinned')}</SettingsNote>}
      {state?.override_ignored && <SettingsNote>{t('settings.compute_device_ignored')}</SettingsNote>}
      {state?.restart_required && <SettingsNote announced>{t('settings.compute_device_restart')}</SettingsNote>}
      {card.state?.env_pinned && <SettingsNote>{t('settings.generate_timeout_shadowed_note')}</SettingsNote>}
      {card.state?.restart_required && <SettingsNote announced>{t('settings.compute_device_restart')}</SettingsNote>}
      {(device.failed || card.failed) && (
        <SettingsRetry reason={(device.failure ?? card.failure)?.reason} onRetry={() => readAgain(device, card)} />
      )}
    </SettingsSection>
  );
}
