import { useEffect, useState } from 'react';
import type { BatchJob } from '#shared/wire/batch.ts';
import * as batchRoutes from '#shared/wire/routes/batch.ts';
import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { notJson, usableEntries } from '#page/lib/api/usable-answer.ts';
import { useActiveBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import { batchStatusPollMs } from '#page/lib/backend/poll.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { toast } from '#page/lib/toast.ts';
import { changeOrder } from './order/order.ts';

/** The next one takes its place. */
const NOTICE = 'batch-outcome';

async function tellOutcome(films: ReadonlySet<string>, openPage: () => void): Promise<void> {
  const jobs = usableEntries<BatchJob>(await apiJson(batchRoutes.list).catch(notJson), 'id', 'status');
  const count = (wanted: BatchJob['status']) =>
    jobs.filter(({ id, status }) => films.has(id) && status === wanted).length;
  const [done, failed] = [count('done'), count('failed')];
  if (done + failed === 0) return;
  const show = (view: 'done' | 'retryable') => ({
    label: tr('batch.show'),
    onClick: () => {
      toast.dismiss(NOTICE);
      changeOrder({ view });
      openPage();
    },
  });
  if (failed > 0)
    toast.warning(tr('batch.ended_failed', { done, failed }), { id: NOTICE, duration: 0, action: show('retryable') });
  else toast.success(tr('batch.ended', { done }), { id: NOTICE, action: show('done') });
}

/** Tells, whatever page is open, what became of the films once the queue is empty. */
export function BatchOutcome() {
  const { data: jobs } = useActiveBatchJobs(batchStatusPollMs);
  const { navigate } = usePages();
  const [followed] = useState(() => new Set<string>());
  useEffect(() => {
    for (const { id } of jobs ?? []) followed.add(id);
    if (jobs?.length) toast.dismiss(NOTICE);
    if (jobs?.length !== 0 || followed.size === 0) return;
    const films = new Set(followed);
    followed.clear();
    // Without an answer the counts on the page still tell it.
    void tellOutcome(films, () => void navigate('/batch')).catch(() => undefined);
  }, [jobs, followed, navigate]);
  return null;
}
