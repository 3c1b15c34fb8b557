/*
 * Keeps the ticks beside a list of models and runs accepting and withdrawing one at a time. What
 * is pending or accepted is worked out from the models on each render. After any work the licence
 * queries are refreshed, and their new data brings the change back in through the models.
 */
import { useState } from 'react';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { refreshLicenceQueries } from '#page/lib/models/licence-details.ts';
import { acceptTerms, termsChanged, withdrawAcceptance, type AcceptableModel } from './acceptable-model.ts';

/** A tick holds only for the terms that it was set under. */
const termsOf = ({ repo_id, fingerprint }: AcceptableModel) => `${repo_id} ${fingerprint}`;

/** Accepts the terms of several models, each by its own tick, and takes acceptances back. */
export function useAcceptance(models: readonly AcceptableModel[], onAccepted: (() => void) | undefined) {
  // Holds strings from termsOf, so a tick for "a 1" no longer counts once the fingerprint of a is
  // 2.
  const [ticks, setTicks] = useState<ReadonlySet<string>>(new Set());
  const { run, busy, failure } = useOneAction();

  const required = models.filter((model) => model.required);
  const pending = required.filter(({ accepted }) => !accepted);
  const accepted = required.filter((model) => model.accepted);
  // An acceptance uses its tick up: once taken back, it needs another.
  const used = accepted.map(termsOf).filter((terms) => ticks.has(terms));
  // Set while rendering. The next render finds no used ticks left, which ends the repetition.
  if (used.length > 0) setTicks(new Set([...ticks].filter((terms) => !used.includes(terms))));

  async function work(task: () => Promise<unknown>, changed: readonly AcceptableModel[]) {
    // Work turned away as busy changed nothing, so there is nothing to refresh.
    if ((await run(task)) !== 'busy') await refreshLicenceQueries(changed.map(({ repo_id }) => repo_id));
  }

  return {
    pending,
    accepted,
    busy,
    error: failure && (termsChanged(failure.error) ? ('changed' as const) : ('failed' as const)),
    isChecked: (model: AcceptableModel) => ticks.has(termsOf(model)),
    check(model: AcceptableModel, on: boolean) {
      // Copied, because React would not notice a change inside the same set.
      const next = new Set(ticks);
      if (on) next.add(termsOf(model));
      else next.delete(termsOf(model));
      setTicks(next);
    },
    ready:
      !busy && pending.length > 0 && pending.every((model) => ticks.has(termsOf(model)) && model.termsLoaded !== false),
    accept: () =>
      work(async () => {
        // One after another: if the second of three fails, the first stays accepted, the third
        // isn't tried and onAccepted isn't called. That is why all models are refreshed
        // afterwards.
        for (const model of pending) await acceptTerms(model);
        onAccepted?.();
      }, models),
    withdraw: (model: AcceptableModel) => work(() => withdrawAcceptance(model), [model]),
  };
}
