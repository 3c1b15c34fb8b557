/** How a speech backend is. */
export interface BackendHealth {
  status: string;
  version: string;
  device: string;
  /** It has work that goes on without anybody's help, if only the backend runs. */
  unattended_work?: boolean;
}

/** What a backend calls its work. One from elsewhere may have other names. */
export type BackendWork =
  | 'audiobook'
  | 'call'
  | 'convert'
  | 'dictate'
  | 'dub'
  | 'effect'
  | 'export'
  | 'generate'
  | 'glossary'
  | 'install'
  | 'preview'
  | 'previews'
  | 'story'
  | 'transcribe'
  | 'translate';

/** Whether anybody uses the backend. */
export interface BackendActivity {
  /** Open requests. */
  inflight: number;
  /** Running jobs, each a `BackendWork`. */
  busy: unknown[];
  /** Since the last request. */
  idle_seconds: number;
}
