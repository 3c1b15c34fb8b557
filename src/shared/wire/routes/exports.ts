/*
 * Keeps a list of where files were saved: one call adds a record, one reads them all and one drops
 * a record by its `{id}`.
 */
import { oneOf, text } from '../fields.ts';
import type { ExportRecord } from '../projects.ts';
import { gives, route } from '../route.ts';

export const list = route('GET /export/history', {
  summary: 'The files saved so far, newest first',
  gives: gives<ExportRecord[]>(),
});

/**
 * Only the name, the path and the kind are sent, never the file itself.
 */
export const record = route('POST /export/record', {
  summary: 'Remember where a file was saved',
  json: { filename: text, destination_path: text, mode: oneOf('audio', 'video', 'file') },
  gives: gives<ExportRecord>(),
});

export const forget = route('DELETE /export/history/{id}', {
  summary: 'Forget a saved file; the file stays',
  gives: gives<object>(),
});
