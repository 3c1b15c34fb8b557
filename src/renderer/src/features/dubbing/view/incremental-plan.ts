import { useEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { isAbortError } from '#page/lib/api/api-error.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { isSettled } from '#page/lib/dubbing/session-fields.ts';
import { isHeardOtherwise, planDubIncremental } from '#page/lib/dubbing/steps/generate.ts';

const WAIT_MS = 250;

type Plan = NonNullable<Awaited<ReturnType<typeof planDubIncremental>>>;

const latest = createStore<{ plan: Plan | null }>(() => ({ plan: null }));

/** What the page's foot was told last: one question is enough for all who show the answer. */
export const useLatestPlan = (): Plan | null => useStore(latest, ({ plan }) => plan);

/** Which lines have changed since they were spoken in this language; null while that isn't known. */
export function useIncrementalPlan(code: string | undefined): Plan | null {
  const heard = useDub(({ phase, tracks }) => isSettled(phase) && tracks.includes(code ?? ''));
  const prints = useDub(({ fingerprintsByLang }) => (code ? fingerprintsByLang[code] : undefined));
  const plan = useLatestPlan();
  const spoken = heard && code !== undefined && prints !== undefined;

  useEffect(() => {
    if (!spoken) return;
    let stop = () => {};
    async function ask(language: string, signal: AbortSignal) {
      try {
        const next = await planDubIncremental(language, signal);
        if (!signal.aborted) latest.setState({ plan: next });
      } catch (error) {
        if (!isAbortError(error)) console.warn('Could not plan incremental dub:', error);
      }
    }
    function begin() {
      stop();
      const controller = new AbortController();
      const timer = setTimeout(() => void ask(code!, controller.signal), WAIT_MS);
      stop = () => {
        clearTimeout(timer);
        controller.abort();
      };
    }
    begin();
    const unsubscribe = dubSession.subscribe((now, before) => {
      if (isHeardOtherwise(now, before)) begin();
    });
    return () => {
      unsubscribe();
      stop();
      latest.setState({ plan: null });
    };
  }, [spoken, code, prints]);

  return spoken ? plan : null;
}
