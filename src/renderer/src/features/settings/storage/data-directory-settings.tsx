/*
 * Shows the folder that holds the backend's data and, where a bridge exists and the backend is not
 * remote, a button for choosing another. Choosing moves nothing yet: it only puts a plan into
 * state, and the dialog mounted for that plan asks and then does the move. A refused choice ends
 * in a toast, and the list of other libraries is read again.
 */
import { FolderOpen } from 'lucide-react';
import { useState } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { useSystemInfo } from '#page/lib/backend/system-info.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { toast } from '#page/lib/toast.ts';
import type { RelocationPlan } from '#shared/wire/maintenance.ts';
import { FolderPath } from './folder-path.tsx';
import { MoveDialog } from './move-dialog.tsx';
import { relocationError } from './relocation-error.ts';

/** Where the backend keeps its data, and the way to another disk. */
export function DataDirectorySettings() {
  const { t } = useTranslation();
  const [choosing, setChoosing] = useState(false);
  // Null means that no dialog is open. The plan's authorization is also the key of the dialog, so
  // another plan mounts a new one that carries over no progress.
  const [plan, setPlan] = useState<RelocationPlan | null>(null);
  const { remote } = useBackendStatus();
  const maintenance = getBridge()?.maintenance;

  async function choose() {
    // A second click while the first choice is still open does nothing.
    if (choosing || !maintenance) return;
    setChoosing(true);
    try {
      setPlan(await maintenance.chooseDataDirectory());
    } catch (error) {
      toast.error(relocationError(t, error));
      // The folder may hold a library, which is offered now.
      void queryClient.invalidateQueries({ queryKey: queryKeys.otherLibraries });
    } finally {
      // Runs after a failure too; without it the button would stay disabled.
      setChoosing(false);
    }
  }

  return (
    <>
      <SettingsRow
        id="data-directory"
        title={t('settings.data_directory')}
        description={
          <>
            <p>{t('settings.data_directory_desc')}</p>
            <DataDirectoryPath />
            {remote && <p>{t('settings.data_move_error_local_only')}</p>}
          </>
        }
      >
        {maintenance && !remote && (
          <Button variant="outline" disabled={choosing} onClick={() => void choose()}>
            <FolderOpen aria-hidden />
            {t('settings.data_move_choose')}
          </Button>
        )}
      </SettingsRow>
      {plan && <MoveDialog key={plan.authorization} plan={plan} onClose={() => setPlan(null)} />}
    </>
  );
}

function DataDirectoryPath() {
  const { t } = useTranslation();
  const { data, isError } = useSystemInfo();
  // A known folder comes first, so it stays in view even when the query also reports an error.
  if (data?.data_dir) return <FolderPath path={data.data_dir} />;
  return <p>{t(isError ? 'common.unknown' : 'common.loading')}</p>;
}
