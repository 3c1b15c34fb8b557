/*
 * Picks the model installs worth showing, offers cancel, retry and dismiss for them, and draws
 * them as a list. Each job gets a name and a view, then stays if its stage is active, or if it
 * failed and that failure wasn't dismissed. The list takes the hook's whole result as its props,
 * so a caller can hold the state itself and also use the count of active installs.
 */
import { useQueryClient } from '@tanstack/react-query';
import { Download } from 'lucide-react';
import { useState } from 'react';
import { InstallProgress } from '#page/components/models/install-progress.tsx';
import { toast } from '#page/lib/toast.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { requestModelInstall, requestModelInstallCancel, useModelInstallJobs } from '#page/lib/models/install-jobs.ts';
import { ACTIVE_INSTALL_STAGES, describeInstall } from '#page/lib/models/install-view.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';

/** The downloads that run, wherever they were started, and those that failed until they are dismissed. */
export function useDownloadActivity() {
  const client = useQueryClient();
  const { data: jobs = [] } = useModelInstallJobs();
  // Names only: nobody asks for the whole catalogue just for them.
  const { data: catalogue } = useModelCatalogue({ enabled: false });
  // This lives in the component that calls the hook: a dismissal is forgotten when that unmounts,
  // and another caller doesn't see it.
  const [dismissed, setDismissed] = useState<ReadonlySet<string>>(new Set());
  const [pending, setPending] = useState<string | null>(null);

  // The name falls back from the catalogue's label to the last part of the id, so
  // "studio/voice-small" shows as "voice-small". Because of || an empty label, or the empty part
  // after a closing slash, also moves on to the next choice.
  const items = jobs
    .map((job) => {
      const { repo_id: repoId, failed_at } = job;
      const known = catalogue?.models.find(({ repo_id }) => repo_id === repoId);
      return {
        repoId,
        name: known?.label || repoId.split('/').at(-1) || repoId,
        view: describeInstall(job),
        // The next failure of the same model is news again.
        key: `${repoId}:${failed_at ?? ''}`,
      };
    })
    .filter(
      ({ view, key }) => ACTIVE_INSTALL_STAGES.has(view.stage) || (view.stage === 'failed' && !dismissed.has(key)),
    );

  // Wraps a request so that its failure ends as a toast and not as a rejection, which lets the
  // buttons drop the promise. Success or not, the row stops being busy and the jobs are marked
  // stale.
  const ask = (request: (repoId: string) => Promise<unknown>) => async (repoId: string) => {
    setPending(repoId);
    try {
      await request(repoId);
    } catch (error) {
      toast.error(describeError(error));
    } finally {
      setPending(null);
      client.invalidateQueries({ queryKey: queryKeys.modelInstallJobs }).catch(() => undefined);
    }
  };
  return {
    items,
    active: items.filter(({ view }) => view.stage !== 'failed').length,
    pending,
    cancel: ask(requestModelInstallCancel),
    retry: ask(requestModelInstall),
    // The set is copied because React compares state by reference and could skip the render if the
    // same set were changed in place.
    dismiss: (key: string) => setDismissed(new Set(dismissed).add(key)),
  };
}

type DownloadActivity = ReturnType<typeof useDownloadActivity>;

export function DownloadActivityList({ items, pending, cancel, retry, dismiss }: DownloadActivity) {
  const { t } = useTranslation();
  if (items.length === 0) return null;
  return (
    <section aria-label={t('modelInstall.downloads')} className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <h3 className="flex items-center gap-2 text-muted-foreground">
        <Download aria-hidden />
        {t('modelInstall.downloads')}
      </h3>
      {items.map(({ repoId, name, view, key }) => (
        <InstallProgress
          key={key}
          view={view}
          name={name}
          busy={pending === repoId}
          onCancel={() => void cancel(repoId)}
          onRetry={() => void retry(repoId)}
          onDismiss={() => dismiss(key)}
        />
      ))}
    </section>
  );
}
