/*
 * Keeps a list of files that were saved, without touching the files themselves. Reading hands out
 * the saves store as it is. Adding and forgetting pass a function to the store's change, wait for
 * it, and then announce export_history.
 */
import { randomUUID } from 'node:crypto';
import type { ExportRecord } from '#shared/wire/projects.ts';
import { oneOf, text } from '../http/fields.ts';
import { keptList } from '../http/reply.ts';
import { jsonRoute, route } from '../http/route.ts';
import { notFound } from '../refusal.ts';

export const exported = [
  route('GET /export/history', 'The files saved so far, newest first', ({ service: { saves } }) =>
    keptList<ExportRecord>(saves.value, saves),
  ),

  jsonRoute(
    'POST /export/record',
    'Remember where a file was saved',
    { filename: text, destination_path: text, mode: oneOf('audio', 'video', 'file') },
    async ({ service }, save): Promise<ExportRecord> => {
      // Date.now() counts milliseconds, so 5500 is kept as 5.5 seconds. The spread holds just the
      // three fields checked above.
      const entry = { id: randomUUID(), ...save, created_at: Date.now() / 1000 };
      // Putting the entry in front is what keeps the list newest first; nothing sorts it later.
      await service.saves.change((saves) => [entry, ...saves]);
      service.announce('export_history');
      return entry;
    },
  ),

  route('DELETE /export/history/{id}', 'Forget a saved file; the file stays', async ({ service, params }) => {
    const entry = service.saves.value.find(({ id }) => id === params['id']);
    if (!entry) throw notFound('Saved file');
    await service.saves.change((saves) => saves.filter((other) => other !== entry));
    service.announce('export_history');
    return {};
  }),
];
