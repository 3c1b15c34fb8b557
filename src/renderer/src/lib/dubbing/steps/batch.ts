import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { dubLocked } from '../dub-lock.ts';
import { dubSession, patch } from '../dub-session.ts';
import type { DubSession, DubTarget } from '../session-fields.ts';
import { DUB_REPLACED, type StepEnd } from './run.ts';

/** Counts the runs over several languages and the cancels: a run whose number is past stops. */
let current = 0;
let isOn = false;

/** The run that is on, for whoever keeps a way back from all that it does. */
export const currentBatch = (): string | undefined => (isOn ? `batch ${current}` : undefined);

export function endBatch(): void {
  current += 1;
  if (isOn) patch({ batchProgress: undefined });
  isOn = false;
}

/**
 * Does the work for one language after the other. Gives the names of those that were left out, or null when the run was
 * cancelled or could not begin. `work` can ask whether it was stopped meanwhile.
 */
export async function runBatch(
  targets: readonly DubTarget[],
  work: (target: DubTarget, stopped: () => boolean) => Promise<StepEnd>,
  settledPhase: (session: DubSession) => DubSession['phase'],
): Promise<string[] | null> {
  const languages = targets.filter(
    ({ code }, index) => code && targets.findIndex((target) => target.code === code) === index,
  );
  if (languages.length === 0 || dubLocked()) return null;
  current += 1;
  const number = current;
  const stopped = () => number !== current;
  isOn = true;
  const { target: shown, multiTargets } = dubSession.getState();
  const [first] = languages;
  if (!translationTargetCode(shown))
    patch({ target: first!.lang, multiTargets: multiTargets.filter(({ code }) => code !== first!.code) });
  const skipped: string[] = [];
  for (const [index, target] of languages.entries()) {
    patch({
      batchProgress: { current: index + 1, total: languages.length, language: target.lang },
      languagesLeft: languages.slice(index + 1),
    });
    const end = await work(target, stopped);
    if (stopped()) return null;
    if (end !== 'complete') skipped.push(target.lang);
    const { recovery, error } = dubSession.getState();
    // Whoever took over would in turn be ended by the next language.
    if (recovery || error === DUB_REPLACED) {
      skipped.push(...languages.slice(index + 1).map(({ lang }) => lang));
      break;
    }
  }
  endBatch();
  patch({ phase: settledPhase(dubSession.getState()) });
  return skipped;
}
