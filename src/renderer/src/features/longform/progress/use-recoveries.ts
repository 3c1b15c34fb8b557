/*
 * Lists unfinished jobs from the backend, narrows them to offers for one mode and sets apart the
 * one that belongs to the open document. While something is being spoken, the query rests and its
 * cached list is emptied. Dismissed ids are held in state and in storage, and each change to them
 * filters the offers anew.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useState } from 'react';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { notJson, usableEntries } from '#page/lib/api/usable-answer.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { begunBook, bookName, forgetBegun, isOpenBook } from '#page/lib/longform/begun-books.ts';
import type { LongformDraft, ProjectMode } from '#page/lib/longform/draft.ts';
import { readStoredList, writeStored } from '#page/lib/storage/stored-text.ts';
import type { InterruptedRenderJob } from '#shared/wire/narration.ts';
import * as audiobookRoutes from '#shared/wire/routes/audiobook.ts';
import { dismissedWith, recoveriesFor } from './recoveries.ts';

const DISMISSED_KEY = 'ondrelle.longform.dismissed-recoveries';

export interface Recovery {
  job: InterruptedRenderJob;
  /** May be empty. */
  name: string;
}

export interface Recoveries {
  /** The open document itself was cut off. */
  own: Recovery | undefined;
  others: Recovery[];
  failed: boolean;
  retry: () => void;
  dismiss: (job: InterruptedRenderJob) => void;
}

/** What was stopped or cut off and can be gone on with. `active`: something is being spoken, and nothing is offered. */
export function useRecoveries(mode: ProjectMode, open: LongformDraft, active: boolean): Recoveries {
  const [dismissed, setDismissed] = useState(() => readStoredList(DISMISSED_KEY));
  const client = useQueryClient();
  const asked = useBackendReachable() && !active;
  const { data, isError, refetch } = useQuery({
    queryKey: queryKeys.longformRecovery,
    async queryFn({ signal }) {
      const answer = await apiJson(audiobookRoutes.unfinished, { signal }).catch(notJson);
      return usableEntries<InterruptedRenderJob>(answer?.jobs, 'job_id', 'type', 'title');
    },
    enabled: asked,
  });
  // An emptied list counts as freshly fetched, so enabling the query alone might not ask again;
  // `refetch` does. If the backend is merely out of reach, the last list is kept.
  useEffect(() => {
    if (asked) void refetch();
    // What is being spoken now may be finished when they are listed again.
    else if (active) client.setQueryData(queryKeys.longformRecovery, []);
  }, [asked, active, client, refetch]);

  // The test of `active` also covers the render before the effect has emptied the cache.
  const offers = useMemo(
    () =>
      recoveriesFor(mode, active ? [] : data, dismissed).map((job) => {
        const begun = begunBook(mode, job);
        return { job, begun, name: bookName(mode, job.title, begun) };
      }),
    [mode, active, data, dismissed],
  );
  // Several offers may match the open document. The first, which is the newest, becomes `own`, and
  // the rest are left out of `others` too.
  const [own, others] = useMemo(() => {
    const isOpen = new Set(offers.filter(({ job, begun }) => isOpenBook(mode, job, begun, open)));
    return [[...isOpen][0], offers.filter((offer) => !isOpen.has(offer))];
  }, [mode, offers, open]);

  return {
    own,
    others,
    failed: isError && !active,
    retry: () => void refetch(),
    // Works on the unfiltered list, because all jobs for the same work must go together. If only
    // the newest of two were dismissed, the older one would be offered in its place.
    dismiss(job) {
      const next = dismissedWith(job, data ?? [], dismissed);
      writeStored(DISMISSED_KEY, JSON.stringify(next));
      setDismissed(next);
      forgetBegun(mode, job.title, job.total_chapters);
    },
  };
}
