/** The programs with which the backend reads and writes other formats. */
export const mediaPrograms = ['ffmpeg', 'ffprobe'] as const;
export type MediaTool = (typeof mediaPrograms)[number];

export interface ToolState {
  ok?: boolean;
  version?: string;
  path?: string;
  /** Where the one in use comes from. */
  origin?: string;
  /** False where none came with the backend; one that doesn't say so may have it. */
  own?: boolean;
}

export interface LongOperation {
  state: 'idle' | 'running' | 'done' | 'error';
  /** From 0 to 1. */
  progress?: number;
}

export interface MediaToolsStatus {
  ready?: boolean;
  tools?: Partial<Record<MediaTool, ToolState>> & {
    /** `overlay_version` was installed over the one that came with the backend. */
    ytdlp?: Pick<ToolState, 'version' | 'own'> & { overlay_version?: string | null };
  };
  /** Work that goes on by itself; a backend that can't do it names none. */
  ops?: { acquire?: LongOperation; ytdlp_update?: LongOperation };
}

/** One thing that the work needs. A status that is neither "pass" nor "warn" has failed. */
export interface PreflightCheck {
  id: string;
  status: string;
  label: string;
  detail?: string;
  fix?: string;
}

export interface PreflightReport {
  /** Nothing keeps the setup from going on. */
  ok?: boolean;
  checks: PreflightCheck[];
}
