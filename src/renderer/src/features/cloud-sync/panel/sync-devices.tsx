/*
 * Shows the person's devices and offers to copy another one's choices or to remove it. Two sources
 * meet here: `sync` says whose choices can be taken over and which device this is, while a query
 * of its own polls the names, platforms and last activity. Both kinds of button go through `act`,
 * which has the status and the device list read again afterwards.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useQuery } from '@tanstack/react-query';
import { Laptop, Monitor } from 'lucide-react';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import type { CloudSyncStatus, SyncedDevice } from '#shared/wire/cloud-sync.ts';
import * as syncRoutes from '#shared/wire/routes/cloud-sync.ts';
import { SHOWN_MS } from '../sync-status.ts';
import { SyncGroup, SyncRow } from './sync-group.tsx';
import type { SyncAct } from './use-sync-action.ts';

interface SyncDevicesProps {
  sync: CloudSyncStatus;
  busy: boolean;
  act: SyncAct;
}

/** The person's devices: take over what another one shares, or remove it. */
export function SyncDevices({ sync, busy, act }: SyncDevicesProps) {
  const { t, i18n } = useTranslation();
  // The time of the last answer serves as "now", so the relative times stay the same across
  // renders and move on with each new answer.
  const { data, dataUpdatedAt: now } = useQuery({
    queryKey: queryKeys.cloudSyncDevices,
    queryFn: ({ signal }) => apiJson(syncRoutes.devices, { signal }),
    refetchInterval: SHOWN_MS,
    enabled: !sync.status.stopped,
  });
  // Empty until the first answer. Once sync has stopped the query no longer runs, but an earlier
  // answer stays in `data`, which is why the list below also checks for a revoked device.
  const devices = data?.devices ?? [];
  const metaOf = ({ os_version: version, platform, last_seen_at: seen }: SyncedDevice) => {
    const time = formatRelative(seen, i18n.language, now);
    // An empty version gives way to the platform, and without a time no phrase about activity is
    // built.
    return joinFacts([version || platform, time && t('cloudsync.last_active', { time })]);
  };
  // The buttons to take over choices don't wait for the device list: they use
  // `sync.other_devices`, and show the bare id until a device with that id is found.
  return (
    <>
      {sync.other_devices.length > 0 && (
        <div className="flex flex-wrap gap-2 px-4 py-3">
          {sync.other_devices.map(({ device_id: id }) => (
            <Button
              key={id}
              size="sm"
              variant="outline"
              disabled={busy}
              onClick={() => act(() => apiJson(syncRoutes.chooseLike, { path: { device: id } }))}
            >
              {t('cloudsync.use_choices_of', { device: devices.find((device) => device.id === id)?.name ?? id })}
            </Button>
          ))}
        </div>
      )}
      {devices.length > 0 && sync.status.stopped !== 'device_revoked' && (
        <SyncGroup id="cloud-sync-devices" title={t('cloudsync.devices')}>
          {devices.map((device) => {
            // Either sign is enough. This device gets a badge in place of the button to remove it.
            const isThis = device.current || device.id === sync.device_id;
            // Set on the name in the row, and used by the remove button as its description: the
            // buttons all read alike, so this tells a screen reader which device is meant.
            const id = `cloud-sync-device-${device.id}`;
            return (
              <SyncRow
                key={device.id}
                id={id}
                icon={device.platform === 'macos' ? Laptop : Monitor}
                name={device.name}
                badge={isThis && <Badge variant="secondary">{t('cloudsync.this_device')}</Badge>}
                meta={metaOf(device)}
              >
                {!isThis && (
                  <Button
                    size="xs"
                    variant="ghost"
                    aria-describedby={id}
                    disabled={busy}
                    onClick={() => act(() => apiJson(syncRoutes.revoke, { path: { id: device.id } }))}
                  >
                    {t('cloudsync.remove_device')}
                  </Button>
                )}
              </SyncRow>
            );
          })}
        </SyncGroup>
      )}
    </>
  );
}
