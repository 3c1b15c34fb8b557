import { useRef, useState } from 'react';
import { useStatePer } from '#page/lib/hooks/use-state-per.ts';
import { refreshLicenceQueries } from '#page/lib/models/licence-details.ts';
import { acceptTerms, termsChanged, withdrawAcceptance, type AcceptableModel } from './acceptable-model.ts';

interface Progress {
  checked: ReadonlySet<string>;
  error?: 'changed' | 'failed' | undefined;
}

const UNTOUCHED: Progress = { checked: new Set() };

/** Accepts the terms of several models, each by its own tick, and takes acceptances back. */
export function useAcceptance(models: readonly AcceptableModel[], onAccepted: (() => void) | undefined) {
  const terms = JSON.stringify(models.map(({ repo_id, fingerprint, accepted }) => [repo_id, fingerprint, accepted]));
  // A tick holds only for the terms that it was set under.
  const [{ checked, error }, setProgress] = useStatePer(terms, UNTOUCHED);
  const [busy, setBusy] = useState(false);
  const running = useRef(false);

  const required = models.filter((model) => model.required);
  const pending = required.filter(({ accepted }) => !accepted);

  async function work(task: () => Promise<unknown>, changed: readonly AcceptableModel[]) {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    setProgress({ checked });
    try {
      await task();
    } catch (failure) {
      setProgress({ checked, error: termsChanged(failure) ? 'changed' : 'failed' });
    } finally {
      running.current = false;
      setBusy(false);
      await refreshLicenceQueries(changed.map(({ repo_id }) => repo_id));
    }
  }

  return {
    pending,
    accepted: required.filter((model) => model.accepted),
    busy,
    error,
    isChecked: ({ repo_id }: AcceptableModel) => checked.has(repo_id),
    check({ repo_id }: AcceptableModel, on: boolean) {
      const rest = [...checked].filter((one) => one !== repo_id);
      setProgress({ checked: new Set(on ? [...rest, repo_id] : rest), error });
    },
    ready:
      !busy &&
      pending.length > 0 &&
      pending.every(({ repo_id, termsLoaded }) => checked.has(repo_id) && termsLoaded !== false),
    accept: () =>
      work(async () => {
        for (const model of pending) await acceptTerms(model);
        onAccepted?.();
      }, models),
    withdraw: (model: AcceptableModel) => work(() => withdrawAcceptance(model), [model]),
  };
}
