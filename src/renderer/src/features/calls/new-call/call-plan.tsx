/*
 * Renders a summary of the call about to be placed: the brief, or a stand-by text when it is
 * empty, above a list of rules. It keeps no state, so whoever renders it decides what is trimmed
 * and whether there are first words at all. The first rule depends on those words; the other three
 * are on every plan.
 */
import { Check } from 'lucide-react';
import { followsDisclosure } from '#shared/utils/call-disclosure.ts';
import { useTranslation } from '#page/i18n/index.ts';

interface CallPlanProps {
  brief: string;
  /** What is said first; empty for nothing. */
  firstWords: string;
  minutes: number;
}

/** What the agent will do, and what it never does. */
export function CallPlan({ brief, firstWords, minutes }: CallPlanProps) {
  const { t } = useTranslation();
  // Without first words the first entry is `false` and the filter at the end drops it, so three
  // rules are listed instead of four.
  const rules = [
    // Nobody knows what other words say.
    firstWords !== '' &&
      t(
        firstWords === t('calls.disclosure_unnamed') || followsDisclosure(firstWords, t('calls.disclosure_default'))
          ? 'calls.guard_disclosure'
          : 'calls.guard_own_words',
      ),
    t('calls.guard_payment'),
    t('calls.guard_ask'),
    t('calls.guard_max', { minutes }),
  ].filter((rule) => rule !== false);
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-2">
      <h3 className="font-medium text-muted-foreground">{t('calls.plan_title')}</h3>
      {brief ? (
        <p dir="auto" className="text-page-start wrap-anywhere whitespace-pre-wrap">
          {brief}
        </p>
      ) : (
        <p className="text-muted-foreground">{t('calls.plan_empty')}</p>
      )}
      <ul className="grid gap-1 text-xs text-muted-foreground">
        {rules.map((rule) => (
          <li key={rule} className="flex items-start gap-1.5">
            <Check aria-hidden className="mt-px size-3.5" />
            {rule}
          </li>
        ))}
      </ul>
    </section>
  );
}
