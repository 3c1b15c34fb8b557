/** Removing and moving what the application and its backend have stored. */

/** In the order in which they are listed and removed. */
export const DISK_RESET_SCOPES = ['settings', 'content', 'engines', 'tools', 'models', 'caches', 'logs'] as const;
export type DiskResetScope = (typeof DISK_RESET_SCOPES)[number];

/** What a person can have cleared. The page itself clears its preferences and the history. */
export type ResetScope = DiskResetScope | 'ui_prefs' | 'history';

export interface ResetScopeEntry {
  key: ResetScope;
  paths: string[];
  size_bytes: number;
  exists: boolean;
  /** Other programs use these files too. */
  shared: boolean;
  needs_restart: boolean;
}
export interface ResetReport {
  removed: string[];
  failed: string[];
  refused: string[];
  freed_bytes: number;
  restarted: boolean;
}

export interface RelocationPlan {
  source: string;
  target: string;
  size_bytes: number;
  file_count: number;
  /** Good for one move, for some minutes. */
  authorization: string;
}
export type RelocationStage =
  | 'stopping'
  | 'copying'
  | 'switching'
  | 'restarting'
  | 'cleaning'
  | 'done'
  | 'rolling_back';
export interface RelocationResult {
  path: string;
  size_bytes: number;
  file_count: number;
  removed_source: boolean;
  /** Why the old folder stays: something was written there while it was being copied. */
  source_changed?: true;
}

/** A library that was in use before another one. */
export interface OtherLibrary {
  path: string;
  /** It can be opened now. */
  there: boolean;
  /** Its drive was away, and somebody went on without it. */
  missed?: true;
}

export interface UninstallTarget {
  key: 'data' | 'env' | 'logs' | 'userenv' | 'models';
  path: string;
  shared: boolean;
  exists: boolean;
  size_bytes: number;
}
