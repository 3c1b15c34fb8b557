import { useQuery } from '@tanstack/react-query';
import { AudioLines } from 'lucide-react';
import { useState } from 'react';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { SwitchRow } from '#page/components/settings/switch-row.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { PauseFill } from '#shared/wire/pause-fill.ts';
import * as pauseFillRoutes from '#shared/wire/routes/pause-fill.ts';

const VARIABLE = 'KESTRANE_PAUSE_FILL';

/** What is heard where nobody speaks. */
export function PauseFillSettings() {
  const { t } = useTranslation();
  const { data, isError, refetch } = useQuery({
    queryKey: queryKeys.pauseFill,
    queryFn: ({ signal }) => apiJson(pauseFillRoutes.read, { signal }),
    enabled: useBackendReachable(),
  });
  const [attempted, setAttempted] = useState<PauseFill>();
  const { run, busy, failure } = useOneAction();

  const save = (mode: PauseFill) => {
    setAttempted(mode);
    return run(async () => {
      const changed = await apiJson(pauseFillRoutes.change, { json: { mode } });
      queryClient.setQueryData(queryKeys.pauseFill, changed);
    });
  };

  return (
    <SettingsSection title={t('pauseFill.title')} icon={<AudioLines />}>
      <SwitchRow
        id="pause-fill"
        title={t('pauseFill.room_tone')}
        description={t('pauseFill.room_tone_note')}
        checked={data?.mode === 'room_tone'}
        disabled={!data || busy || data.env_pinned}
        onChange={(enabled) => save(enabled ? 'room_tone' : 'silence')}
      />
      {data?.env_pinned && <SettingsNote>{t('pauseFill.env_pinned', { env: VARIABLE })}</SettingsNote>}
      {(failure || isError) && (
        <SettingsRetry reason={failure?.reason} onRetry={() => (failure && attempted ? save(attempted) : refetch())} />
      )}
    </SettingsSection>
  );
}
