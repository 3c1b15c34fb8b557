/*
 * Links to the repository and shows its number of stars once that is known. `fetchStarCount`
 * throws on any answer it can't use, and the query then leaves the count as it was, so the link
 * works with or without it. The number is asked for again every 20 minutes while the window is in
 * use.
 */
import { useQuery } from '@tanstack/react-query';
import { Star } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import { outsideLink } from '#page/lib/outside-link.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { IconTool } from './icon-tool.tsx';
import { queryKeys } from '#page/lib/api/query-keys.ts';

const REFRESH_MS = 20 * 60_000;
const REQUEST_MS = 8000;

export async function fetchStarCount(address: string, signal: AbortSignal): Promise<number> {
  // Ends with whichever comes first, the query's own cancelling or 8 seconds.
  const response = await fetch(address, {
    credentials: 'omit',
    referrerPolicy: 'no-referrer',
    signal: AbortSignal.any([signal, AbortSignal.timeout(REQUEST_MS)]),
  });
  if (!response.ok) throw new Error('GitHub star count unavailable');
  const { stargazers_count: count } = (await response.json()) as { stargazers_count?: unknown };
  // The answer's shape isn't guaranteed, so a missing count, a text such as "12", 1.5 or -1 is
  // refused before it can be shown.
  if (!Number.isSafeInteger(count) || Number(count) < 0) throw new Error('Invalid GitHub star count');
  return Number(count);
}

/** Leads to the code's repository. Nothing shows while there is no public one, and no count before a real one is known. */
export function GithubStar() {
  const { repository } = outsideAddresses;
  // The query sits in a component of its own, so nothing is requested while there is no
  // repository.
  return repository && <StarLink {...repository} />;
}

function StarLink({ home, facts }: { home: string; facts: string }) {
  const { t } = useTranslation();
  const { data: count } = useQuery({
    queryKey: queryKeys.githubStars,
    queryFn: ({ signal }) => fetchStarCount(facts, signal),
    staleTime: REFRESH_MS,
    gcTime: REFRESH_MS,
    refetchInterval: REFRESH_MS,
    refetchIntervalInBackground: false,
    retry: false,
  });
  const label = t('support.star_github');
  // A count of 12345 reads "12.3K" on the button and "12,345" in the hint.
  return (
    <IconTool
      size="sm"
      className="text-xs"
      label={label}
      hint={count === undefined ? label : `${label} · ${count.toLocaleString('en')}`}
      render={<a {...outsideLink(home)} />}
    >
      <Star aria-hidden />
      {t('support.star_short')}
      {count !== undefined && (
        <span className="tabular-nums">
          {count.toLocaleString('en', { notation: 'compact', maximumFractionDigits: 1 })}
        </span>
      )}
    </IconTool>
  );
}
