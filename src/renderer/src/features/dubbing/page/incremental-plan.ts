/*
 * Asks for a new plan whenever the lines or the voice matching of a finished dub change, and keeps
 * the latest answer in state. Each request waits briefly and replaces the one before it.
 */
import { useEffect, useState } from 'react';
import { isAbortError } from '#page/lib/api/api-error.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { planDubIncremental } from '#page/lib/dubbing/steps/generate.ts';

const WAIT_MS = 250;

type Plan = NonNullable<Awaited<ReturnType<typeof planDubIncremental>>>;

/** Which lines have changed since they were spoken in this language; null while that isn't known. */
export function useIncrementalPlan(code: string | undefined): Plan | null {
  const done = useDub(({ phase }) => phase === 'done');
  const prints = useDub(({ fingerprintsByLang }) => (code ? fingerprintsByLang[code] : undefined));
  const [plan, setPlan] = useState<Plan | null>(null);
  // Without stored fingerprints for the language there is nothing to compare the lines with, so no
  // plan is asked for.
  const spoken = done && code !== undefined && prints !== undefined;

  useEffect(() => {
    if (!spoken) return;
    let stop = () => {};
    async function ask(language: string, signal: AbortSignal) {
      try {
        const next = await planDubIncremental(language, signal);
        // An answer can still arrive after its request was replaced; the check keeps it from
        // overwriting a newer plan.
        if (!signal.aborted) setPlan(next);
      } catch (error) {
        if (!isAbortError(error)) console.warn('Could not plan incremental dub:', error);
      }
    }
    // Stops the earlier timer and request first, so a burst of edits leads to one request, 250 ms
    // after the last of them.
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
      if (now.segments !== before.segments || now.voiceMatch !== before.voiceMatch) begin();
    });
    return () => {
      unsubscribe();
      stop();
    };
  }, [spoken, code, prints]);

  return spoken ? plan : null;
}
