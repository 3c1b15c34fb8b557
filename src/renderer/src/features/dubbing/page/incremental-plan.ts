import { useEffect, useState } from 'react';
import { isAbortError } from '#page/lib/api/api-error.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { planDubIncremental } from '#page/lib/dubbing/steps/generate.ts';

const WAIT_MS = 250;

type Plan = NonNullable<Awaited<ReturnType<typeof planDubIncremental>>>;

/** Which lines have changed since they were spoken in this language; null while that isn't known. */
export function useIncrementalPlan(code: string | undefined): Plan | null {
  const done = useDub(({ phase }) => phase === 'done');
  const prints = useDub(({ fingerprintsByLang }) => (code ? fingerprintsByLang[code] : undefined));
  const lines = useDub(({ segments }) => segments);
  const voiceMatch = useDub((session) => session.voiceMatch);
  const [plan, setPlan] = useState<Plan | null>(null);
  const planned = done && code !== undefined && prints !== undefined;

  useEffect(() => {
    if (!planned) return;
    async function ask(language: string, signal: AbortSignal) {
      try {
        const next = await planDubIncremental(language, signal);
        if (!signal.aborted) setPlan(next);
      } catch (error) {
        if (!isAbortError(error)) console.warn('Could not plan incremental dub:', error);
      }
    }
    const controller = new AbortController();
    const timer = setTimeout(() => {
      void ask(code, controller.signal);
    }, WAIT_MS);
    return () => {
      clearTimeout(timer);
      controller.abort();
    };
    // What it asks about is read from the session: any of these makes the answer old.
  }, [planned, code, prints, lines, voiceMatch]);

  return planned ? plan : null;
}
