/*
 * Switches dictation on or off and shows what went wrong if that fails. The settings decide
 * whether the switch can be used; a change is saved first, and then the queries that depend on it
 * are refreshed.
 */
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { engineStateKeys, queryKeys } from '#page/lib/api/query-keys.ts';
import { changeDictation, useDictationSettings } from '#page/lib/dictation/dictation-selection.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { FooterError } from '../families/footer-error.tsx';

/**
 * Names the row and labels the switch through aria-labelledby, so both uses must keep the same
 * value.
 */
const TITLE = 'dictation-enabled';
/**
 * The list of models hands the same keys to its selection, because choosing a model changes the
 * same settings.
 */
export const DICTATION_KEYS = [queryKeys.transcriptionReadiness, queryKeys.performanceProfile, ...engineStateKeys];

/** Whether there is dictation. */
export function DictationSwitch() {
  const { t } = useTranslation();
  const { data: settings } = useDictationSettings();
  const { run, busy, failure, dismiss } = useOneAction();

  const change = (enabled: boolean) =>
    run(async () => {
      await changeDictation({ enabled });
      // Must follow the change, or the queries could fetch the old state again. Waiting for them
      // keeps the action going until the active ones have been refetched.
      await Promise.all(DICTATION_KEYS.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
    });

  // It can always be switched off; on only when it would then work.
  const usable = settings?.engine_available && settings.models.some((m) => m.id === settings.model_id && m.installed);
  // If dictation is on and its model gets deleted, enabled is true and usable false: the switch
  // still works. Once off, it is disabled, and the description asks for a model if the engine can
  // run. Before the settings arrive, it shows as off and disabled.
  return (
    <>
      <SettingsRow
        id={TITLE}
        title={t('modelSettings.dictation_enabled')}
        description={
          settings?.engine_available && !settings.enabled && !usable && t('modelSettings.dictation_needs_model')
        }
      >
        <Switch
          aria-labelledby={TITLE}
          checked={settings?.enabled ?? false}
          disabled={busy || !(settings?.enabled || usable)}
          onCheckedChange={(enabled) => void change(enabled)}
        />
      </SettingsRow>
      <FooterError detail={failure?.reason ?? null} onDismiss={dismiss} />
    </>
  );
}
