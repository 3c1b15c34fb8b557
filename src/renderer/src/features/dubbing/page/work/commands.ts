import { tr } from '#page/i18n/index.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { hasCompleteTranslation } from '#page/lib/dubbing/progress.ts';
import { setDubQuality } from '#page/lib/dubbing/session-settings.ts';
import { generateDub, generateDubBatch } from '#page/lib/dubbing/steps/generate.ts';
import {
  translateDub,
  translateDubBatch,
  translateDubBatchWithAgent,
  translateDubWithAgent,
} from '#page/lib/dubbing/steps/translate.ts';
import { toast } from '#page/lib/toast.ts';
import type { Translator } from './translator.ts';

/** A run of several languages goes on without those that failed. */
function tellSkipped(languages: readonly string[]): boolean {
  if (languages.length > 0) toast.error(tr('dub.multi_lang_skipped', { langs: languages.join(', ') }));
  return languages.length > 0;
}

async function translateWithProgram({ code, target, targets, agent }: Translator): Promise<void> {
  if (!agent || !code) return;
  const skipped =
    targets.length > 1
      ? await translateDubBatchWithAgent(targets, agent.id)
      : (await translateDubWithAgent(code, agent.id, target))
        ? []
        : [target];
  if (!tellSkipped(skipped)) toast.success(tr('dub.agent_translation_complete', { agent: agent.label }));
}

/** Translates into every chosen language. With `byAgent` an agent does it, whatever quality is set. */
export async function translateTargets(translator: Translator, byAgent = false): Promise<void> {
  const { code, targets, engine, ready, agent, skilled } = translator;
  const agentMode = byAgent || dubSession.getState().quality === 'agent';
  if (agentMode && agent && code) return translateWithProgram(translator);
  if (!engine || !ready || !code || (agentMode && !skilled)) return;
  if (byAgent) setDubQuality('agent');
  if (targets.length > 1) tellSkipped(await translateDubBatch(targets, engine.id));
  else await translateDub(code, engine.id);
}

/** An agent has translated everything, so that no engine is needed. */
export function translatedByAgent({ targets }: Pick<Translator, 'targets'>): boolean {
  const { agentCli, segments } = dubSession.getState();
  return Boolean(agentCli) && targets.length > 1 && targets.every(({ code }) => hasCompleteTranslation(segments, code));
}

/** Speaks every chosen language; with `lines` only these anew, where there is one language. */
export async function generateTargets(translator: Translator, lines?: readonly string[]): Promise<void> {
  const { code, target, targets, engine, ready } = translator;
  if (!code) return;
  if (targets.length <= 1)
    await generateDub(target, code, lines ? { regenOnly: [...lines], preview: lines.length > 0 } : {});
  else if ((engine && ready) || translatedByAgent(translator)) tellSkipped(await generateDubBatch(targets, engine?.id));
}
