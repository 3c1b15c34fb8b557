import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { translationTargetLabel } from '#page/lib/languages/language-codes.ts';
import { joinList } from '#page/i18n/joined.ts';
import { i18n, tr } from '#page/i18n/index.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { type DubTarget, isSettled } from '#page/lib/dubbing/session-fields.ts';
import { hasCompleteTranslation } from '#page/lib/dubbing/progress.ts';
import { setDubQuality } from '#page/lib/dubbing/session-settings.ts';
import { generateDub, generateDubBatch } from '#page/lib/dubbing/steps/generate.ts';
import { resumeDub } from '#page/lib/dubbing/steps/stop.ts';
import {
  areAllWritten,
  translateDub,
  translateDubBatch,
  translateDubBatchWithAgent,
  translateDubWithAgent,
} from '#page/lib/dubbing/steps/translate.ts';
import { announce } from '#page/lib/announce.ts';
import { toast } from '#page/lib/toast.ts';
import { waitsForTranslation } from './targets.ts';
import type { Translator } from './translator.ts';

/** A run of several languages goes on without those that failed; one that was cancelled has none to tell. */
function tellLeftOut(languages: readonly string[] | null): void {
  if (!languages?.length) return;
  // The reason stands above the lines already.
  if (languages.length === 1 && dubSession.getState().error) return;
  const notice = toast.error(
    tr('dub.multi_lang_skipped', {
      langs: joinList(languages.map((language) => languageLabel(language, i18n.language))),
    }),
  );
  // Whatever is begun next may make up for it.
  const unsubscribe = dubSession.subscribe(({ phase }) => {
    if (isSettled(phase)) return;
    unsubscribe();
    toast.dismiss(notice);
  });
}

/**
 * Runs the languages for which the engine isn't asked in vain, and then tells which wait for somebody to paste their
 * translation.
 */
async function runPossible(
  { engine, reach }: Translator,
  targets: readonly DubTarget[],
  runAll: (possible: readonly DubTarget[]) => Promise<string[] | null>,
): Promise<string[] | null> {
  const session = dubSession.getState();
  const waiting = targets.filter((target) => waitsForTranslation(session, target, reach));
  const possible = targets.filter((target) => !waiting.includes(target));
  const leftOut = possible.length > 0 ? await runAll(possible) : null;
  tellLeftOut(leftOut);
  if (engine && waiting.length > 0 && (leftOut || possible.length === 0)) {
    const languages = joinList(waiting.map(({ lang }) => languageLabel(lang, i18n.language)));
    toast.warning(tr('dub.translator_lacks', { engine: engine.display_name, languages }));
  }
  return leftOut;
}

/** The page says it in the same words as the time before, which is nothing new to a screen reader. */
function tellReady(step: 'translate' | 'done', isComplete: boolean): void {
  if (isComplete) announce(tr(`checkpoint.${step}_title`));
}

async function translateWithProgram({ code, target, targets, agent }: Translator): Promise<void> {
  if (!agent || !code) return;
  const translateOne = async () => {
    const end = await translateDubWithAgent(code, agent.id, target);
    if (end === 'cancelled') return null;
    return end === 'failed' ? [target] : [];
  };
  const leftOut = await (targets.length > 1 ? translateDubBatchWithAgent(targets, agent.id) : translateOne());
  tellLeftOut(leftOut);
  if (leftOut?.length === 0) toast.success(tr('dub.agent_translation_complete', { agent: agent.label }));
}

/** Translates into every chosen language. With `byAgent` an agent does it, whatever quality is set. */
export async function translateTargets(translator: Translator, byAgent = false): Promise<void> {
  const { code, targets, engine, ready, agent, skilled } = translator;
  if (code && areAllWritten(targets)) return void toast.info(tr('dub.translations_kept'));
  const agentMode = byAgent || dubSession.getState().quality === 'agent';
  if (agentMode && agent && code) return translateWithProgram(translator);
  if (!engine || !ready || !code || (agentMode && !skilled)) return;
  if (byAgent) setDubQuality('agent');
  if (targets.length > 1) {
    const leftOut = await runPossible(translator, targets, (possible) => translateDubBatch(possible, engine.id));
    tellReady('translate', leftOut?.length === 0);
  } else tellReady('translate', (await translateDub(code, engine.id)) === 'complete');
}

/** Nothing is left to translate, so that no engine is needed. */
export function allTranslated({ targets }: Pick<Translator, 'targets'>): boolean {
  const { segments } = dubSession.getState();
  return targets.every(({ code }) => hasCompleteTranslation(segments, code));
}

async function speak(language: string, code: string, lines?: readonly string[]): Promise<void> {
  const options = lines ? { regenOnly: [...lines], preview: lines.length > 0 } : {};
  tellReady('done', (await generateDub(language, code, options)) === 'complete');
}

/** Speaks lines of one language anew, whichever shows. */
export const speakAnew = (code: string, lines: readonly string[]): Promise<void> =>
  speak(translationTargetLabel(code) ?? code, code, lines);

/** Speaks every chosen language; with `lines` only these anew, where there is one language. */
export async function generateTargets(translator: Translator, lines?: readonly string[]): Promise<void> {
  const { code, target, targets, engine, ready } = translator;
  if (!code) return;
  if (targets.length <= 1) await speak(target, code, lines);
  else if ((engine && ready) || allTranslated(translator)) {
    const leftOut = await runPossible(translator, targets, (possible) => generateDubBatch(possible, engine?.id));
    tellReady('done', leftOut?.length === 0);
  }
}

/** Goes on with what was cut off, and then with the languages that were to follow. */
export async function resumeWork(translator: Translator): Promise<void> {
  const { languagesLeft = [] } = dubSession.getState();
  const end = await resumeDub();
  if (end === 'complete' && languagesLeft.length > 0)
    await runPossible(translator, languagesLeft, (possible) => generateDubBatch(possible, translator.engine?.id));
}
