/*
 * Lets the pages exchange their shared values with this device, and steers how the device
 * synchronises with the account's cloud. All state lives in service.sync; the handlers only turn
 * requests into plain arguments for it. Routes that change the set-up answer with the status read
 * after the change, while a page's write and a request to hurry answer with an empty object. A
 * page asks for news since a sequence number, and a missing or unreadable number counts as 0.
 */
import type { SyncChoices, SyncedDevices } from '#shared/wire/cloud-sync.ts';
import { anything, flag, integer, list, optional, record, text } from '../../http/fields.ts';
import { jsonRoute, route } from '../../http/route.ts';
import { CHOICES } from '../../sync/synced-keys.ts';

/**
 * Gives each known choice a boolean, whatever was sent. Only a literal true switches one on: a
 * missing choice, 1 or “true” all become false, and unknown keys are dropped. A request therefore
 * has to name every choice that should stay on.
 */
const readChoices = (given: Record<string, unknown>): SyncChoices =>
  Object.fromEntries(CHOICES.map((choice) => [choice, given[choice] === true])) as SyncChoices;

/** What the pages keep and share with other devices, through the account's cloud. */
const local = [
  route('GET /api/cloud-sync/local/keys', 'What is shared', ({ service }) => service.sync.keys),

  route('GET /api/cloud-sync/local', 'What has changed since a number', ({ service, query }) =>
    service.sync.newsSince(Number(query.get('since')) || 0),
  ),

  jsonRoute(
    'PUT /api/cloud-sync/local',
    'What a page has changed',
    { key: text, value: optional(anything), seen_seq: integer, age_ms: optional(integer) },
    async ({ service }, { key, value, seen_seq: seen, age_ms: age = 0 }) => {
      // A page sends the number it had seen along with the value, and an age in milliseconds that
      // counts as 0 when left out. The value itself may be missing, and is then passed on as
      // undefined.
      await service.sync.write(key, value, seen, age);
      return {};
    },
  ),
];

export const cloudSync = [
  ...local,

  route('GET /api/cloud-sync/status', 'What is synchronised, and how it goes', ({ service }) => service.sync.status),

  route('POST /api/cloud-sync/start', 'There is an account to synchronise with', ({ service }) => {
    // Nothing is awaited here, so the status in the reply is the one right after the call to
    // start.
    service.sync.start();
    return service.sync.status;
  }),

  route('POST /api/cloud-sync/stop', 'Stop synchronising', async ({ service }) => {
    // Awaited, so that the status is read only once stopping has finished.
    await service.sync.stop();
    return service.sync.status;
  }),

  route('POST /api/cloud-sync/run', 'Ask the cloud now', ({ service }) => {
    // Only gives the push and replies at once; how the run goes has to be read from the status
    // route.
    service.sync.hurry();
    return {};
  }),

  jsonRoute(
    'POST /api/cloud-sync/on',
    'Set this device up',
    { choices: record, new_device: optional(flag) },
    async ({ service }, { choices, new_device: isNew = false }) => {
      // A device counts as a known one unless the request says that it is new.
      await service.sync.turnOn(readChoices(choices), isNew);
      return service.sync.status;
    },
  ),

  jsonRoute(
    'PUT /api/cloud-sync/choices',
    'Choose what this device shares',
    { choices: record, remove_from_cloud: optional(list) },
    async ({ service }, { choices, remove_from_cloud: removed = [] }) => {
      // Filtering CHOICES, and not the list that was sent, drops unknown names and duplicates
      // before they reach the sync.
      await service.sync.choose(
        readChoices(choices),
        CHOICES.filter((choice) => removed.includes(choice)),
      );
      return service.sync.status;
    },
  ),

  route('POST /api/cloud-sync/confirm-deletes', 'Many removals are meant', async ({ service }) => {
    await service.sync.confirmRemovals();
    return service.sync.status;
  }),

  route('POST /api/cloud-sync/use-choices-of/{device}', 'Choose as another device', async ({ service, params }) => {
    // The route's pattern contains {device}, which is why the parameter is taken as present.
    await service.sync.chooseLike(params['device']!);
    return service.sync.status;
  }),

  route('GET /api/cloud-sync/devices', 'The devices of the account', ({ service }): SyncedDevices => ({
    devices: service.sync.devices,
  })),

  route('POST /api/cloud-sync/devices/{id}/revoke', 'Remove another device', async ({ service, params }) => {
    await service.sync.removeDevice(params['id']!);
    return service.sync.status;
  }),
];
