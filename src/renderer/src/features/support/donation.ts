import { isRecord } from '#shared/utils/parse-record.ts';

export interface DonationProgress {
  raised: number;
  goal: number;
  /** The code of the currency. */
  currency: string;
  sponsorCount: number;
  /** The day of these figures. */
  updated: string;
}

/** Known without asking anybody. The file beside the page says the same until it is changed there. */
export const BUNDLED_PROGRESS: DonationProgress = {
  raised: 10,
  goal: 200,
  currency: 'USD',
  sponsorCount: 1,
  updated: '2026-06-17',
};

const PROGRESS_URL = '/donation_progress.json';
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Null for what can't be shown. */
export function normalizeProgress(value: unknown): DonationProgress | null {
  if (!isRecord(value)) return null;
  // Nothing at all would count as 0.
  const [raised, goal, count] = ['raised', 'goal', 'sponsorCount'].map((name) => Number(value[name] ?? NaN));
  if (!Number.isFinite(raised) || !Number.isFinite(goal) || goal! <= 0) return null;
  return {
    raised: Math.max(0, raised!),
    goal: goal!,
    currency: textOf(value['currency']) || 'USD',
    sponsorCount: Number.isFinite(count) ? Math.max(0, Math.round(count!)) : 0,
    updated: textOf(value['updated']),
  };
}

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
