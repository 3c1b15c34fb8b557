/*
 * Shows either the first setup of sync or its running state, depending on `enabled` in the status
 * polled from the backend. One `useSyncAction` serves all the parts below: they get `busy` and
 * `act`, while its failure is shown here, once, beneath them. An action's answer reaches the page
 * through the status query, so turning sync on in the setup form replaces that form with the
 * troubles, choices and devices.
 */
import { useState } from 'react';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { SyncChoices as Choices } from '#shared/wire/cloud-sync.ts';
import * as syncRoutes from '#shared/wire/routes/cloud-sync.ts';
import { SHOWN_MS, useSyncStatus } from '../sync-status.ts';
import { CHOICES } from './shared-things.ts';
import { SyncChoices } from './sync-choices.tsx';
import { SyncDevices } from './sync-devices.tsx';
import { SyncGroup, SyncRow } from './sync-group.tsx';
import { SyncTroubles } from './sync-troubles.tsx';
import { useSyncAction, type SyncAct } from './use-sync-action.ts';

/** What this device shares with the person's others, and how that goes. */
export function CloudSyncPanel({ account }: { account: string | null }) {
  const { t } = useTranslation();
  const { status: sync, isUnavailable } = useSyncStatus(account, SHOWN_MS);
  // `failure` is taken out so that the spread below passes just `busy` and `act`. As the parts
  // share them, a running action in one disables the controls of the others too.
  const { failure, ...action } = useSyncAction();
  if (isUnavailable) return <SettingsNote announced>{t('cloudsync.unavailable')}</SettingsNote>;
  // No status yet is not the same as sync being off: showing the setup form here would offer it to
  // a device that may already share.
  if (!sync) return null;
  return (
    <>
      {sync.enabled ? (
        <>
          <SyncTroubles sync={sync} {...action} />
          <SyncChoices sync={sync} {...action} />
          <SyncDevices sync={sync} {...action} />
        </>
      ) : (
        <SyncSetup {...action} />
      )}
      {failure && (
        <Callout asRow tone="error" title={t('common.error')}>
          {failure.reason}
        </Callout>
      )}
    </>
  );
}

/** Nothing is shared before somebody has said what. */
function SyncSetup({ busy, act }: { busy: boolean; act: SyncAct }) {
  const { t } = useTranslation();
  // Held here until the button sends them all at once. Switching favorites on first, for example,
  // sends settings true, shortcuts false and favorites true.
  const [choices, setChoices] = useState<Choices>({ settings: true, shortcuts: false, favorites: false });
  return (
    <>
      <SyncGroup id="cloud-sync-choices" title={t('cloudsync.choose')}>
        {CHOICES.map(({ choice, name, icon }) => (
          <SyncRow key={choice} id={`cloud-sync-${choice}`} icon={icon} name={t(name)}>
            <Switch
              aria-labelledby={`cloud-sync-${choice}`}
              checked={choices[choice]}
              disabled={busy}
              onCheckedChange={(isOn) => setChoices((before) => ({ ...before, [choice]: isOn }))}
            />
          </SyncRow>
        ))}
      </SyncGroup>
      <div className="px-4 py-3">
        <Button
          disabled={busy}
          aria-busy={busy}
          onClick={() => act(() => apiJson(syncRoutes.turnOn, { json: { choices } }))}
        >
          {t('cloudsync.turn_on')}
        </Button>
      </div>
    </>
  );
}
