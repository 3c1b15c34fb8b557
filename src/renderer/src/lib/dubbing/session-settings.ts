import type { FitOptions } from '#shared/wire/dubbing.ts';
import { translationTargetCode } from '../languages/language-codes.ts';
import { dubLocked } from './dub-lock.ts';
import { dubSession, patch } from './dub-session.ts';
import type { DubPhase, DubSession, DubTarget, TranslationQuality } from './session-fields.ts';
import { isLanguageCode } from './languages.ts';
import { unlessEmpty, withFields } from './line-fields.ts';

function change(fields: Partial<DubSession>): void {
  if (!dubLocked()) patch(fields);
}

type Production = Pick<
  DubSession,
  'sourceLanguage' | 'numSpeakers' | 'timingStrategy' | 'voiceMatch' | 'steps' | 'guidance' | 'speed' | 'instruct'
>;
type TranslationOptions = Pick<
  DubSession,
  'autoGlossary' | 'reflectPass' | 'condenseSuggest' | 'dialect' | 'translationInstructions'
>;

/** Like the setters below it does nothing while a step works or was cut off. */
export const setDubProduction = (fields: Partial<Production>): void => change(fields);

export const setDubTranslationOptions = (fields: Partial<TranslationOptions>): void => change(fields);

export const setDubQuality = (quality: TranslationQuality): void =>
  change(quality === 'agent' ? { quality } : { quality, agentCli: undefined });

/** undefined gives one back to the backend's default. */
export const setDubFitOptions = (fields: FitOptions): void =>
  change({ fitOptions: unlessEmpty(withFields(dubSession.getState().fitOptions ?? {}, fields)) });

export function setDubMultiTargets(targets: readonly DubTarget[]): void {
  const valid = targets.filter(({ lang, code }) => isLanguageCode(code) && lang.trim());
  change({ multiTargets: valid.filter(({ code }, index) => valid.findIndex((one) => one.code === code) === index) });
}

/** Shows all lines in another language. It is no step of its own for undo. */
export const setDubTarget = (target: string): void => patch({ target });

/** Shows the lines in another of the languages. The one that showed stays among them. */
export function switchEditingLanguage({ lang, code }: DubTarget): void {
  const { target, multiTargets } = dubSession.getState();
  const shown = translationTargetCode(target);
  if (!shown || code === shown) return;
  const others = multiTargets.filter((other) => other.code !== code);
  patch({ target: lang, multiTargets: [...others, { lang: target, code: shown }] });
}

/** Shows the lines in a language again that they may have been turned away from, or that another one has replaced. */
export function returnToLanguage(target: DubTarget): void {
  // Among several the one that shows stays one of them.
  if (dubSession.getState().multiTargets.length > 0) switchEditingLanguage(target);
  else setDubTarget(target.lang);
}

export const dismissDubError = (): void => patch({ error: null, failure: null, asrModelMissing: null });

/** Where a step that works on the lines in place was started, if the session is still that of its job. */
export function returnToPhase(job: string | null, origin: DubPhase): void {
  const { jobId, phase } = dubSession.getState();
  if (jobId === job && phase !== origin) patch({ phase: origin });
}
