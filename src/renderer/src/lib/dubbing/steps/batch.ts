import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { dubLocked } from '../dub-lock.ts';
import { dubSession, patch } from '../dub-session.ts';
import type { DubSession, DubTarget } from '../session-fields.ts';
import { linesIn } from '../line-language.ts';
import type { StepEnd } from './run.ts';

/** Counts the runs over several languages and the cancels: a run whose number is past stops. */
let current = 0;
/** What the session goes back to when the run that is on ends, in whatever way. */
let first: DubTarget | null = null;

/** The run that is on, for whoever keeps a way back from all that it does. */
export const currentBatch = (): string | undefined => (first ? `batch ${current}` : undefined);

/**
 * A run shows one language after the other, under the name of the one chosen before. Whatever ends it, name and words
 * go back to its first language together: otherwise one language would be edited and spoken as another.
 */
export function endBatch(): void {
  current += 1;
  if (!first) return;
  const { lang, code } = first;
  first = null;
  const { target: shown, segments, multiTargets } = dubSession.getState();
  patch({
    target: lang,
    multiTargets: multiTargets.filter((target) => target.code !== code),
    segments: linesIn(segments, code, translationTargetCode(shown)),
    batchProgress: undefined,
  });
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
  const { target: shown, multiTargets } = dubSession.getState();
  const shownCode = translationTargetCode(shown);
  const home = shownCode ? { lang: shown, code: shownCode } : languages[0]!;
  first = home;
  // While another language shows, the first is one of those besides: a run that is killed takes none away.
  const named = languages.some(({ code }) => code === home.code) ? languages : [home, ...languages];
  const others = multiTargets.filter(({ code }) => !named.some((one) => one.code === code));
  patch({ multiTargets: [...named, ...others] });
  const skipped: string[] = [];
  for (const [index, target] of languages.entries()) {
    patch({
      batchProgress: { current: index + 1, total: languages.length, language: target.lang },
      languagesLeft: languages.slice(index + 1),
    });
    const end = await work(target, stopped);
    if (stopped()) return null;
    if (end !== 'complete') skipped.push(target.lang);
    if (dubSession.getState().recovery) {
      skipped.push(...languages.slice(index + 1).map(({ lang }) => lang));
      break;
    }
  }
  endBatch();
  patch({ phase: settledPhase(dubSession.getState()) });
  return skipped;
}
