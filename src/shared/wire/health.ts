/** How a speech backend is. */
export interface BackendHealth {
  status: string;
  version: string;
  device: string;
  /** It has work that goes on without anybody's help, if only the backend runs. */
  unattended_work?: boolean;
}

/** Whether anybody uses the backend. */
export interface BackendActivity {
  /** Open requests. */
  inflight: number;
  /** Running jobs. */
  busy: unknown[];
  /** Since the last request. */
  idle_seconds: number;
}
