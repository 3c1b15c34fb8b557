import { apiJson } from '../api/client.ts';

export interface MemoryAfterFlush {
  /** In use, in gigabytes as the backend rounds them. */
  ram_after: number;
  vram_after: number;
  unloaded_model?: boolean;
}

/** Unloads every model of the backend and clears its caches. */
export const freeMemory = (): Promise<MemoryAfterFlush> =>
  apiJson('/system/flush-memory?unload_model=true', { method: 'POST' });
