/*
 * Answers with the release notes and with the backup of the lists found in the data folder.
 */
import type { Changelog, DatabaseBackupState } from '#shared/wire/versions.ts';
import { releases } from '../../changelog.ts';
import { route } from '../../http/route.ts';
import { findBackup } from '../../state/backup.ts';

export const versionSettings = [
  route('GET /api/settings/changelog', 'What the last versions have brought', ({ query }): Changelog => {
    // Number(null) is 0 and a word gives NaN; neither is above 0, so both bring all releases,
    // while "3" brings the first three.
    const limit = Number(query.get('limit_versions'));
    return { available: true, releases: releases.slice(0, limit > 0 ? limit : undefined) };
  }),
  route(
    'GET /api/settings/db-backup',
    'The copy of all lists from before this version first changed them',
    async ({ service }): Promise<DatabaseBackupState> => ({
      available: true,
      latest: await findBackup(service.settings.dataDir),
    }),
  ),
];
