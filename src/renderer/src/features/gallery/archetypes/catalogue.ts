/*
 * Fetches the ready-made voices in one of two ways, between which useCatalogue chooses by
 * `favoritesOnly`. Normally an infinite query loads page after page as the list asks for more. For
 * favorites, everything that fits the other filters is read first and then narrowed to the starred
 * ids on the page. Both ways answer in the same shape, and their `enabled` conditions exclude each
 * other, so at most one of the two queries is enabled.
 */
import { keepPreviousData, useInfiniteQuery, useQuery, type InfiniteData } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { nextOffset } from '#page/lib/api/pages.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { notJson, usableEntries } from '#page/lib/api/usable-answer.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { ARCHETYPES_STALE_MS, type ArchetypeFilters, readArchetypes } from '#page/lib/voices/archetypes.ts';
import { useFavorites } from '#page/lib/voices/favorites.ts';
import type { ListPage } from '#shared/wire/list-page.ts';
import type { ArchetypeCategory, ArchetypeVoice } from '#shared/wire/gallery.ts';
import * as archetypeRoutes from '#shared/wire/routes/archetypes.ts';
import type { ChosenFacets } from './facets.ts';

const PAGE = 60;
/**
 * Larger than PAGE because here the whole result is read in one go: with full pages, 1200 voices
 * take 3 requests instead of 20.
 */
const FAVORITES_PAGE = 500;

export interface CatalogueFilters {
  query: string;
  /** Empty: all. */
  category: string;
  facets: ChosenFacets;
  favoritesOnly: boolean;
}

type Narrowing = Omit<CatalogueFilters, 'favoritesOnly'>;

/**
 * The facets are spread first, so the query and the category win should a facet bear the same key.
 */
const searchOf = ({ query, category, facets }: Narrowing) =>
  ({ ...facets, q: query, use_case: category }) satisfies ArchetypeFilters;

/** Everything that fits the filters: which of it has a star, only the page knows. */
export async function favoriteCatalogue(filters: Narrowing, signal: AbortSignal): Promise<ArchetypeVoice[]> {
  const found: ArchetypeVoice[] = [];
  // Pages are read one after another, since each tells where the next begins. The end is undefined
  // and not a falsy value, because the first offset is 0.
  for (let offset: number | undefined = 0; offset !== undefined;) {
    // Once the query is cancelled, no further page is asked for, even if the last one had already
    // arrived.
    signal.throwIfAborted();
    const page = await readArchetypes({ ...searchOf(filters), limit: FAVORITES_PAGE, offset }, signal);
    found.push(...page.items);
    offset = nextOffset(page);
  }
  return found;
}

export const useArchetypeCategories = () =>
  useQuery({
    queryKey: queryKeys.archetypeCategories,
    queryFn: async ({ signal }) =>
      usableEntries<ArchetypeCategory>(
        await apiJson(archetypeRoutes.categories, { signal }).catch(notJson),
        'id',
        'name',
      ),
    staleTime: ARCHETYPES_STALE_MS,
    enabled: useBackendReachable(),
  });

/**
 * Stands outside the hook so that `select` stays the same function between renders, and TanStack
 * Query can keep the flattened list until the pages change.
 */
const voicesOf = ({ pages }: InfiniteData<ListPage<ArchetypeVoice>>) => pages.flatMap(({ items }) => items);

/** The ready-made voices that fit the filters, as many pages of them as were asked for. */
export function useCatalogue({ favoritesOnly, ...filters }: CatalogueFilters) {
  const reachable = useBackendReachable();
  const favorites = useFavorites();
  // With the previous data as placeholder, the old voices stay in sight while changed filters
  // load, and `isPending` is then false. `paged` is part of the key because what is cached here is
  // a series of pages, not a plain list.
  const list = useInfiniteQuery({
    queryKey: queryKeys.archetypes({ ...filters, paged: true }),
    queryFn: ({ pageParam, signal }) =>
      readArchetypes({ ...searchOf(filters), offset: pageParam, limit: PAGE }, signal),
    initialPageParam: 0,
    getNextPageParam: nextOffset,
    select: voicesOf,
    staleTime: ARCHETYPES_STALE_MS,
    placeholderData: keepPreviousData,
    enabled: reachable && !favoritesOnly,
  });
  // The stars aren't part of the key. Taking one away narrows the list below at once, with no new
  // request.
  const starred = useQuery({
    queryKey: queryKeys.archetypeFavorites(filters),
    queryFn: ({ signal }) => favoriteCatalogue(filters, signal),
    staleTime: ARCHETYPES_STALE_MS,
    enabled: reachable && favoritesOnly && favorites.length > 0,
  });
  // Without favorites the query is disabled and could stay pending for good. That case is
  // therefore answered without it: an empty list that isn't loading. `more` is undefined because
  // all pages have been read already.
  if (favoritesOnly)
    return {
      voices: favorites.length > 0 ? (starred.data ?? []).filter(({ id }) => favorites.includes(id)) : [],
      loading: favorites.length > 0 && starred.isPending,
      error: starred.error,
      refetch: starred.refetch,
      more: undefined,
    };
  return {
    voices: list.data ?? [],
    loading: list.isPending,
    error: list.error,
    refetch: list.refetch,
    more: list.hasNextPage ? { busy: list.isFetchingNextPage, load: () => void list.fetchNextPage() } : undefined,
  };
}
