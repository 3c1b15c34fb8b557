import { keepPreviousData, useQuery } from '@tanstack/react-query';
import type { ListPage } from '#shared/wire/list-page.ts';
import type { ArchetypeVoice, KeptVoice } from '#shared/wire/gallery.ts';
import { apiJson } from '../api/client.ts';
import { readListPage } from '../api/pages.ts';
import { queryKeys } from '../api/query-keys.ts';

export type ArchetypeFilters = Readonly<Record<string, string | number | boolean | null | undefined>>;

export const ARCHETYPES_STALE_MS = 300_000;

export const readArchetypes = (query: URLSearchParams, signal?: AbortSignal): Promise<ListPage<ArchetypeVoice>> =>
  readListPage('/archetypes', query, ['id', 'name'], signal);

/** Filters without a value are left out. */
export function listArchetypes(filters: ArchetypeFilters, signal?: AbortSignal): Promise<ListPage<ArchetypeVoice>> {
  const given = Object.entries(filters).filter(([, value]) => value !== '' && value !== null && value !== undefined);
  return readArchetypes(new URLSearchParams(given.map(([key, value]) => [key, String(value)])), signal);
}

/** The last answer stays until the next one is there. */
export const useArchetypes = (filters: ArchetypeFilters = {}, enabled = true) =>
  useQuery({
    queryKey: queryKeys.archetypes(filters),
    queryFn: ({ signal }) => listArchetypes(filters, signal),
    staleTime: ARCHETYPES_STALE_MS,
    placeholderData: keepPreviousData,
    enabled,
  });

/** Makes a saved voice of it, which then stands for it everywhere. */
export const archetypeAsProfile = (id: string, name?: string, signal?: AbortSignal): Promise<KeptVoice> =>
  apiJson(`/archetypes/${encodeURIComponent(id)}/use${name ? `?name=${encodeURIComponent(name)}` : ''}`, {
    method: 'POST',
    signal: signal ?? null,
  });
