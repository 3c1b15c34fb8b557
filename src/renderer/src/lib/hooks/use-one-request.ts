import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { askBeforeLeaving } from '#page/lib/pages/leaving-question.ts';

/** The answer's effect, which is left out when the request was cut off. */
type Work = (signal: AbortSignal) => Promise<() => void>;

/**
 * A part's requests, one at a time, while the page is told that it is busy. What is still under way when the
 * part goes changes nothing any more: with `isAwaited` somebody waits for it, and is asked before they leave.
 */
export function useOneRequest(onBusy?: (busy: boolean) => void, { isAwaited = false } = {}) {
  const running = useRef<AbortController | null>(null);
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);

  const tell = (now: boolean) => {
    setBusy(now);
    onBusy?.(now);
  };
  const leave = useEffectEvent(() => {
    if (!running.current) return;
    running.current.abort();
    running.current = null;
    tell(false);
  });
  useEffect(() => () => leave(), []);

  function run(work: Work): void {
    if (running.current) return;
    const controller = new AbortController();
    running.current = controller;
    setFailure(null);
    tell(true);
    const letGo = isAwaited ? askBeforeLeaving(() => tr('app.leave_work')) : () => {};
    controller.signal.addEventListener('abort', letGo);
    work(controller.signal)
      .then(
        (settle) => {
          if (!controller.signal.aborted) settle();
        },
        (error: unknown) => {
          if (!controller.signal.aborted && !isAbortError(error)) setFailure(describeError(error));
        },
      )
      .finally(() => {
        letGo();
        if (running.current !== controller) return;
        running.current = null;
        tell(false);
      });
  }
  return {
    run,
    stop: () => running.current?.abort(),
    busy,
    failure,
    fail: setFailure,
    dismiss: () => setFailure(null),
  };
}
