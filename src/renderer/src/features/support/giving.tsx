/*
 * Shows the month's goal and, when at least one donation address is configured, a choice of
 * amounts with the links to give through. The chosen amount lives in this component alone and is
 * forgotten when it unmounts. It changes only the payment link and the line of text at the bottom;
 * the sponsorship and tips links stay as they are.
 */
import { Check, Coffee, CreditCard, Heart } from 'lucide-react';
import { useState } from 'react';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { ExternalLink } from '#page/components/external-link.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { DonationGoal } from './donation-goal.tsx';

/**
 * These are the toggle values as well as the labels, which put a dollar sign before the numbers;
 * custom has a translated label instead.
 */
const AMOUNTS = ['10', '20', '50', 'custom'];

/** How far the month's goal is, and the ways to help it along. */
export function Giving() {
  const { t } = useTranslation();
  // Undefined means that nothing is chosen. The toggle group works with lists, so the value is
  // wrapped for it and the first entry taken back out; an empty list clears the choice.
  const [chosen, setChosen] = useState<string>();
  // Custom counts as no amount, so the payment link keeps its plain address. With 20 chosen, /20
  // is added to the end of it.
  const amount = chosen === 'custom' ? undefined : chosen;
  const { sponsorship, tips, payment } = outsideAddresses.donations;
  return (
    <section
      aria-label={t('donate.goal.title')}
      className="grid grid-cols-[minmax(0,1fr)] gap-5 rounded-lg border bg-card p-5"
    >
      <DonationGoal />
      {(sponsorship || tips || payment) && (
        <div className="grid grid-cols-[minmax(0,1fr)] gap-3 border-t pt-5">
          <h2 id="donation-amount" className="font-medium">
            {t('donate.suggested_title')}
          </h2>
          <ToggleGroup
            aria-labelledby="donation-amount"
            variant="outline"
            className="flex-wrap"
            value={chosen ? [chosen] : []}
            onValueChange={([next]) => setChosen(next)}
          >
            {AMOUNTS.map((value) => (
              <ToggleGroupItem key={value} value={value} className="tabular-nums">
                {value === chosen && <Check aria-hidden />}
                {value === 'custom' ? t('donate.custom') : `$${value}`}
              </ToggleGroupItem>
            ))}
          </ToggleGroup>
          <div role="group" aria-label={t('donate.choose_method')} className="flex flex-wrap items-center gap-2">
            <ExternalLink href={sponsorship?.url} showIcon={false}>
              <Heart aria-hidden />
              {sponsorship?.name}
            </ExternalLink>
            <ExternalLink href={tips?.url} showIcon={false}>
              <Coffee aria-hidden />
              {tips?.name}
            </ExternalLink>
            <ExternalLink href={payment && (amount ? `${payment.url}/${amount}` : payment.url)} showIcon={false}>
              <CreditCard aria-hidden />
              {payment?.name}
            </ExternalLink>
          </div>
          <p className="text-xs text-muted-foreground">
            {amount ? t('donate.choose_method_amount', { amount }) : t('donate.choose_method')}
          </p>
        </div>
      )}
    </section>
  );
}
