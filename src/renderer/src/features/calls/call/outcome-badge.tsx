/*
 * Turns the outcome word of a call into a coloured, translated badge. One table both picks the
 * colour and decides which words are known, so a word without an entry shows nothing.
 */
import { Check } from 'lucide-react';
import type { CallOutcome } from '#shared/wire/calls.ts';
import { Badge, type BadgeProps } from '#page/components/ui/badge.tsx';
import { useTranslation } from '#page/i18n/index.ts';

const LOOKS: Record<CallOutcome, BadgeProps['variant']> = {
  booked: 'success',
  done: 'success',
  not_done: 'secondary',
  needs_you: 'warning',
  failed: 'destructive',
};

/**
 * Own keys only: with a plain "in" test, an inherited name such as "toString" would pass for an
 * outcome.
 */
const isOutcome = (outcome: string): outcome is CallOutcome => Object.hasOwn(LOOKS, outcome);

/** What became of a call. Backends may know other words, which say nothing to a person. */
export function OutcomeBadge({ outcome }: { outcome: string | null | undefined }) {
  const { t } = useTranslation();
  if (!outcome || !isOutcome(outcome)) return null;
  return (
    <Badge variant={LOOKS[outcome]} data-outcome={outcome}>
      {LOOKS[outcome] === 'success' && <Check aria-hidden />}
      {t(`calls.outcome_${outcome}`)}
    </Badge>
  );
}
