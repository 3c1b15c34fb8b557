/*
 * Describes how this device shares its data through an account: a page reads and tells local
 * changes, and other routes start, stop and set up the synchronising or deal with the account's
 * devices. No route here is open to guests. Most that change something answer with the full
 * status, so a page can show the new state without a second request.
 */
import * as v from 'valibot';
import {
  syncChoices,
  type CloudSyncStatus,
  type SyncedDevices,
  type SyncedKeys,
  type SyncNews,
} from '../cloud-sync.ts';
import { anything, soundList, flag, integer, number, oneOf, optional, text } from '../fields.ts';
import { gives, route } from '../route.ts';

/** What isn't named isn't shared. */
const choices = /* @__PURE__ */ v.object(
  /* @__PURE__ */ v.entriesFromList(syncChoices, /* @__PURE__ */ v.fallback(/* @__PURE__ */ v.boolean(), false)),
);

export const keys = route('GET /api/cloud-sync/local/keys', {
  summary: 'What is shared',
  gives: gives<SyncedKeys>(),
});

/**
 * `since` may be left out, as on a first read when no number is known yet.
 */
export const news = route('GET /api/cloud-sync/local', {
  summary: 'What has changed since a number',
  query: { since: optional(number) },
  gives: gives<SyncNews>(),
});

/**
 * `value` and `age_ms` may be left out, but `key` and `seen_seq` may not.
 */
export const tell = route('PUT /api/cloud-sync/local', {
  summary: 'What a page has changed',
  json: { key: text, value: optional(anything), seen_seq: integer, age_ms: optional(integer) },
  gives: gives<object>(),
});

export const status = route('GET /api/cloud-sync/status', {
  summary: 'What is synchronised, and how it goes',
  gives: gives<CloudSyncStatus>(),
});

export const start = route('POST /api/cloud-sync/start', {
  summary: 'There is an account to synchronise with',
  gives: gives<CloudSyncStatus>(),
});

export const stop = route('POST /api/cloud-sync/stop', {
  summary: 'Stop synchronising',
  gives: gives<CloudSyncStatus>(),
});

export const hurry = route('POST /api/cloud-sync/run', {
  summary: 'Ask the cloud now',
  gives: gives<object>(),
});

/**
 * A choice that is missing or isn't a boolean is read as false and doesn't fail the request, so {
 * choices: {} } sets the device up with nothing shared.
 */
export const turnOn = route('POST /api/cloud-sync/on', {
  summary: 'Set this device up',
  json: { choices, new_device: optional(flag) },
  gives: gives<CloudSyncStatus>(),
});

/**
 * Send the whole set each time: a choice that is left out is read as false, so naming just the one
 * that changed would turn the others off.
 */
export const choose = route('PUT /api/cloud-sync/choices', {
  summary: 'Choose what this device shares',
  json: { choices, remove_from_cloud: optional(soundList(oneOf(...syncChoices))) },
  gives: gives<CloudSyncStatus>(),
});

export const confirmDeletes = route('POST /api/cloud-sync/confirm-deletes', {
  summary: 'Many removals are meant',
  gives: gives<CloudSyncStatus>(),
});

/**
 * Only the device is named; its choices aren't sent along.
 */
export const chooseLike = route('POST /api/cloud-sync/use-choices-of/{device}', {
  summary: 'Choose as another device',
  gives: gives<CloudSyncStatus>(),
});

export const devices = route('GET /api/cloud-sync/devices', {
  summary: 'The devices of the account',
  gives: gives<SyncedDevices>(),
});

export const revoke = route('POST /api/cloud-sync/devices/{id}/revoke', {
  summary: 'Remove another device',
  gives: gives<CloudSyncStatus>(),
});
