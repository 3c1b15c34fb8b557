/*
 * Opens the studio to a tailnet through Tailscale and closes it again. A status query tells
 * whether Tailscale is installed and running and may bring the address; the last successful enable
 * is kept beside it in `served`. The address decides what the button does and whether the link row
 * shows. Both actions check the answer, refetch the status and only then change `served`.
 */
import { useQuery } from '@tanstack/react-query';
import { Globe } from 'lucide-react';
import { useState } from 'react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import * as sharingRoutes from '#shared/wire/routes/sharing.ts';
import type { TailscaleResult } from '#shared/wire/sharing.ts';
import { LinkActions } from './link-actions.tsx';

/** The studio for the person's own devices, wherever these are. Only this computer's own backend can open it. */
export const TailscaleSettings = () => (useBackendStatus().remote ? null : <Tailscale />);

/**
 * Split off so that the status is never queried for a remote backend.
 */
function Tailscale() {
  const { t } = useTranslation();
  const status = useQuery({
    queryKey: queryKeys.tailscaleStatus,
    queryFn: ({ signal }) => apiJson(sharingRoutes.tailnet, { signal }),
  });
  // Until there is an answer both count as false. The spinner stands in for the controls during
  // that time, so the install link doesn't flash up.
  const { installed = false, running = false } = status.data ?? {};
  // What enabling answered, kept for its note and as a second source of the address. It lives only
  // as long as this component: after a remount the address has to come from the status, and the
  // note is gone.
  const [served, setServed] = useState<TailscaleResult>({});
  // The status wins. With a status that names no address, the one from enabling is used, so the
  // link can show all the same.
  const url = status.data?.url ?? served.url;
  const { run, busy, failure } = useOneRequest();

  const enable = () =>
    run(async () => {
      const result = await apiJson(sharingRoutes.enableTailnet);
      // Enabling counts only with an explicit `ok: true`; an empty answer or one without `ok` is a
      // failure.
      if (result?.ok !== true) throw new Error(result?.error || t('sharing.tailscale_enable_failed'));
      // Awaited so that the button stays busy until the new status is in. `refetch` doesn't reject
      // when the query fails, so a failed status can't turn a finished enable into a failure; it
      // shows through `status.isError` instead.
      await status.refetch();
      return () => setServed(result);
    });
  const disable = () =>
    run(async () => {
      const result = await apiJson(sharingRoutes.disableTailnet);
      // Looser than enabling: only an explicit `ok: false` is a failure, and an answer without
      // `ok` passes.
      if (result?.ok === false) throw new Error(result.error || t('sharing.tailscale_disable_failed'));
      await status.refetch();
      // Clearing this matters as much as the refetch: a leftover `served.url` would keep the link
      // up and the button on disable.
      return () => setServed({});
    });

  // `installed` is asked first, so `running` has no say without it. The result completes a
  // translation key, as in `sharing.tailscale_running`, so each of the three needs its text.
  const state = !installed ? 'absent' : running ? 'running' : 'not_logged_in';
  return (
    <SettingsSection title={t('sharing.tailscale_title')} icon={<Globe />}>
      <SettingsRow id="sharing-tailscale" title={t(`sharing.tailscale_${state}`)} description={t('sharing.help')}>
        {status.isPending ? (
          <Spinner aria-hidden={false} aria-label={t('common.loading')} />
        ) : installed ? (
          <Button variant="outline" disabled={busy} aria-busy={busy} onClick={url ? disable : enable}>
            {t(url ? 'sharing.tailscale_disable_btn' : 'sharing.tailscale_enable_btn')}
          </Button>
        ) : (
          <ExternalLink href={outsideAddresses.tailscale}>{t('sharing.tailscale_install')}</ExternalLink>
        )}
      </SettingsRow>
      {url && (
        <div className="grid gap-1 px-4 py-3">
          <div className="flex items-center">
            <bdi className="min-w-0 flex-1 font-mono text-xs wrap-anywhere">{url}</bdi>
            <LinkActions url={url} copyLabel={t('sharing.tailscale_copy')} openLabel={t('sharing.tailscale_open')} />
          </div>
          {served.note && <p className="text-xs text-muted-foreground">{served.note}</p>}
        </div>
      )}
      {(failure !== null || status.isError) && <Callout asRow tone="error" title={failure || t('common.error')} />}
    </SettingsSection>
  );
}
