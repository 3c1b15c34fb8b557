import { useDub } from '#page/lib/dubbing/dub-session.ts';
import type { DubTarget } from '#page/lib/dubbing/session-fields.ts';
import { dubSourceLanguage } from '#page/lib/dubbing/languages.ts';
import {
  translationEngineReady,
  translationReach,
  useTranslationEngines,
} from '#page/lib/engines/translation-engines.ts';
import { agentFitSkillsReady, useLlmSkills } from '#page/lib/llm/skills.ts';
import type { AgentAvailability } from '#shared/wire/agents.ts';
import type { TranslationEngine } from '#shared/wire/engines.ts';
import { useTranslationAgents } from './agents.ts';
import { useLanguagePacks, type LanguagePacks } from './language-packs.ts';
import { useTargetCode, useTargets } from './targets.ts';

/** Who can translate the lines, and into what. */
export interface Translator {
  code: string | undefined;
  /** The name of the same language. */
  target: string;
  targets: readonly DubTarget[];
  engine: TranslationEngine | undefined;
  packs: LanguagePacks;
  /** Codes of the languages into which the engine translates this source; undefined: it isn't known to lack any. */
  reach: readonly string[] | undefined;
  /** The engine has all that it needs. */
  ready: boolean;
  /** The chosen program, where there is one. */
  agent: AgentAvailability | undefined;
  agents: readonly AgentAvailability[];
  /** The backend's own language model can do an agent's work. */
  skilled: boolean;
  /** It isn't known yet whether any agent can. */
  lookingForAgents: boolean;
}

export function useTranslator(): Translator {
  const target = useDub((session) => session.target);
  const code = useTargetCode();
  const targets = useTargets();
  const { data } = useTranslationEngines();
  const engine = data?.engines.find(({ id }) => id === data.active);
  const packs = useLanguagePacks(engine?.id, targets);
  const { agents, chosen: agent, loading } = useTranslationAgents();
  const skills = useLlmSkills();
  const source = useDub(({ sourceLanguage, sourceLang }) => dubSourceLanguage(sourceLanguage, sourceLang));
  return {
    code,
    target,
    targets,
    engine,
    packs,
    reach: translationReach(engine, source),
    ready: engine !== undefined && translationEngineReady(engine) && !packs.blocked,
    agent,
    agents,
    skilled: agentFitSkillsReady(skills.data),
    lookingForAgents: loading || skills.isLoading,
  };
}
