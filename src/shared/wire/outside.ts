export interface MirrorState {
  /** "auto": the backend picks a server; "manual": the user has. */
  mode: string;
  configured: string;
  presets: { label: string; url: string }[];
  /** How the last test of the automatic choice went. */
  auto?: { reachable: boolean; endpoint: string; latency_ms?: number | null } | null;
  restart_required: boolean;
}

/** The server elsewhere that writes recordings down. Its key never comes back from the backend. */
export interface AsrOpenAiCompatConfig {
  base_url: string;
  model: string;
  has_key: boolean;
}

export interface AsrCompatTestResult {
  ok: boolean;
  /** Whether the server offers the model; nothing when it doesn't say. */
  model_found?: boolean | null;
  latency_ms?: number;
  status?: string;
  http_status?: number;
  detail?: string;
}

/** One place that a token for the model hub can come from. The token itself never gets here. */
export interface TokenSource {
  source: 'app' | 'env' | 'hf-cli';
  set: boolean;
  masked?: string | null;
  /** Whether the hub has accepted it; nothing when it wasn't asked. */
  whoami_ok?: boolean | null;
  whoami_user?: string | null;
}

export interface TokenState {
  sources: TokenSource[];
  /** The source in use. */
  active?: string | null;
}
