import { useQuery } from '@tanstack/react-query';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from './status.ts';

/** What the backend tells of itself and its machine. */
export interface SystemInfo {
  /** Its data folder. */
  data_dir?: string;
  /** How it reaches the network; empty: directly. */
  proxy_url?: string | null;
  /** What translates, by its short name. */
  translate_provider?: string | null;
  /** Where it listens, and in development the interface; the first port to try for sharing. */
  backend_port?: number;
  ui_port?: number | null;
  share_port_base?: number;
  /** Where finished work lies. */
  outputs_dir?: string;
  platform?: string;
  /** The system by the name that people know. */
  os_version?: string;
  arch?: string;
  cpu_model?: string;
  /** Threads. */
  cpu_count?: number;
  ram_total_gb?: number;
  gpu_name?: string | null;
  vram_total_gb?: number;
  /** What it computes on; "cpu" without a graphics card. */
  device?: string;
  /** The models that speak and listen. */
  model_checkpoint?: string;
  asr_model?: string;
  /** The version of the interpreter that it runs in, if it does. */
  python?: string;
  /** How many seconds the work on one take may last, on the graphics card and on the processor. */
  generate_timeout_s?: number;
  cpu_generate_timeout_s?: number;
  /** Whether the environment that it was started in decides instead. */
  generate_timeout_shadowed?: boolean;
  cpu_generate_timeout_shadowed?: boolean;
  /** False where the next take already keeps to a new limit. */
  generate_timeout_restart_required?: boolean;
}

export const useSystemInfo = () =>
  useQuery({
    queryKey: queryKeys.systemInfo,
    queryFn: ({ signal }) => apiJson<SystemInfo>('/system/info', { signal }),
    enabled: useBackendReachable(),
  });
