/*
 * Hands the wishes of a client to the sync of the service, which holds all the state. Calls that
 * change how syncing runs answer with the status as it is after the change, so a client needs no
 * second request.
 */
import * as routes from '#shared/wire/routes/cloud-sync.ts';
import { serve } from '../../http/serve.ts';

export const cloudSync = serve(routes, {
  keys: ({ service }) => service.sync.keys,
  // Without a number to start from, the news is asked for from 0.
  news: ({ service, query: { since = 0 } }) => service.sync.newsSince(since),
  // A write without an age counts as made just now.
  tell: async ({ service }, { key, value, seen_seq: seen, age_ms: age = 0 }) => {
    await service.sync.write(key, value, seen, age);
    return {};
  },

  status: ({ service }) => service.sync.status,
  start: ({ service }) => {
    // Nothing is awaited here, so the status is the one right after the call.
    service.sync.start();
    return service.sync.status;
  },
  stop: async ({ service }) => {
    // Awaited, so that the status is read only once stopping is done.
    await service.sync.stop();
    return service.sync.status;
  },
  hurry: ({ service }) => {
    service.sync.hurry();
    return {};
  },

  turnOn: async ({ service }, { choices, new_device: isNew = false }) => {
    await service.sync.turnOn(choices, isNew);
    return service.sync.status;
  },
  choose: async ({ service }, { choices, remove_from_cloud: removed }) => {
    await service.sync.choose(choices, removed);
    return service.sync.status;
  },
  confirmDeletes: async ({ service }) => {
    await service.sync.confirmRemovals();
    return service.sync.status;
  },
  chooseLike: async ({ service, params }) => {
    await service.sync.chooseLike(params.device);
    return service.sync.status;
  },

  devices: ({ service }) => ({ devices: service.sync.devices }),
  revoke: async ({ service, params }) => {
    await service.sync.removeDevice(params.id);
    return service.sync.status;
  },
});
