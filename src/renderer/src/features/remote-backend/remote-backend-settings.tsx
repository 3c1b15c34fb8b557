/*
 * Lets somebody enter the address and key of a backend on another computer, try it, switch to it,
 * or return to the local one. Both fields feed `send`, which hands them to the host and shows its
 * verdict as a badge. Test, save and return share one `useOneAction`, so one blocks the others.
 * After a switch that worked the page is loaded anew.
 */
import { useQuery } from '@tanstack/react-query';
import { KeyRound, Server } from 'lucide-react';
import { useState } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { CodeInput } from '#page/components/ui/code-input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { mayStopWork } from '#page/lib/backend/stop-question.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { DEFAULT_BACKEND_PORT } from '#shared/config/app-config.ts';
import type { RemoteProbe } from '#shared/wire/backend.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';

/**
 * Names the running action, so the spinner appears on the button that was pressed while all of
 * them are disabled.
 */
type Action = 'test' | 'save' | 'local';

/**
 * Puts a verdict into words. A refused key and other HTTP errors share one text with the status in
 * it; if the host gives none, 401 stands in. So `http` with 503 shows 503, and `auth` without a
 * status shows 401. The remaining kinds are part of the text's key, so a new kind needs a text of
 * that name.
 */
function describeProbe(t: Translate, probe: RemoteProbe): string {
  if (probe.ok) return t('settings.remote_backend_probe_ok', { detail: probe.detail });
  const { kind, status } = probe;
  if (kind === 'invalid') return t('settings.remote_backend_invalid_url');
  if (kind === 'auth' || kind === 'http') return t('settings.remote_backend_error_http', { status: status ?? 401 });
  return t(`settings.remote_backend_error_${kind}`);
}

/** Speech from a backend on another computer. What is switched to has other voices and takes, so the page starts anew. */
export function RemoteBackendSettings({ reload = () => location.reload() }: { reload?: () => void }) {
  const { t } = useTranslation();
  const { data: connection } = useQuery({
    queryKey: queryKeys.backendConnection,
    // The assertion holds since the query is enabled only where there is a bridge.
    queryFn: () => getBridge()!.backend.getConnection(),
    enabled: getBridge() !== null,
  });
  // False also while the connection is still being read, or if that fails.
  const remote = connection?.remote === true;
  // Null means untouched, which differs from an emptied field.
  const [typed, setTyped] = useState<string | null>(null);
  const [apiKey, setApiKey] = useState('');
  const { run, busy, running } = useOneAction<Action>();
  const [probe, setProbe] = useState<RemoteProbe | null>(null);
  // Until something is typed the field shows the address in use. Someone connected to a remote
  // backend who clears the field has typed an empty string, and `??` keeps that, where `||` would
  // put the old address back.
  const url = typed ?? (remote ? connection.url : '');

  // Testing changes nothing, so it goes ahead without a question. Saving asks first only when
  // leaving the local backend, whose work would be cut short.
  async function send(action: 'test' | 'save') {
    const backend = getBridge()?.backend;
    // What another computer works on goes on there.
    if (!backend || (action === 'save' && !remote && !(await mayStopWork()))) return;
    // Taken before the key field is emptied below, so the request still carries the key.
    const input = { url: url.trim(), apiKey: apiKey.trim() };
    const failure = await run(async () => {
      setProbe(null);
      // The page keeps no key: the host makes a session of it.
      setApiKey('');
      const result = await (action === 'test' ? backend.testRemote(input) : backend.useRemote(input));
      setProbe(result);
      // A switch that was refused doesn't throw but comes back as a verdict with `ok` false: the
      // page stays, and the badge says why.
      if (action === 'save' && result.ok) reload();
    }, action);
    // Reached when the call itself failed and there is no verdict, so one is made up as a network
    // error. Busy means that this call never ran, and the badge belongs to the one that does.
    if (failure && failure !== 'busy') setProbe({ ok: false, kind: 'network', target: input.url });
  }
  /** Where it fails the connection stays as it was, as everyone can see. */
  const goLocal = () =>
    run(async () => {
      // Awaited before the reload, so a failure leaves the page as it is.
      await getBridge()?.backend.useLocal();
      reload();
    }, 'local');

  return (
    <div className="@container/settings">
      <SettingsSection title={t('settings.remote_backend_title')} icon={<Server />}>
        <SettingsRow
          id="remote-backend-url"
          title={t('settings.remote_backend_url')}
          description={t('settings.remote_backend_desc')}
        >
          <CodeInput
            className="w-64"
            aria-labelledby="remote-backend-url"
            placeholder={`http://studio.local:${DEFAULT_BACKEND_PORT}`}
            disabled={busy}
            value={url}
            onValueChange={(next) => {
              // A verdict holds only for the address and key it was given for, so a change to
              // either field takes the badge away.
              setTyped(next);
              setProbe(null);
            }}
          />
        </SettingsRow>
        <SettingsRow
          id="remote-backend-key"
          title={t('settings.remote_backend_key')}
          description={t('settings.remote_backend_key_placeholder')}
        >
          <KeyRound aria-hidden className="text-icon-muted" />
          <CodeInput
            secret
            className="w-58"
            aria-labelledby="remote-backend-key"
            disabled={busy}
            value={apiKey}
            onValueChange={(next) => {
              setApiKey(next);
              setProbe(null);
            }}
          />
        </SettingsRow>
        <div className="flex flex-wrap items-center gap-2 px-4 py-3">
          <Button variant="outline" size="sm" disabled={busy || !url.trim()} onClick={() => void send('test')}>
            {running === 'test' && <Spinner />}
            {t('settings.remote_backend_test')}
          </Button>
          <Button size="sm" disabled={busy || !url.trim()} onClick={() => void send('save')}>
            {running === 'save' && <Spinner />}
            {t('settings.remote_backend_save')}
          </Button>
          {remote && (
            <Button variant="ghost" size="sm" disabled={busy} onClick={() => void goLocal()}>
              {t('settings.remote_backend_use_local')}
            </Button>
          )}
          {probe && (
            <Badge
              role={probe.ok ? 'status' : 'alert'}
              variant={probe.ok ? 'secondary' : 'destructive'}
              className="h-auto min-h-5 shrink py-0.5 text-start whitespace-normal"
            >
              {probe.ok && <i aria-hidden className="size-1.5 rounded-full bg-success" />}
              {describeProbe(t, probe)}
            </Badge>
          )}
        </div>
      </SettingsSection>
    </div>
  );
}
