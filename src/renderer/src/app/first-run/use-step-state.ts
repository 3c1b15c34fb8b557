/*
 * Combines the system check, the setup status and the open privacy questions into one answer for
 * the current step. The wizard calls it, and its setAsking is fed by the privacy step.
 */
import { useState } from 'react';
import { isOffline, usePreflight } from '#page/lib/machine/preflight.ts';
import { useSetupStatus } from '#page/lib/models/setup-status.ts';
import type { StepName } from './setup-steps.ts';

const MODELS_POLL_MS = 4000;

/** Whether a step has what the next ones need, what it lacks, and whether its settings are likely to help. */
export function useStepState(name: StepName) {
  const preflight = usePreflight();
  // Polls only during the models step, where downloads change the answer; elsewhere the interval
  // is false.
  const status = useSetupStatus({ pollMs: name === 'models' && MODELS_POLL_MS });
  // Holds the row numbers of questions still waiting for an answer. It starts empty, so privacy
  // counts as ready until a question reports itself.
  const [asking, setAsking] = useState<readonly number[]>([]);
  // Comparing with true makes data that hasn't arrived count as not ready. Trouble, by contrast,
  // needs an explicit false or an error, so mere waiting isn't trouble.
  const ready = {
    system: preflight.data?.ok === true,
    models: status.data?.models_ready === true,
    privacy: asking.length === 0,
    studio: true,
  };
  return {
    ready: ready[name],
    missingModels: status.data?.missing?.map(({ label }) => label) ?? [],
    offline: isOffline(preflight.data),
    troubled: preflight.isError || preflight.data?.ok === false || status.isError,
    setAsking: (question: number, asks: boolean) =>
      setAsking((before) => {
        // Returning the same array lets React skip the update. The privacy step passes new
        // callbacks on each render, which makes the questions report again; a fresh array each
        // time would render without end. With [0], a report of (1, false) changes nothing, while
        // (0, false) gives [].
        if (before.includes(question) === asks) return before;
        return asks ? [...before, question] : before.filter((row) => row !== question);
      }),
  };
}
