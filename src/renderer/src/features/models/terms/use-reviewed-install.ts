import { useEffect, useRef } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { useStatePer } from '#page/lib/hooks/use-state-per.ts';
import { canAcknowledgeModelPlan } from '#page/lib/models/model-licence.ts';
import { toast } from '#page/lib/toast.ts';
import type { ModelInstallPlan } from '#shared/wire/model-terms.ts';
import * as modelRoutes from '#shared/wire/routes/models.ts';

interface Review {
  busy?: 'prepare' | 'commit';
  plan?: ModelInstallPlan;
  acknowledged?: boolean;
  failed?: boolean;
  completed?: boolean;
  /** Whether its part of the dialog is unfolded. */
  open?: boolean;
}

const UNTOUCHED: Review = {};

const prepare = (repo_id: string, signal: AbortSignal) =>
  apiJson(modelRoutes.prepareInstall, { json: { repo_id }, signal });

async function commit({ plan_id = '', plan_digest = '', documents = [] }: ModelInstallPlan) {
  const json = {
    plan_id,
    plan_digest,
    acknowledged_document_ids: documents.map(({ id }) => id),
    acknowledged: true,
  };
  const { status } = await apiJson(modelRoutes.commitInstall, { json });
  if (status !== 'verified') throw new Error(`The files are not verified: ${status}`);
}

interface ReviewSubject {
  repoId: string;
  registryDigest: string | undefined;
  /** Whether its dialog shows: what was done in it ends with it. */
  open: boolean;
}

/**
 * An installation whose every file and document is reviewed first. A plan holds only for the registry that it was made
 * against.
 */
export function useReviewedInstall({ repoId, registryDigest, open }: ReviewSubject) {
  const { t } = useTranslation();
  const subject = `${open} ${repoId} ${registryDigest}`;
  const [review, setReview] = useStatePer(subject, UNTOUCHED);
  /** The work that runs now: whatever was asked for before it no longer counts. */
  const current = useRef<AbortController>(null);

  useEffect(
    () => () => {
      current.current?.abort();
      current.current = null;
    },
    [subject],
  );

  async function work(busy: 'prepare' | 'commit', task: (signal: AbortSignal) => Promise<Review>) {
    if (current.current) return;
    const own = new AbortController();
    current.current = own;
    const committing = busy === 'commit';
    setReview(committing ? { ...review, busy, failed: false } : { busy, open: true });
    const outcome = await task(own.signal).catch((): Review => ({ failed: true, open: !committing }));
    if (current.current !== own) return;
    current.current = null;
    setReview(outcome);
    // With the plan its place folds away, so the outcome is told beside it too.
    if (!committing) return;
    if (outcome.completed) toast.success(t('modelLicense.downloaded'));
    else toast.error(t('modelLicense.failed'));
  }

  const { plan } = review;
  const ready = canAcknowledgeModelPlan(plan, repoId, registryDigest);
  return {
    ...review,
    ready,
    setOpen: (open: boolean) => setReview({ ...review, open }),
    acknowledge: (acknowledged: boolean) => setReview({ ...review, acknowledged }),
    prepare: () => work('prepare', async (signal) => ({ plan: await prepare(repoId, signal), open: true })),
    commit: () => {
      if (!plan || !ready || !review.acknowledged) return;
      void work('commit', async () => {
        await commit(plan);
        return { completed: true };
      });
    },
  };
}

export type ReviewedInstall = ReturnType<typeof useReviewedInstall>;
