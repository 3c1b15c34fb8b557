/*
 * Reads lists of archetype voices, directly or through the query cache, and asks the backend to
 * make a kept voice of one. The hook and direct callers share `readArchetypes`, and the filters
 * are part of the cache key. When a voice is kept, an empty name counts as none given.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import type { ListPage } from '#shared/wire/list-page.ts';
import type { ArchetypeVoice, KeptVoice } from '#shared/wire/gallery.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as archetypeRoutes from '#shared/wire/routes/archetypes.ts';
import { apiJson } from '../api/client.ts';
import { readListPage } from '../api/pages.ts';
import { queryKeys } from '../api/query-keys.ts';

export type ArchetypeFilters = NonNullable<AskedOf<typeof archetypeRoutes.list>['query']>;

/**
 * Five minutes, in which mounting the hook again with the same filters is served from the cache.
 */
export const ARCHETYPES_STALE_MS = 300_000;

export const readArchetypes = (filters: ArchetypeFilters, signal?: AbortSignal): Promise<ListPage<ArchetypeVoice>> =>
  readListPage(archetypeRoutes.list, filters, ['id', 'name'], signal);

/** The last answer stays until the next one is there. */
export const useArchetypes = (filters: ArchetypeFilters = {}, enabled = true) =>
  useQuery({
    queryKey: queryKeys.archetypes(filters),
    // Passing the signal on lets the query abort a request that no component waits for any more.
    queryFn: ({ signal }) => readArchetypes(filters, signal),
    staleTime: ARCHETYPES_STALE_MS,
    placeholderData: keepPreviousData,
    enabled,
  });

/** Makes a saved voice of it, which then stands for it everywhere. */
export const archetypeAsProfile = (id: string, name?: string, signal?: AbortSignal): Promise<KeptVoice> =>
  apiJson(archetypeRoutes.use, { path: { id }, query: { name: name || undefined }, signal: signal ?? null });
