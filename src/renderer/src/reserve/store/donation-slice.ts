/*
 * Decides when the user may be asked for support, from counts and times of successful jobs. A
 * finished job is recorded first, then checked against the blocks, and only an unblocked one looks
 * for a milestone. Recording doesn't count as asking: the caller has to call markDonationShown
 * once the question shows, or no cooldown starts and the milestone stays open.
 */
import type { SetState } from './slice.ts';

type Milestone = 'first-clone' | 'tenth-dub' | 'sustained-30d';

const initial = {
  successCount: 0,
  dubCount: 0,
  firstSuccessAt: null as number | null,
  lastShownAt: null as number | null,
  shownCount: 0,
  firedMilestones: [] as Milestone[],
  optedOut: false,
  shownThisSession: false,
};
type DonationState = typeof initial;

const DAY_MS = 86_400_000;
/** Each time the question comes later. */
const COOLDOWN_DAYS = [7, 14, 30, 75];
/**
 * Compared with `<=`, so the first three successes stay silent and the fourth is the first that
 * can ask.
 */
const GRACE_SUCCESSES = 3;

/** Why the user is not to be asked for support now, if so. */
export function donationBlockReason(state: DonationState, now: number): string | null {
  if (state.optedOut) return 'opted-out';
  if (state.shownThisSession) return 'session-cap';
  if (state.successCount <= GRACE_SUCCESSES) return 'grace';
  if (state.lastShownAt === null) return null;
  // A shownCount of 1 gives step 0 and 7 days, 2 gives 14, and from 4 on it stays at 75; the clamp
  // also keeps a count of 0 inside the list.
  const step = Math.min(Math.max(state.shownCount - 1, 0), COOLDOWN_DAYS.length - 1);
  return now - state.lastShownAt < COOLDOWN_DAYS[step]! * DAY_MS ? 'cooldown' : null;
}

/**
 * Gives one milestone at most, tried in this order. The 30 days can be met by a job of any kind.
 */
export function pickMilestone(state: DonationState, kind: string, now: number): Milestone | null {
  const { firedMilestones: fired, firstSuccessAt } = state;
  if (kind === 'clone' && !fired.includes('first-clone')) return 'first-clone';
  if (kind === 'dub' && state.dubCount >= 10 && !fired.includes('tenth-dub')) return 'tenth-dub';
  const sustained = firstSuccessAt !== null && now - firstSuccessAt >= 30 * DAY_MS;
  return sustained && !fired.includes('sustained-30d') ? 'sustained-30d' : null;
}

export const createDonationSlice = (set: SetState<DonationState>, get: () => DonationState) => ({
  ...initial,
  /** Counts a job that went well, and says whether this is the moment to ask. */
  recordDonationSuccess(kind: string, now = Date.now()) {
    set(({ successCount, dubCount, firstSuccessAt }) => ({
      successCount: successCount + 1,
      dubCount: dubCount + (kind === 'dub' ? 1 : 0),
      firstSuccessAt: firstSuccessAt ?? now,
    }));
    // get() must come after `set`, so that this success counts: the tenth dub is seen with a
    // dubCount of 10.
    const reason = donationBlockReason(get(), now);
    if (reason) return { show: false, reason, milestone: null };
    const milestone = pickMilestone(get(), kind, now);
    return { show: true, reason: milestone ? `milestone:${milestone}` : 'success', milestone };
  },
  markDonationShown: (milestone: Milestone | null = null, now = Date.now()) =>
    set(({ shownCount, firedMilestones: fired }) => ({
      lastShownAt: now,
      shownCount: shownCount + 1,
      shownThisSession: true,
      firedMilestones: milestone && !fired.includes(milestone) ? [...fired, milestone] : fired,
    })),
  optOutOfDonation: () => set({ optedOut: true }),
  resetDonationSession: () => set({ shownThisSession: false }),
});
