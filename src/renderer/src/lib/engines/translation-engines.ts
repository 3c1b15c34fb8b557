/*
 * Loads the list of translation engines, selects one of them, and works out which languages an
 * engine can reach. The list is taken through `usableEntries`, so readers get `engines` from there
 * and not straight from the answer. A list that has loaded isn't polled; only a failed read is
 * repeated on a timer.
 */
import { useQuery } from '@tanstack/react-query';
import type { TranslationEngine, TranslationEngineList } from '#shared/wire/engines.ts';
import * as translatorRoutes from '#shared/wire/routes/translators.ts';
import { apiJson } from '../api/client.ts';
import { notJson, usableEntries } from '../api/usable-answer.ts';
import { IDLE_STATUS_POLL_MS, relaxWhenBackendBusy } from '../backend/poll.ts';
import { useBackendReachable } from '../backend/status.ts';
import { queryKeys } from '../api/query-keys.ts';

const STALE_MS = 30_000;

export async function fetchTranslationEngines(signal?: AbortSignal): Promise<TranslationEngineList> {
  const list = await apiJson(translatorRoutes.list, signal && { signal }).catch(notJson);
  return { ...list, engines: usableEntries<TranslationEngine>(list?.engines, 'id', 'display_name') };
}

export const useTranslationEngines = () =>
  useQuery({
    queryKey: queryKeys.translationEngines,
    queryFn: ({ signal }) => fetchTranslationEngines(signal),
    staleTime: STALE_MS,
    // The timer stops by itself, as the first successful read changes the status from 'error'.
    refetchInterval: ({ state }) => (state.status === 'error' ? relaxWhenBackendBusy(IDLE_STATUS_POLL_MS) : false),
    enabled: useBackendReachable(),
  });

export const selectTranslationEngine = (id: string) => apiJson(translatorRoutes.select, { json: { engine_id: id } });

/**
 * The codes of the languages into which the engine translates: from the source, or from any while that isn't known.
 * undefined restricts nothing.
 */
export function translationReach(
  engine: TranslationEngine | undefined,
  source?: string,
): readonly string[] | undefined {
  if (!engine?.reach) return undefined;
  // Targets shared by several sources appear once: { en: ['de', 'fr'], de: ['fr'] } gives ['de',
  // 'fr'].
  if (!source) return [...new Set(Object.values(engine.reach).flat())];
  // Only the part before the first hyphen is looked up: 'pt-BR' becomes 'pt'. The source comes
  // first in the result, so an engine without an entry for it yields just ['pt'].
  const [language = source] = source.toLowerCase().split('-');
  return [language, ...(engine.reach[language] ?? [])];
}

/** Older backends tell only whether it is installed. */
export const translationEngineReady = ({ ready, installed }: TranslationEngine): boolean => ready ?? installed;
