/*
 * Puts the update page of the settings together from one UpdateState. The state comes from the
 * host through useUpdateState, or is made up locally where the bridge offers no updates. Status,
 * notes and release history depend on that state, whereas the backup line and the changelog load
 * their own data and show up regardless of it.
 */
import { Download } from 'lucide-react';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { appVersion, getBridge } from '#page/lib/bridge.ts';
import { useUpdateState } from '#page/lib/updates/use-update-state.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { MarkdownLite } from '../notes/markdown-lite.tsx';
import { BackupLine } from './backup-line.tsx';
import { ReleaseHistory } from './release-history.tsx';
import { UpdateStatus } from './update-status.tsx';
import { WhatsNew } from './whats-new.tsx';

/** Outside the application's window nobody can update it. */
const outside = (): UpdateState => ({ status: 'unsupported', currentVersion: appVersion(), progress: 0 });
/**
 * Turns a failed request for the state into a state of its own, so the page shows an error with
 * its text instead of loading on. The later status replaces the "unsupported" spread in before it.
 */
const unanswered = (error: unknown): UpdateState => ({ ...outside(), status: 'error', error: describeError(error) });

/** How the application's update stands, the choices about it, and what has changed from version to version. */
export function UpdateSettings() {
  const { t } = useTranslation();
  // Called even without a bridge, since hooks must run in the same order on each render; the next
  // line then ignores its result. While told is still empty, the skeleton stands in for the
  // status.
  const told = useUpdateState({ unanswered });
  const state = getBridge()?.updates ? told : outside();
  return (
    <>
      {state ? <UpdateStatus state={state} /> : <SettingsRowsSkeleton label={t('common.loading')} rows={1} />}
      {state?.notes && (
        <SettingsSection title={t('updates.notes_for', { version: state.availableVersion ?? '' })} icon={<Download />}>
          <MarkdownLite text={state.notes} className="px-4 py-3" />
        </SettingsSection>
      )}
      <BackupLine />
      <WhatsNew />
      {state?.releasesPage && <ReleaseHistory state={state} />}
    </>
  );
}
