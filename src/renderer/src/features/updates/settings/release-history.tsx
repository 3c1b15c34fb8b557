/*
 * Lists the published releases in the update settings. The list comes over the bridge through a
 * cached query with a time limit, is narrowed to the user's channel and sorted here, and each
 * release becomes an unfolding row with its notes. A failed load offers a retry and a link to the
 * release page.
 */
import { useQuery } from '@tanstack/react-query';
import { Clock } from 'lucide-react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { abortableDelay } from '#page/lib/abortable-delay.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { dateFormat } from '#page/lib/format/formatters.ts';
import { releasePage } from '#page/lib/updates/release-page.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { MarkdownLite } from '../notes/markdown-lite.tsx';
import { LoadFailure } from './load-failure.tsx';
import { ReleaseRow } from './release-row.tsx';

/**
 * For 15 minutes the cached list counts as fresh, so coming back to the settings within that time
 * does not ask again.
 */
const FRESH_MS = 15 * 60_000;
const ANSWER_MS = 10_000;
/**
 * One shared instance, because retry recognises the timeout by identity. An error created anew for
 * each timeout would not match and would be retried.
 */
const TOO_LATE = new Error('The versions took too long to load');

const useReleases = () =>
  useQuery({
    queryKey: queryKeys.desktopReleases,
    queryFn: () =>
      Promise.race([
        getBridge()!.updates.listReleases(),
        abortableDelay(ANSWER_MS).then(() => Promise.reject(TOO_LATE)),
      ]),
    // Other errors get one second attempt: failures is 0 after the first failure and 1 after the
    // second. A timeout gets none, as the user has already waited the full 10 seconds.
    retry: (failures, error) => failures < 1 && error !== TOO_LATE,
    staleTime: FRESH_MS,
  });

/** The date comes from outside, as anything does. */
const isDate = (text: string) => !Number.isNaN(Date.parse(text));

/** All that was published, newest first; early versions only for those who take them. */
export function ReleaseHistory({ state }: { state: UpdateState }) {
  const { t, i18n } = useTranslation();
  const { currentVersion, channel } = state;
  const { data = [], isError, isLoading, refetch } = useReleases();
  // Both steps return new arrays, which leaves the cached data untouched. Dates are compared as
  // text, so they must share a sortable form: "2024-05-10" comes before "2024-04-30" in the list.
  // Equal dates keep the order they came in.
  const releases = data
    .filter(({ prerelease }) => channel === 'beta' || !prerelease)
    .toSorted((one, other) => (one.date < other.date ? 1 : one.date > other.date ? -1 : 0));
  return (
    <SettingsSection title={t('updates.releases')} icon={<Clock />}>
      {isError && (
        <LoadFailure title={t('updates.load_error')} onRetry={refetch}>
          <ExternalLink href={releasePage(state)}>{t('updates.open_releases')}</ExternalLink>
        </LoadFailure>
      )}
      {isLoading && <SettingsRowsSkeleton label={t('updates.loading')} rows={1} rowHeight="2.5rem" />}
      {!isError && !isLoading && releases.length === 0 && <SettingsNote>{t('updates.none')}</SettingsNote>}
      {releases.map(({ version, name, date, notes }) => (
        <ReleaseRow
          key={version}
          version={version}
          date={isDate(date) ? dateFormat(i18n.language).format(new Date(date)) : undefined}
          badge={version === currentVersion && <Badge variant="secondary">{t('updates.current')}</Badge>}
        >
          {name && name !== `v${version}` && <p className="font-medium">{name}</p>}
          {notes && <MarkdownLite text={notes} />}
        </ReleaseRow>
      ))}
    </SettingsSection>
  );
}
