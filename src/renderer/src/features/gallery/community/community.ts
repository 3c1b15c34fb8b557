/*
 * Fetches the shared voices page by page and holds the rules for telling them apart, searching
 * them and turning one into a profile. Both queries wait until the backend is reachable and count
 * as fresh for five minutes. The views combine the parts: loaded pages are flattened, passed
 * through uniqueCommunityItems and then through searchCommunity.
 */
import { keepPreviousData, useInfiniteQuery, useQuery } from '@tanstack/react-query';
import { tr } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { nextOffset, readListPage } from '#page/lib/api/pages.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { matcher } from '#page/lib/format/matcher.ts';
import { webLink } from '#page/lib/web-link.ts';
import { describedVoice } from '#page/speech/voices/detail-label.ts';
import type { CommunityItem } from '#shared/wire/gallery.ts';
import * as communityRoutes from '#shared/wire/routes/community.ts';

const PAGE = 100;
const STALE_MS = 300_000;
const NEW_FOR_MS = 30 * 24 * 3600 * 1000;

/** Stands for all packs, and for all languages. */
export const ANY = '*';

/**
 * Empty strings fall through as well as missing values, so an item with id 7 and neither
 * repository nor source gets 'community:default:7'.
 */
export const communityKey = ({ _source_repo, source, id }: CommunityItem): string =>
  `community:${_source_repo || source || 'default'}:${id}`;

export const wordsOf = ({ instruct, audio }: CommunityItem): string => instruct || audio?.ref_text || '';

/** The same voice comes from several catalogues, and twice where pages overlap. */
export function uniqueCommunityItems(items: readonly CommunityItem[]): CommunityItem[] {
  const seen = new Set<string>();
  return items.filter((item) => {
    // Either key is enough to drop an item. Two catalogues offering a preset as 'Anna' and ' anna
    // ' with equal words differ in the first key but share the second, so the earlier one stays.
    // Keys are recorded for kept items only.
    const keys = [communityKey(item), `${item.type}:${item.name.trim().toLocaleLowerCase()}:${wordsOf(item).trim()}`];
    if (keys.some((key) => seen.has(key))) return false;
    for (const key of keys) seen.add(key);
    return true;
  });
}

export function searchCommunity(items: readonly CommunityItem[], search: string): CommunityItem[] {
  const matches = matcher(search);
  return items.filter(
    ({ name, instruct, audio, author, language }) =>
      matches(name, instruct, audio?.ref_text, author, language) ||
      // Only where nothing else is found: naming its details takes time in a long list.
      matches(instruct && describedVoice(tr, instruct)),
  );
}

export function isNew({ added_at }: CommunityItem, now = Date.now()): boolean {
  // Counted from midnight UTC of the day given. Ten days gives true, exactly thirty gives false,
  // and a future day has a negative age and is not new. A missing or malformed day gives NaN,
  // which fails both comparisons.
  const age = now - Date.parse(`${added_at}T00:00:00Z`);
  return age >= 0 && age < NEW_FOR_MS;
}

/** The page of whoever has a handle there; the application's own name is nobody's. */
export const authorPage = (author: string | undefined): string | null =>
  author && /^[a-z\d][a-z\d-]{0,38}$/i.test(author) && author.toLowerCase() !== 'ondrelle'
    ? `https://github.com/${author}`
    : null;

export const communityAsProfile = ({ id, name }: CommunityItem, signal: AbortSignal): Promise<{ profile_id: string }> =>
  apiJson(communityRoutes.use, { path: { id }, query: { name }, signal });

export const useCommunity = (pack: string, language: string) =>
  useInfiniteQuery({
    queryKey: queryKeys.communityGallery(pack, language),
    // ANY is the page's own marker and is not sent; undefined takes its place for the backend.
    queryFn: ({ pageParam, signal }) => {
      return readListPage(
        communityRoutes.list,
        {
          offset: pageParam,
          limit: PAGE,
          pack: pack === ANY ? undefined : pack,
          lang: language === ANY ? undefined : language,
        },
        ['id', 'name'],
        signal,
      );
    },
    initialPageParam: 0,
    getNextPageParam: nextOffset,
    staleTime: STALE_MS,
    placeholderData: keepPreviousData,
    enabled: useBackendReachable(),
  });

const SHARED = ['preset', 'voice'] as const;

/**
 * Null when webLink does not accept the address; useSubmitPages then leaves that type out.
 */
async function submitAddress(type: (typeof SHARED)[number], signal: AbortSignal): Promise<string | null> {
  const { url } = await apiJson(communityRoutes.submitAddress, { query: { type }, signal });
  return webLink(url);
}

/** What can be shared, with the page for it. A backend may know none. */
export const useSubmitPages = () =>
  useQuery({
    queryKey: queryKeys.communitySubmit,
    queryFn: async ({ signal }) => {
      // One failed request does not take the other with it. Results keep the order of SHARED, so
      // the index still names the type: if 'preset' fails, 'voice' is found at index 1.
      const pages = await Promise.allSettled(SHARED.map((type) => submitAddress(type, signal)));
      return pages.flatMap((page, at) =>
        page.status === 'fulfilled' && page.value ? [{ type: SHARED[at]!, url: page.value }] : [],
      );
    },
    staleTime: STALE_MS,
    enabled: useBackendReachable(),
  });
