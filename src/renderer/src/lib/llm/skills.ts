import { useQuery } from '@tanstack/react-query';
import { apiJson } from '../api/client.ts';
import { useBackendReachable } from '../backend/status.ts';
import { queryKeys } from '../api/query-keys.ts';

/** One task for which the backend may use a language model. */
export interface LlmSkill {
  id: string;
  /** Keys of the interface's texts. */
  name_key: string;
  description_key: string;
  enabled: boolean;
  /** It can work now. */
  ready: boolean;
  /** The provider that it uses in place of the active one. */
  provider_override?: string;
  provider_display_name?: string;
}

export interface LlmSkills {
  skills: LlmSkill[];
}

const STALE_MS = 30_000;

export const useLlmSkills = () =>
  useQuery({
    queryKey: queryKeys.llmSkills,
    queryFn: ({ signal }) => apiJson<LlmSkills>('/api/settings/llm-skills', { signal }),
    staleTime: STALE_MS,
    enabled: useBackendReachable(),
  });

const agentFitSkillIds = ['cinematic_translation', 'slot_fitting'];

/** Whether the backend can translate and fit dubbed lines as well as an agent program does. */
export const agentFitSkillsReady = (answer: LlmSkills | undefined): boolean =>
  agentFitSkillIds.every((id) => answer?.skills.some((skill) => skill.id === id && skill.enabled && skill.ready));
