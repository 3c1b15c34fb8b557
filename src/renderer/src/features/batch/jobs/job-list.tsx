/*
 * Shows the batch queue as three tabs, one of which is open at a time. The open view and the error
 * come from the shared batch order, so sending an order or retrying a job elsewhere can switch the
 * tab or raise a message here. useQueue loads all three lists, since each tab shows a count, and
 * keeps them fresh by polling and by invalidation. A single useJobActions serves all cards, which
 * makes its lock span the whole list.
 */
import { Activity, CircleAlert, CircleCheck, Layers, RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#page/components/ui/tabs.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { MOST_LISTED, useBatchJobs, type BatchView } from '#page/lib/backend/batch-jobs.ts';
import { cn } from '#page/lib/cn.ts';
import { announceModelLicenceRequired } from '#page/lib/models/model-licence.ts';
import { dismissOutcome } from '../batch-outcome.ts';
import { changeOrder, useBatchOrder } from '../order/order.ts';
import { BatchJobCard } from './job-card.tsx';
import { useJobActions } from './use-job-actions.ts';

const POLL_MS = 3000;

/**
 * The order here is the order of the tabs. "as const" keeps the labels as literal keys for the
 * translator, while "satisfies" still checks each view against BatchView.
 */
const VIEWS = [
  { view: 'active', label: 'batch.active', empty: 'batch.no_active', icon: Activity },
  { view: 'done', label: 'batch.completed', empty: 'batch.no_completed', icon: CircleCheck },
  { view: 'retryable', label: 'batch.failed', empty: 'batch.no_failed', icon: CircleAlert },
] as const satisfies readonly { view: BatchView; [field: string]: unknown }[];

/** The backend's queue, and what became of the films in it. */
export function BatchJobs({ onAddVideos }: { onAddVideos: () => void }) {
  const { t } = useTranslation();
  const { view, error, sending } = useBatchOrder();
  const lists = useQueue(view);
  const list = lists[view];
  const { data: jobs, isError, isFetching, refetch } = list;
  const actions = useJobActions();
  // Holds the id of at most one job, so asking about a second job withdraws the question on the
  // first.
  const [asking, setAsking] = useState<string | null>(null);
  useLicenceNotices(jobs);
  // Seeing the failed jobs counts as having taken note of the outcome. The effect waits until the
  // list has loaded, and runs again when new data arrives while this tab is open.
  useEffect(() => {
    if (view === 'retryable' && jobs) dismissOutcome();
  }, [view, jobs]);
  // An error stored in the order goes before one from loading the list. Only the stored one can be
  // dismissed, by setting it to null; a list that didn't load offers a retry instead.
  const failure = error ?? (isError ? describeError(list.error) : null);
  const shown = VIEWS.find((one) => one.view === view)!;
  return (
    <Tabs value={view} onValueChange={(next: BatchView) => changeOrder({ view: next })} className="gap-4 pt-3 pb-8">
      <div className="flex items-center justify-between gap-2">
        <TabsList className="min-w-0 shrink">
          {VIEWS.map(({ view: value, label, icon: Icon }) => {
            // A list that hasn't loaded counts as 0 and shows no number. Once the count reaches
            // MOST_LISTED, the tab shows that limit with a plus.
            const count = lists[value].data?.length ?? 0;
            return (
              <TabsTrigger key={value} value={value} className="@max-[30rem]/workspace:px-2">
                <Icon aria-hidden className="@max-[30rem]/workspace:hidden" />
                <span className="truncate">{t(label)}</span>
                {count > 0 && (
                  <span className="font-normal text-muted-foreground tabular-nums">
                    {count < MOST_LISTED ? count : `${MOST_LISTED}+`}
                  </span>
                )}
              </TabsTrigger>
            );
          })}
        </TabsList>
        <IconTool label={t('batch.refresh')} className="flush-end" disabled={isFetching} onClick={() => void refetch()}>
          <RefreshCw className={cn(isFetching && 'animate-spin')} />
        </IconTool>
      </div>
      {failure && (
        <PipelineFailure
          fallback={failure}
          action={isError && <RetryButton size="sm" onClick={refetch} />}
          onDismiss={error ? () => changeOrder({ error: null }) : undefined}
        />
      )}
      <TabsContent value={view}>
        {list.isLoading && <output className="text-muted-foreground">{t('common.loading')}</output>}
        {jobs?.length === 0 && (
          <Empty icon={<Layers aria-hidden />}>
            <p>{t(shown.empty)}</p>
            {view === 'active' && (
              <>
                <p>{t('batch.empty_hint')}</p>
                <Button variant="outline" disabled={sending} onClick={onAddVideos}>
                  {t('batch.add_videos')}
                </Button>
              </>
            )}
          </Empty>
        )}
        {jobs && jobs.length > 0 && (
          <ul className="border-t">
            {jobs.map((job) => (
              <BatchJobCard
                key={job.id}
                job={job}
                actions={actions}
                asking={asking === job.id}
                onAsk={(isAsking) => setAsking(isAsking ? job.id : null)}
              />
            ))}
          </ul>
        )}
      </TabsContent>
    </Tabs>
  );
}

/** All views: their tabs tell how many films each holds. One that leaves the queue has joined another view. */
function useQueue(shown: BatchView) {
  // The active list is polled on a timer wherever the user is. The retryable list is polled only
  // while its tab is open, and the done list not at all; both otherwise rely on the invalidation
  // below.
  const active = useBatchJobs('active', () => POLL_MS);
  const done = useBatchJobs('done', () => false);
  const retryable = useBatchJobs('retryable', () => shown === 'retryable' && POLL_MS);
  // The ids are joined into one string so that the effect compares them by value. A poll that
  // brings the same jobs in a new array then changes nothing. It is undefined until the first
  // load, whereas an empty queue gives an empty string.
  const waiting = active.data?.map(({ id }) => id).join(' ');
  useEffect(() => {
    if (waiting === undefined) return;
    // The work sits in the cleanup, so it runs when the ids change, not when they first arrive.
    // Going from "a b" to "b" cleans up after "a b" and refetches the lists that job a may have
    // joined. It also runs when the page is left.
    return () => {
      for (const view of ['done', 'retryable'] as const)
        void queryClient.invalidateQueries({ queryKey: queryKeys.batchJobs(view) });
    };
  }, [waiting]);
  return { active, done, retryable };
}

/** Each job that waits for a word to a model's terms asks for it once in a visit. */
function useLicenceNotices(jobs: ReturnType<typeof useBatchJobs>['data']) {
  // The set is kept in state so that it survives renders and is dropped on unmount. It is changed
  // in place, which is fine because nothing drawn depends on it.
  const [told] = useState(() => new Set<string>());
  useEffect(() => {
    for (const { id, setup_required: setup } of jobs ?? []) {
      // Polling brings the same job again and again. Without the check against told, the notice
      // would return with each changed list.
      if (setup?.kind !== 'model_licence_required' || told.has(id)) continue;
      told.add(id);
      announceModelLicenceRequired({ code: setup.kind, models: setup.models });
    }
  }, [jobs, told]);
}
