/*
 * Shows the ports of backend and interface as plain text, and the share port as a field that can
 * be saved. `SharingPorts` reads the system information and passes the saved port to `SharePort`,
 * which keeps only what is being typed. A save goes to the backend's environment first and then
 * into the cached system information, from where it comes back as `saved`.
 */
import { Network } from 'lucide-react';
import { useState, type FormEvent } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { setBackendEnv } from '#page/lib/backend/set-env.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { useSystemInfo } from '#page/lib/backend/system-info.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import { toast } from '#page/lib/toast.ts';
import type { SystemInfo } from '#shared/wire/system-info.ts';
import { useShareState } from './share-state.ts';

/**
 * The bounds are inclusive. Ports below 1024 are the system ports, which many systems keep for
 * privileged processes; 65535 is the highest that 16 bits can hold.
 */
const LOWEST = 1024;
const HIGHEST = 65_535;

/** Where backend and interface listen, and where the shared studio will. */
export function SharingPorts() {
  const { t } = useTranslation();
  const { data: system } = useSystemInfo();
  const { remote } = useBackendStatus();
  // Nothing shows before the system information is there, nor for a backend on another computer.
  if (!system || remote) return null;
  const { backend_port: backendPort, ui_port: interfacePort } = system;
  return (
    <SettingsSection title={t('sharing.ports_title')} icon={<Network />}>
      <SettingsRow id="sharing-backend-port" title={t('sharing.backend_port')}>
        <span className="font-mono tabular-nums">{backendPort}</span>
      </SettingsRow>
      {typeof interfacePort === 'number' && (
        <SettingsRow id="sharing-ui-port" title={t('sharing.ui_port')}>
          <span className="font-mono tabular-nums">{interfacePort}</span>
        </SettingsRow>
      )}
      <SharePort saved={system.share_port_base} />
    </SettingsSection>
  );
}

function SharePort({ saved }: { saved: number | undefined }) {
  const { t } = useTranslation();
  // An unanswered state counts as not sharing, so the field is open until the answer says
  // otherwise.
  const sharing = useShareState().data?.enabled === true;
  /** Null while the field shows the saved one. */
  const [typed, setTyped] = useState<string | null>(null);
  const { run, busy, failure, fail, dismiss } = useOneRequest();
  // `Number(null)` and `Number('')` are both 0, so this value means something only together with
  // the check for typed text below.
  const port = Number(typed);
  // With 3900 saved, typing 3900 or 03900 is no change, while 3901 is. With nothing saved, any
  // number typed counts as one.
  const dirty = Boolean(typed?.trim()) && port !== saved;
  const locked = busy || sharing;

  function save(event: FormEvent) {
    event.preventDefault();
    // Enter in the field submits the form as well, so the button's condition has to be checked
    // here again.
    if (locked || !dirty) return;
    // The form is `noValidate`, so `min` and `max` on the field don't stop a submit and this line
    // keeps the range: 1024 and 65535 pass, 1023, 65536 and 4000.5 are refused before a request is
    // made.
    if (!Number.isInteger(port) || port < LOWEST || port > HIGHEST) return fail(t('sharing.port_error'));
    run(async () => {
      const { shadowed } = await setBackendEnv('KESTRANE_SHARE_PORT', String(port));
      // A shadowed value was sent but doesn't take effect. Throwing skips the function below, so
      // neither the cached port nor the success message claims otherwise.
      if (shadowed) throw new Error(t('settings.generate_timeout_shadowed_note'));
      // `typed` needs no reset: once the cache holds the new port, `saved` equals it and the field
      // is no longer dirty.
      return () => {
        void keepAnswer<SystemInfo>(queryKeys.systemInfo, (info) => info && { ...info, share_port_base: port });
        toast.success(t('sharing.port_saved'));
      };
    });
  }

  return (
    <>
      <SettingsRow id="sharing-share-port" title={t('sharing.lan_share_port')} description={t('sharing.ports_note')}>
        <form noValidate className="flex gap-2" onSubmit={save}>
          <Input
            type="number"
            className="w-28 tabular-nums"
            aria-label={t('sharing.lan_share_port')}
            aria-invalid={failure !== null}
            min={LOWEST}
            max={HIGHEST}
            disabled={sharing}
            readOnly={busy}
            value={typed ?? String(saved ?? '')}
            onBlur={() => typed === '' && setTyped(null)}
            onValueChange={(next) => {
              // Any edit takes the old error away, since it was about the former text. An emptied
              // field stays empty while it has the focus, and shows the saved port again on blur.
              setTyped(next);
              dismiss();
            }}
          />
          <Button type="submit" variant="outline" disabled={locked || !dirty} focusableWhenDisabled aria-busy={busy}>
            {t(busy ? 'common.saving' : 'common.save')}
          </Button>
        </form>
      </SettingsRow>
      {failure !== null && <Callout asRow tone="error" title={failure} />}
    </>
  );
}
