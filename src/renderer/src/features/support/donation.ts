import * as v from 'valibot';
import { readSound, usually, wholeOrNull } from '#shared/utils/stored.ts';

/** Nothing at all would count as 0. */
const amount = v.pipe(v.union([v.number(), v.string()]), v.transform(Number), v.finite());

const progress = v.object({
  raised: v.pipe(amount, v.toMinValue(0)),
  goal: v.pipe(amount, v.gtValue(0)),
  /** The code of the currency. */
  currency: usually(v.pipe(v.string(), v.nonEmpty()), 'USD'),
  sponsorCount: usually(v.pipe(amount, v.toMinValue(0), v.transform(Math.round)), 0),
  /** The day of these figures. */
  updated: usually(v.string(), ''),
});
export type DonationProgress = v.InferOutput<typeof progress>;

/** Known without asking anybody. The file beside the page says the same until it is changed there. */
export const BUNDLED_PROGRESS: DonationProgress = {
  raised: 10,
  goal: 200,
  currency: 'USD',
  sponsorCount: 1,
  updated: '2026-06-17',
};

const PROGRESS_URL = '/donation_progress.json';

/** Null for what can't be shown. */
export const normalizeProgress = (value: unknown): DonationProgress | null => readSound(wholeOrNull(progress), value);

/** The newest figures. Never fails. */
export async function loadDonationProgress(signal: AbortSignal): Promise<DonationProgress> {
  try {
    const answer = await fetch(PROGRESS_URL, { cache: 'no-cache', signal });
    return (answer.ok && normalizeProgress(await answer.json())) || BUNDLED_PROGRESS;
  } catch {
    return BUNDLED_PROGRESS;
  }
}

export const isGoalMet = ({ raised, goal }: DonationProgress): boolean => goal > 0 && raised >= goal;

/** From 0 to 1. */
export const progressPct = ({ raised, goal }: DonationProgress): number =>
  goal > 0 ? Math.min(1, Math.max(0, raised / goal)) : 0;

export function formatMoney(amount: number, currency: string): string {
  const digits = Number.isInteger(amount) ? { maximumFractionDigits: 0 } : { maximumFractionDigits: 2 };
  try {
    return new Intl.NumberFormat(undefined, { style: 'currency', currency: currency || 'USD', ...digits }).format(
      amount,
    );
  } catch {
    // No such currency.
    return `$${Math.round(amount)}`;
  }
}
