/*
 * Answers with the changelog and with the backup that is found in the data folder.
 */
import * as routes from '#shared/wire/routes/versions.ts';
import { releases } from '../../changelog.ts';
import { serve } from '../../http/serve.ts';
import { findBackup } from '../../state/backup.ts';

export const versionSettings = serve(routes, {
  // A limit of 3 gives the first three releases; 0 or less gives them all.
  changelog: ({ query: { limit_versions: limit = 0 } }) => ({
    available: true,
    releases: releases.slice(0, limit > 0 ? limit : undefined),
  }),

  databaseBackup: async ({ service }) => ({ available: true, latest: await findBackup(service.settings.dataDir) }),
});
