import { randomUUID } from 'node:crypto';
import { oneOf, text } from '../http/fields.ts';
import { jsonRoute, route } from '../http/route.ts';
import { notFound } from '../refusal.ts';

export const exported = [
  route('GET /export/history', 'The files saved so far, newest first', ({ service }) => service.saves.value),

  jsonRoute(
    'POST /export/record',
    'Remember where a file was saved',
    { filename: text, destination_path: text, mode: oneOf('audio', 'video', 'file') },
    async ({ service }, save) => {
      const entry = { id: randomUUID(), ...save, created_at: Date.now() / 1000 };
      service.saves.value = [entry, ...service.saves.value];
      await service.saves.save();
      service.announce('export_history');
      return entry;
    },
  ),

  route('DELETE /export/history/{id}', 'Forget a saved file; the file stays', async ({ service, params }) => {
    const left = service.saves.value.filter(({ id }) => id !== params['id']);
    if (left.length === service.saves.value.length) throw notFound('Saved file');
    service.saves.value = left;
    await service.saves.save();
    service.announce('export_history');
    return {};
  }),
];
