import { useState } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { engineStateKeys, queryKeys } from '#page/lib/api/query-keys.ts';
import { changeDictation, useDictationSettings } from '#page/lib/dictation/dictation-selection.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import { ReadError } from '../families/catalogue-error.tsx';
import { FamilyList } from '../families/family-list.tsx';
import { FooterError } from '../families/footer-error.tsx';
import { useSelection } from '../families/use-selection.ts';
import { useModelOps } from '../rows/use-model-ops.tsx';
import { dictationItems } from './dictation-items.tsx';

const DICTATION_KEYS = [queryKeys.transcriptionReadiness, queryKeys.performanceProfile, ...engineStateKeys];

const Icon = familyIcons.dictation;
const SWITCH_TITLE = 'dictation-enabled';

function useDictationSwitch() {
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);

  async function change(enabled: boolean) {
    setBusy(true);
    setFailure(null);
    try {
      await changeDictation({ enabled });
      await Promise.all(DICTATION_KEYS.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
    } catch (error) {
      setFailure(describeError(error));
    } finally {
      setBusy(false);
    }
  }

  return { busy, failure, clearFailure: () => setFailure(null), change };
}

/** Whether there is dictation, and the model that writes it down. */
export function DictationList() {
  const { t } = useTranslation();
  const { data: settings, error, isError, refetch } = useDictationSettings();
  const { data: catalogue } = useModelCatalogue();
  const ops = useModelOps();
  const selection = useSelection(DICTATION_KEYS);
  const toggle = useDictationSwitch();

  // It can always be switched off; on only when it would then work.
  const usable = settings?.engine_available && settings.models.some((m) => m.id === settings.model_id && m.installed);
  const choose = (id: string) =>
    selection.run(async () => {
      await changeDictation({ model_id: id, enabled: true });
      return { active: id };
    });
  return (
    <>
      <FamilyList
        title={t('engineSidebar.dictation')}
        icon={<Icon />}
        header={
          <SettingsRow
            id={SWITCH_TITLE}
            title={t('modelSettings.dictation_enabled')}
            description={
              settings?.engine_available && !settings.enabled && !usable && t('modelSettings.dictation_needs_model')
            }
          >
            <Switch
              aria-labelledby={SWITCH_TITLE}
              checked={settings?.enabled ?? false}
              disabled={toggle.busy || !(settings?.enabled || usable)}
              onCheckedChange={(enabled) => void toggle.change(enabled)}
            />
          </SettingsRow>
        }
        items={
          settings &&
          dictationItems({
            settings,
            catalogue: catalogue?.models,
            ops,
            busy: selection.busy,
            select: (id) => void choose(id),
            t,
          })
        }
        error={isError && <ReadError error={error} onRetry={refetch} />}
        footer={
          <FooterError
            detail={selection.failed ?? toggle.failure}
            onDismiss={() => {
              selection.clearFailure();
              toggle.clearFailure();
            }}
          />
        }
      />
      {ops.confirmDialog}
    </>
  );
}
