/*
 * Offers one switch between room tone and silence for the pauses in speech. The mode comes from
 * the backend and is written back through the same setting, so the switch follows the stored state
 * and not the click. When the backend reports the mode as pinned by an environment variable, the
 * switch is locked and a note names that variable.
 */
import { AudioLines } from 'lucide-react';
import { useState } from 'react';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { SwitchRow } from '#page/components/settings/switch-row.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readAgain, useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import type { PauseFill } from '#shared/wire/pause-fill.ts';
import * as pauseFillRoutes from '#shared/wire/routes/pause-fill.ts';

/**
 * Only fills in the note's text; whether the mode is pinned is told by state.env_pinned.
 */
const VARIABLE = 'KESTRANE_PAUSE_FILL';

/** What is heard where nobody speaks. */
export function PauseFillSettings() {
  const { t } = useTranslation();
  const setting = useBackendSetting(queryKeys.pauseFill, {
    read: (asked) => apiJson(pauseFillRoutes.read, asked),
    write: (mode: PauseFill) => apiJson(pauseFillRoutes.change, { json: { mode } }),
  });
  const { state, busy, failure } = setting;
  // Remembers the last mode asked for, so that a retry after a failed write repeats that write.
  // Without a failure or an earlier attempt, the retry reads the setting again.
  const [attempted, setAttempted] = useState<PauseFill>();

  const save = (mode: PauseFill) => {
    setAttempted(mode);
    return setting.change(mode);
  };

  return (
    <SettingsSection title={t('pauseFill.title')} icon={<AudioLines />}>
      <SwitchRow
        id="pause-fill"
        title={t('pauseFill.room_tone')}
        description={t('pauseFill.room_tone_note')}
        checked={state?.mode === 'room_tone'}
        disabled={!state || busy || state.env_pinned}
        onChange={(enabled) => save(enabled ? 'room_tone' : 'silence')}
      />
      {state?.env_pinned && <SettingsNote>{t('pauseFill.env_pinned', { env: VARIABLE })}</SettingsNote>}
      {setting.failed && (
        <SettingsRetry
          reason={failure?.reason}
          onRetry={() => (failure && attempted ? save(attempted) : readAgain(setting))}
        />
      )}
    </SettingsSection>
  );
}
