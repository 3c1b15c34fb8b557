/*
 * Tells what recent versions brought, and about the copy of the lists made before this version
 * changed them.
 */
import { number, optional } from '../fields.ts';
import { gives, route } from '../route.ts';
import type { Changelog, DatabaseBackupState } from '../versions.ts';

/**
 * The number of versions can be left out.
 */
export const changelog = route('GET /api/settings/changelog', {
  summary: 'What the last versions have brought',
  query: { limit_versions: optional(number) },
  gives: gives<Changelog>(),
});

export const databaseBackup = route('GET /api/settings/db-backup', {
  summary: 'The copy of all lists from before this version first changed them',
  gives: gives<DatabaseBackupState>(),
});
