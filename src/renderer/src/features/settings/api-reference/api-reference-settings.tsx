/*
 * Fetches the backend's description of its interface, reduces it with ownDescription and hands it
 * to a viewer that is loaded on demand. A bar above shows the backend's stage and base address,
 * with tools to refresh, to copy the description's address and to open it. One query feeds the
 * whole page, so the refresh tool and the retry button restart the same request and are both
 * disabled while it runs.
 */
import { useQuery } from '@tanstack/react-query';
import { CircleCheck, Copy, ExternalLink, RefreshCw } from 'lucide-react';
import { BarTool } from '#page/components/settings/bar-tool.tsx';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { absoluteApiBase } from '#page/lib/api/urls.ts';
import { isBackendReachable } from '#page/lib/backend/stage.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { cn } from '#page/lib/cn.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { toast } from '#page/lib/toast.ts';
import { openWebLink } from '#page/lib/web-link.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as descriptionRoutes from '#shared/wire/routes/api-description.ts';
import { LoadingReference } from './loading-reference.tsx';
import { ownDescription } from './own-description.ts';
import { joinSentences } from '#shared/utils/join-sentences.ts';

/**
 * For one minute after an answer, mounting this page again uses the cached description. An
 * explicit refetch does not wait for that.
 */
const FRESH_MS = 60_000;

/**
 * The import runs only once a viewer is to be drawn, so the viewer's library is not loaded along
 * with the settings.
 */
const Viewer = retryableLazy<{ spec: Record<string, unknown>; server: string }>(
  () => import('./api-reference-viewer.tsx'),
  <LoadingReference />,
);

/** What other programs can ask of the speech backend, to read and to try. */
export function ApiReferenceSettings() {
  const { t } = useTranslation();
  const { stage, port, baseUrl } = useBackendStatus();
  // Trailing slashes go, because the route's path is appended directly below. An empty base falls
  // back to the page's own origin.
  const base = baseUrl.replace(/\/+$/, '') || location.origin;
  const address = `${base}${addressOf(descriptionRoutes.read)}`;
  // Samples are for other programs, which don't know the page's own way.
  const server = baseUrl ? base : absoluteApiBase();
  // The address is part of the key, so a backend at another address gets its own cache entry
  // instead of the former one's description.
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: queryKeys.apiDescription(address),
    // The reduction happens before caching, so whoever reads this entry gets the reduced
    // description. The signal lets the query library cancel the request when its result is no
    // longer wanted.
    queryFn: async ({ signal }) => ownDescription(await apiJson(descriptionRoutes.read, { signal }), server),
    staleTime: FRESH_MS,
  });

  // Both outcomes are handled in the one then call, so a refused clipboard ends in a message and
  // not in an unhandled rejection.
  const copy = () =>
    void navigator.clipboard.writeText(address).then(
      () => toast.success(t('openapi.copied')),
      () => toast.error(t('openapi.copy_failed')),
    );
  const open = () => void openWebLink(address).catch((failure: unknown) => toast.error(describeError(failure)));

  // The error is tested before the data: when a refetch fails, the query still holds the earlier
  // description, yet the message takes the viewer's place until a request succeeds.
  return (
    <div className="@container/bar flex min-h-0 flex-1 flex-col">
      <div className="flex flex-wrap items-center gap-2 border-b px-(--margin) py-3">
        <CircleCheck aria-hidden className={isBackendReachable(stage) ? 'text-success' : 'text-icon-muted'} />
        <span>{t(`backend.${stage}`, { port })}</span>
        <code title={address} className="min-w-0 truncate rounded-md bg-muted px-1.5 py-0.5 text-xs">
          {base}
        </code>
        <div className="ms-auto flex items-center gap-1">
          <BarTool
            label={t('common.refresh')}
            icon={<RefreshCw className={cn(isFetching && 'animate-spin')} />}
            disabled={isFetching}
            onClick={() => void refetch()}
          />
          <BarTool label={t('openapi.copy_url')} icon={<Copy />} onClick={copy} />
          <BarTool label={t('openapi.open_raw')} icon={<ExternalLink />} onClick={open} />
        </div>
      </div>
      {error ? (
        <SettingsActionError
          className="m-(--margin)"
          title={t('openapi.unreachable_title')}
          detail={joinSentences([t('openapi.unreachable_body', { url: address }), describeError(error)])}
          action={
            <Button size="xs" variant="outline" disabled={isFetching} onClick={() => void refetch()}>
              <RefreshCw aria-hidden />
              {t('common.retry')}
            </Button>
          }
        />
      ) : data ? (
        <Viewer spec={data} server={server} />
      ) : (
        <LoadingReference />
      )}
    </div>
  );
}
