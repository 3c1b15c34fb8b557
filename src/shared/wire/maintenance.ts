/** Removing and moving what the application and its backend have stored. */

export type DiskResetScope = 'settings' | 'content' | 'engines' | 'tools' | 'models' | 'caches' | 'logs';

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

export interface UninstallTarget {
  key: 'data' | 'env' | 'logs' | 'userenv' | 'models';
  path: string;
  shared: boolean;
  exists: boolean;
  size_bytes: number;
}
