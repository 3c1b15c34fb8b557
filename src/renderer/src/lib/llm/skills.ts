/*
 * Asks the backend for its language-model skills and judges from the answer whether dubbed lines
 * can be translated and fitted there.
 */
import { useQuery } from '@tanstack/react-query';
import type { LlmSkills } from '#shared/wire/language-models.ts';
import * as languageRoutes from '#shared/wire/routes/language-models.ts';
import { apiJson } from '../api/client.ts';
import { useBackendReachable } from '../backend/status.ts';
import { queryKeys } from '../api/query-keys.ts';

/**
 * Within these 30 seconds a component that mounts gets the cached answer without a new request.
 */
const STALE_MS = 30_000;

export const useLlmSkills = () =>
  useQuery({
    queryKey: queryKeys.llmSkills,
    queryFn: ({ signal }) => apiJson(languageRoutes.skills, { signal }),
    staleTime: STALE_MS,
    enabled: useBackendReachable(),
  });

/**
 * Both must be listed, enabled and ready; an answer that hasn't come yet counts as no.
 */
const agentFitSkillIds = ['cinematic_translation', 'slot_fitting'];

/** Whether the backend can translate and fit dubbed lines as well as an agent program does. */
export const agentFitSkillsReady = (answer: LlmSkills | undefined): boolean =>
  agentFitSkillIds.every((id) => answer?.skills.some((skill) => skill.id === id && skill.enabled && skill.ready));
