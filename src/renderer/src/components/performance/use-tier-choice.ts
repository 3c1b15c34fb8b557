/*
 * Holds the state and rules behind the tier controls: what is chosen, what is being dragged or
 * saved, whether a change is allowed now, and how to recover from a failure. A change goes through
 * choose, which writes it by setTier, tells the caller and shows a toast. Running work, batch jobs
 * or an unreachable backend block it. The drag, save and failure states are local to each use of
 * the hook, so two controls on screen don't share a draft.
 */
import { useState } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { useBackendWorking } from '#page/lib/backend/activities.ts';
import { useActiveBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import {
  applicableFamilies,
  usePerformanceProfile,
  type TierChoice,
} from '#page/lib/performance/performance-profile.ts';
import { toast } from '#page/lib/toast.ts';
import type { PerformanceProfileState } from '#shared/wire/performance.ts';
import type { ModelFamily } from '#shared/wire/models.ts';

export interface TierChoiceOptions {
  /** None: the choice for everything. */
  family?: ModelFamily | null | undefined;
  /** Hears what a successful change has come to. */
  onApplied?: ((state: PerformanceProfileState) => void) | undefined;
}

/**
 * With two active jobs the list is asked for each second, so the control is released soon after
 * they end; with none, every 15 seconds.
 */
const BATCH_POLL_MS = { working: 1000, idle: 15_000 };

/** The choice of a tier and everything that may stand in its way: it never changes under running work. */
export function useTierChoice({ family = null, onApplied }: TierChoiceOptions) {
  const { t } = useTranslation();
  const { data: state, isError, refetch, setTier, isSaving } = usePerformanceProfile();
  const batch = useActiveBatchJobs((jobs) => (jobs > 0 ? BATCH_POLL_MS.working : BATCH_POLL_MS.idle));
  const working = useBackendWorking();
  const reachable = useBackendReachable();
  const [dragged, setDragged] = useState<TierChoice['tier'] | null>(null);
  const [saved, setSaved] = useState<TierChoice['tier'] | null>(null);
  // Keeps the tier itself, not just a flag, so that retry can send the same one again.
  const [failed, setFailed] = useState<TierChoice['tier'] | null>(null);

  // An unknown job list counts as busy: undefined !== 0 is true, so changes wait until the list
  // has arrived and is empty.
  const busy = isSaving || !reachable || batch.isError || batch.data?.length !== 0 || working;
  const supported = family === null || applicableFamilies(state).includes(family);
  const disabled = busy || !state || !supported;
  // Work that begins under a drag ends it: nothing would be written.
  if (disabled && dragged !== null) setDragged(null);

  // The drag ends even if the choice is turned down, so the slider goes back to the stored tier.
  // Errors from the write end in the catch, which is why callers can leave the promise alone.
  async function choose(tier: TierChoice['tier']): Promise<void> {
    setDragged(null);
    if (disabled) return;
    setSaved(tier);
    setFailed(null);
    try {
      const applied = await setTier({ tier, family });
      onApplied?.(applied);
      // The write succeeded, but there is no family it applies to, so the message says that
      // instead of claiming an effect.
      if (applicableFamilies(applied).length === 0) toast.info(t('performanceProfile.noTarget'));
      else toast.success(t('performanceProfile.applied', { tier: t(`performanceProfile.${tier}`) }));
    } catch (error) {
      setFailed(tier);
      toast.error(describeError(error));
    } finally {
      // Runs after failure too: the draft goes, and the controls show the stored tier again.
      setSaved(null);
    }
  }

  // A failed job list comes first, because it keeps the control busy and choose would return
  // without doing anything. Then the failed tier is sent again, or the profile is read anew if
  // there is none or work is in the way.
  const retry = () => {
    if (batch.isError) void batch.refetch();
    else if (failed && !busy) void choose(failed);
    else void refetch();
  };

  return {
    state,
    selected: family ? state?.effective[family] : state?.global,
    /** What is being dragged to, or saved. */
    draft: saved ?? dragged,
    setDragged,
    choose,
    busy,
    supported,
    disabled,
    isSaving,
    hasFailed: failed !== null || isError || batch.isError,
    retry,
  };
}

export type TierControl = ReturnType<typeof useTierChoice>;
