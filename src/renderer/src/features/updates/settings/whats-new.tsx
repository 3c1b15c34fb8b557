/*
 * Shows what the latest versions have brought, loaded from the backend's changelog through a
 * cached query. One chosen version decides which row is unfolded, so opening a row closes the one
 * before. The section is an extra: with nothing to show it vanishes altogether, without a loading
 * or error message.
 */
import { useQuery } from '@tanstack/react-query';
import { Sparkles } from 'lucide-react';
import { useState } from 'react';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { usableEntries } from '#page/lib/api/usable-answer.ts';
import * as versionRoutes from '#shared/wire/routes/versions.ts';
import type { ChangelogRelease } from '#shared/wire/versions.ts';
import { BulletList, MarkdownLite } from '../notes/markdown-lite.tsx';
import { ReleaseRow } from './release-row.tsx';

/**
 * Within these 5 minutes a return to the page reuses the cached changelog.
 */
const FRESH_MS = 5 * 60_000;

const useChangelog = () =>
  useQuery({
    queryKey: queryKeys.changelog,
    async queryFn({ signal }) {
      // Passing the signal on lets the query abort the request when its result is no longer
      // wanted.
      const { available, releases } = await apiJson(versionRoutes.changelog, { query: { limit_versions: 5 }, signal });
      // An unavailable changelog becomes an empty list, not an error, which hides the section.
      // Entries are checked by their version, which later serves as row key and as the mark of the
      // open row.
      return available ? usableEntries<ChangelogRelease>(releases, 'version') : [];
    },
    staleTime: FRESH_MS,
  });

/** What the last versions have brought, as the backend tells it. */
export function WhatsNew() {
  const { t } = useTranslation();
  // data is undefined while the first load runs or after it has failed; the default treats both
  // like an empty changelog.
  const { data: releases = [] } = useChangelog();
  /** Null once all are closed. */
  const [chosen, choose] = useState<string | null>();
  // Relies on the backend sending the newest version first, as nothing is sorted here.
  const [newest] = releases;
  if (!newest) return null;
  // Undefined means that nobody has touched a row yet, so the newest is open. Null must stay
  // distinct from it: with ?? in place of this test, closing the newest row would open it again at
  // once.
  const shown = chosen === undefined ? newest.version : chosen;
  return (
    <SettingsSection title={t('update.whats_new')} icon={<Sparkles />}>
      {releases.map(({ version, date, intro, sections = [] }) => (
        <ReleaseRow
          key={version}
          version={version}
          date={date}
          open={shown === version}
          onOpenChange={(open) => choose(open ? version : null)}
        >
          {intro && <MarkdownLite text={intro} />}
          {sections.map(({ title, bullets = [] }, at) => (
            <div key={at} lang="en" className="grid gap-1">
              {title && <h3 className="text-xs font-medium text-muted-foreground">{title}</h3>}
              <BulletList bullets={bullets} />
            </div>
          ))}
        </ReleaseRow>
      ))}
    </SettingsSection>
  );
}
