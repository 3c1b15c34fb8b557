/** What somebody has made, counted. */
export interface UsageSummary {
  takes: number;
  /** In seconds since the epoch. */
  first_at?: number | null;
  audio_seconds: number;
  voices: number;
  active_days: number;
  dubs: number;
  starred: number;
  by_mode?: UsageCount[];
  by_language?: UsageCount[];
}

export interface UsageCount {
  name: string;
  count: number;
}
