/*
 * Keeps the history of saved files, newest first. Recording and forgetting store the changed list
 * first and announce it afterwards, so listeners who then read the list find the change in it.
 */
import { randomUUID } from 'node:crypto';
import * as routes from '#shared/wire/routes/exports.ts';
import { keptList } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import { say } from '../texts.ts';

export const exported = serve(routes, {
  list: ({ service: { saves } }) => keptList(saves.value, saves),

  record: async ({ service }, save) => {
    // The time is in seconds, with a fraction, and is set last so that a sent value cannot replace
    // it.
    const entry = { id: randomUUID(), ...save, created_at: Date.now() / 1000 };
    await service.saves.change((saves) => [entry, ...saves]);
    service.announce('export_history');
    return entry;
  },

  forget: async ({ service, params }) => {
    const entry = service.saves.value.find(({ id }) => id === params.id);
    if (!entry) throw notFound(say('Saved file not found'));
    await service.saves.change((saves) => saves.filter((other) => other !== entry));
    service.announce('export_history');
    return {};
  },
});
