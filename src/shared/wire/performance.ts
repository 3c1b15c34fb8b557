import type { ModelFamily } from './models.ts';

/** From the quickest to the best. */
export const performanceTiers = ['fast', 'balanced', 'quality', 'max'] as const;
export type PerformanceTier = (typeof performanceTiers)[number];

export interface ComputeDeviceState {
  /** "auto", or a family of devices. */
  value: string;
  available_families: string[];
  effective_family: string;
  env_pinned?: boolean;
  override_ignored?: boolean;
  restart_required?: boolean;
}

export interface CudaDeviceState {
  /** "auto", "disabled", or one of the devices. */
  value: string;
  devices: { value: string; index: number; name: string }[];
  env_pinned?: boolean;
  restart_required?: boolean;
}

/** For the words about a state. */
type GpuReportParams = Record<string, string | number>;

export interface GpuReport {
  state?: string;
  /** For the words about the state and the remedies. */
  params?: GpuReportParams;
  /** What the engines calculate with. */
  torch?: { version?: string; kind?: string };
  gpus?: { name: string; vram_gb?: number }[];
  options?: string[];
  engines?: { kind: string; id: string; name: string; code: string; params?: GpuReportParams }[];
}

export interface PinnableSwitch {
  enabled: boolean;
  /** The backend's environment decides. */
  env_pinned?: boolean;
  /** What the engines run on. */
  device?: string;
  /** False where there is nothing to switch. */
  available?: boolean;
}

/** "original" leaves the picture as it is. */
export const videoResolutions = ['original', '2160p', '1440p', '1080p', '720p', '480p'] as const;
type VideoResolution = (typeof videoResolutions)[number];

export interface VideoExportState {
  encoder: 'software' | 'hardware';
  /** One of `resolutions`. */
  max_resolution: VideoResolution;
  resolutions: readonly VideoResolution[];
  hardware_encoders: readonly string[];
}

/** What the backend's machine is doing right now. Memory in GB, loads in percent. */
export interface DeviceUsage {
  cpu: number;
  cpu_model?: string;
  cpu_physical_cores?: number;
  cpu_logical_cores?: number;
  cpu_frequency_ghz?: number;
  ram: number;
  total_ram: number;
  /** Null when the backend can't read it; `vram` then tells what the application itself holds. */
  gpu_utilization: number | null;
  gpu_active: boolean;
  gpu_name?: string | null;
  vram: number;
  total_vram: number;
}

export type HardwareVerdict = 'fits' | 'limited' | 'unknown';

/** The choice between speed and quality, as the backend fits it to the machine. */
export interface PerformanceProfileState {
  global: PerformanceTier | 'auto';
  /** The tier in force. */
  effective: Partial<Record<ModelFamily, PerformanceTier>>;
  /** The families whose tier can be set now. */
  applicable_families?: ModelFamily[];
  /** Those that have tiers at all. */
  implemented_families?: ModelFamily[];
  selections?: Partial<Record<ModelFamily, { engine?: string; model?: string; label?: string }>>;
  /** The settings that the tier comes to. */
  targets?: Partial<
    Record<
      ModelFamily,
      {
        engine?: string;
        model?: string;
        steps?: number;
        postprocess?: boolean;
        beam_size?: number;
        max_active_paths?: number;
        num_beams?: number;
      }
    >
  >;
  /** The speech engines whose steps and post-processing follow the tier. */
  tts_tiered_engines?: readonly string[];
  plan?: {
    status: HardwareVerdict;
    /** What "auto" stands for on this machine. */
    resolved?: PerformanceTier;
    max_status?: HardwareVerdict;
    families?: Partial<Record<ModelFamily, { reason: 'fits' | 'memory' | 'installed' | 'kept' | 'unknown' }>>;
    hardware?: { ram_gb?: number; cpu_threads: number; vram_gb?: number };
  };
}
