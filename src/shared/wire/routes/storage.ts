/*
 * Reports what fills the disks, and clears away temporary files.
 */
import { oneOf, optional } from '../fields.ts';
import { gives, route } from '../route.ts';
import type { ClearedFiles, StorageReport } from '../storage.ts';

export const report = route('GET /api/settings/storage', {
  summary: 'What takes how much room, and the disks that it lies on',
  // For backends that remember what they have measured.
  query: { refresh: optional(oneOf('1')) },
  gives: gives<StorageReport>(),
});

/**
 * An answer doesn't mean that everything went: files that stayed are listed in its errors, beside
 * the bytes that were freed.
 */
export const clearTemporary = route('POST /api/settings/storage/temp/clear', {
  summary: 'Remove temporary files that nothing uses',
  gives: gives<ClearedFiles>(),
});
