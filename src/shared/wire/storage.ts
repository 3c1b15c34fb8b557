/** What the backend tells of its folders and their disks. */
export interface StorageReport {
  warnings?: StorageWarning[];
  volumes: StorageVolume[];
  categories: StorageCategory[];
}

export interface StorageWarning {
  /** `low_disk`, `volume_pressure`, or another one for a folder that could not be measured whole. */
  kind: string;
  severity: string;
  path: string;
  free_gb: number;
  min_free_gb: number;
  used_percent: number;
}

export interface StorageVolume {
  /** The folder where the disk begins. */
  path: string;
  used_bytes: number;
  total_bytes: number;
  free_bytes: number;
  used_percent: number;
}

export interface StorageCategory {
  id: string;
  bytes: number;
  /** False: there may be more. */
  complete: boolean;
  path?: string;
  exists?: boolean;
  items?: { name: string; bytes: number }[];
  children?: { id: string; bytes: number; complete: boolean }[];
}

export interface ModelsDirectoryState {
  /** The folder that the user has chosen; the others say what holds without one. */
  configured?: string;
  effective?: string;
  default?: string;
  restart_required?: boolean;
  /** How many downloaded models the folder of the next start doesn't have. */
  left_behind?: number;
  /** The chosen folder was not there at the start, and is not there now. */
  away?: boolean;
}

/** What became of the temporary files. */
export interface ClearedFiles {
  freed_bytes: number;
  /** One for each that stayed. */
  errors: unknown[];
}
