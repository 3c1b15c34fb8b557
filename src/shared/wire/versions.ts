/**
 * Plain shapes for the newest database backup and the changelog; `latest`, `releases` and
 * `sections` may be absent, so readers must check.
 */
export interface DatabaseBackupState {
  available: boolean;
  /** `created_at` is in seconds. */
  latest?: { created_at: number; path: string; size_bytes: number } | null;
}

export interface ChangelogRelease {
  version: string;
  date?: string;
  intro?: string;
  sections?: { title?: string; bullets?: string[] }[];
}

export interface Changelog {
  available?: boolean;
  releases?: readonly ChangelogRelease[];
}
