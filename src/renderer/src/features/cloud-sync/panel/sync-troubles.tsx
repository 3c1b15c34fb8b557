/*
 * Turns the sync status into callouts and notes, and renders nothing when there is no trouble. The
 * conditions are tested separately, so a full storage, being offline and a pending deletion can
 * show together, while `stopped` holds one reason at a time. Where the person can do something,
 * the callout has a button that sends the request through `act`.
 */
import { joinList } from '#page/i18n/joined.ts';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { storedSize } from '#page/lib/format/bytes.ts';
import type { CloudSyncStatus } from '#shared/wire/cloud-sync.ts';
import * as syncRoutes from '#shared/wire/routes/cloud-sync.ts';
import { settingName } from './shared-things.ts';
import type { SyncAct } from './use-sync-action.ts';

interface SyncTroublesProps {
  sync: CloudSyncStatus;
  busy: boolean;
  act: SyncAct;
}

/** Everything about sync that needs the person, or that they should know. */
export function SyncTroubles({ sync: { choices, usage, status }, busy, act }: SyncTroublesProps) {
  const { t } = useTranslation();
  const { stopped, storage_full: isFull, offline, pending_mass_delete: removals, conflicts } = status;
  // Only the last entry is shown. With no conflicts `last` and `keys` are undefined, and the note
  // is left out.
  const last = conflicts.at(-1);
  const keys = last?.keys.map((key) => {
    const name = settingName(key);
    // A key without a known name is shown as it is, so that the conflict is still reported.
    return name ? t(name) : key;
  });
  // Takes a function and not a promise, since the request may start only on the click and not
  // while rendering.
  const action = (label: string, ask: () => Promise<CloudSyncStatus>) => (
    <Button size="xs" variant="outline" disabled={busy} onClick={() => act(ask)}>
      {label}
    </Button>
  );
  // Setting up again after a revocation sends the choices from the status along with `new_device`,
  // so the person doesn't have to choose anew. A suspended account gets a message without a
  // button.
  return (
    <>
      {stopped === 'device_revoked' && (
        <Callout
          asRow
          tone="error"
          title={t('cloudsync.device_revoked')}
          actions={action(t('cloudsync.set_up_again'), () =>
            apiJson(syncRoutes.turnOn, { json: { choices, new_device: true } }),
          )}
        />
      )}
      {stopped === 'account_suspended' && <Callout asRow tone="error" title={t('cloudsync.account_suspended')} />}
      {isFull && (
        <Callout
          asRow
          tone="error"
          title={t('cloudsync.storage_full', {
            used: storedSize(usage.used_bytes),
            limit: storedSize(usage.limit_bytes),
          })}
        />
      )}
      {offline && <SettingsNote announced>{t('account.offline')}</SettingsNote>}
      {removals && (
        <Callout
          asRow
          role="alert"
          tone="warning"
          title={t('cloudsync.mass_delete', { count: removals.count })}
          actions={action(t('cloudsync.confirm_remove'), () => apiJson(syncRoutes.confirmDeletes))}
        />
      )}
      {keys && <SettingsNote announced>{t('cloudsync.conflict', { keys: joinList(keys) })}</SettingsNote>}
    </>
  );
}
