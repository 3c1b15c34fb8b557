/*
 * Follows the active batch jobs and, once none are left, shows one notice with how many were done
 * and how many failed. BatchOutcome collects the ids while jobs are active, since the active list
 * no longer names them at the end. tellOutcome then fetches the full list and counts just those
 * ids. New active jobs take the old notice away.
 */
import { useEffect, useState } from 'react';
import type { BatchJob } from '#shared/wire/batch.ts';
import * as batchRoutes from '#shared/wire/routes/batch.ts';
import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { notJson, usableEntries } from '#page/lib/api/usable-answer.ts';
import { useActiveBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import { batchStatusPollMs } from '#page/lib/backend/poll.ts';
import { usePages, type Pages } from '#page/lib/pages/use-pages.ts';
import { toast } from '#page/lib/toast.ts';
import { batchOrder, changeOrder } from './order/order.ts';

/** The next one takes its place. */
const NOTICE = 'batch-outcome';

/** For whoever sees the films themselves. */
export const dismissOutcome = (): void => toast.dismiss(NOTICE);

async function tellOutcome(films: ReadonlySet<string>, { isShown, navigate }: Pages): Promise<void> {
  const jobs = usableEntries<BatchJob>(await apiJson(batchRoutes.list).catch(notJson), 'id', 'status');
  const count = (wanted: BatchJob['status']) =>
    jobs.filter(({ id, status }) => films.has(id) && status === wanted).length;
  const [done, failed] = [count('done'), count('failed')];
  // Followed films that are neither done nor failed give no notice by themselves.
  if (done + failed === 0) return;
  const show = (view: 'done' | 'retryable') => ({
    label: tr('batch.show'),
    // Sets the view before going to the page, so the list opens on the films that the notice spoke
    // of.
    onClick: () => {
      dismissOutcome();
      changeOrder({ view });
      void navigate('/batch');
    },
  });
  // True when the failed films are already on screen. The warning then goes without its button and
  // its own duration.
  const isSeen = isShown('/batch') && batchOrder.getState().view === 'retryable';
  if (failed > 0)
    toast.warning(tr('batch.ended_failed', { done, failed }), {
      id: NOTICE,
      ...(!isSeen && { duration: 0, action: show('retryable') }),
    });
  else toast.success(tr('batch.ended', { done }), { id: NOTICE, action: show('done') });
}

/** Tells, whatever page is open, what became of the films once the queue is empty. */
export function BatchOutcome() {
  const { data: jobs } = useActiveBatchJobs(batchStatusPollMs);
  const pages = usePages();
  // Changed in place, so adding ids causes no render; the set lasts as long as the component.
  const [followed] = useState(() => new Set<string>());
  useEffect(() => {
    for (const { id } of jobs ?? []) followed.add(id);
    if (jobs?.length) dismissOutcome();
    // Undefined jobs mean no answer yet and must not pass for an empty queue, hence the strict
    // comparison with 0. With nothing followed, an empty list at the start tells nothing.
    if (jobs?.length !== 0 || followed.size === 0) return;
    // A copy, because tellOutcome reads the ids after waiting for its request, when the original
    // has been emptied. Clearing it makes sure one run is told once.
    const films = new Set(followed);
    followed.clear();
    // Without an answer the counts on the page still tell it.
    void tellOutcome(films, pages).catch(() => undefined);
  }, [jobs, followed, pages]);
  return null;
}
