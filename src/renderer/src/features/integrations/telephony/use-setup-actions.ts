import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { explainRefusal, stepOfRefusal } from './refusal.ts';
import type { SetupStep } from './setup-status.ts';

type SetupAction = SetupStep | 'remove' | 'check' | 'preview' | 'enable';
/** Where a failure is told: at a step, at the greeting's test, or at the head of the page. */
type FaultPlace = SetupStep | 'preview' | 'page';

/** What a person does on the page, one thing at a time, and what was refused. */
export function useSetupActions() {
  const { t } = useTranslation();
  const { run: act, running, busy } = useOneAction<SetupAction>();
  const [faults, setFaults] = useState<Partial<Record<FaultPlace, string>>>({});
  useKeptFocus(busy);

  /**
   * Resolves to where the failure is told, or to null when all went well. Without a `place` that is the step which has
   * caused it.
   */
  async function run(
    action: SetupAction,
    work: () => Promise<unknown>,
    place?: Exclude<FaultPlace, 'page'>,
  ): Promise<FaultPlace | 'busy' | null> {
    const failure = await act(() => {
      setFaults((known) => (place ? { ...known, [place]: undefined } : {}));
      return work();
    }, action);
    if (!failure) return null;
    if (failure === 'busy') return failure;
    const told = place ?? stepOfRefusal(failure.error) ?? 'page';
    setFaults((known) => ({ ...known, [told]: explainRefusal(failure.error, t) }));
    // The page shows what the backend really has.
    await queryClient.invalidateQueries({ queryKey: queryKeys.telephony });
    return told;
  }

  return { busy: running, faults, run };
}

export type SetupActions = ReturnType<typeof useSetupActions>;

/** A button loses the focus while everything is locked, and gets it back. */
function useKeptFocus(locked: boolean) {
  const held = useRef<EventTarget | null>(null);
  // Once it is locked it may be too late to ask who has the focus.
  useEffect(() => {
    const note = ({ target }: FocusEvent) => void (held.current = target);
    document.addEventListener('focusin', note);
    return () => document.removeEventListener('focusin', note);
  }, []);
  useLayoutEffect(() => {
    if (!locked && document.activeElement === document.body && held.current instanceof HTMLElement)
      held.current.focus();
  }, [locked]);
}
