/** What a person can have synchronised. Each is a collection of the cloud's. */
export const syncChoices = ['settings', 'shortcuts', 'favorites'] as const;
export type SyncChoice = (typeof syncChoices)[number];
export type SyncChoices = Record<SyncChoice, boolean>;

/** How the backend's sync with the cloud stands. */
export interface CloudSyncStatus {
  /** Sync was set up on this device. */
  enabled: boolean;
  /** For whom; a backend that syncs for one person alone doesn't say it. */
  account_id?: string;
  device_id: string;
  choices: SyncChoices;
  /** What the cloud can keep; it may have paused some of it. */
  collections: { name: string; enabled: boolean }[];
  usage: { used_bytes: number; limit_bytes: number; collections?: { name: string; bytes: number; items: number }[] };
  status: {
    stopped?: string;
    storage_full: boolean;
    offline: boolean;
    /** Many removals that wait for somebody to confirm them. */
    pending_mass_delete?: { count: number };
    /** What was overruled by newer changes of other devices, newest last. */
    conflicts: { keys: string[] }[];
    paused: Record<string, boolean>;
    /** Collections that this version of the application can't read. */
    needs_update: string[];
  };
  other_devices: { device_id: string }[];
}

/** One of the person's devices. */
export interface SyncedDevice {
  id: string;
  name: string;
  platform: string;
  os_version: string;
  last_seen_at: string;
  current: boolean;
}

/** What the pages share at present, by the names in local storage. */
export interface SyncedKeys {
  keys: string[];
  /** Those that hold a plain text, and those of which a part belongs to the device. */
  raw?: string[];
  partial?: string[];
}

/** What has changed since a page last asked. */
export interface SyncNews {
  /** In the order in which they are applied. */
  values: { key: string; value?: unknown }[];
  seq: number;
}

export interface SyncedDevices {
  devices: SyncedDevice[];
}
