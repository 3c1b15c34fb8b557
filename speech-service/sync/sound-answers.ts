import * as v from 'valibot';
import { growing, ifSound, usually } from '#shared/utils/stored.ts';
import { cloudCopy } from './ledger.ts';

/** What of the cloud's answers is read here. One that lacks any of it makes no sense. */

const isChosen = usually(v.boolean(), false);
const device = growing({
  id: v.string(),
  name: v.string(),
  platform: usually(v.string(), ''),
  os_version: usually(v.string(), ''),
  last_seen_at: usually(v.string(), ''),
  choices: growing({ settings: isChosen, shortcuts: isChosen, favorites: isChosen }),
});
export type SyncDevice = v.InferOutput<typeof device>;

/** What the cloud says of the account with every answer to `read`. */
const account = growing({
  /** `format` grows with what older applications couldn't read. */
  collections: v.array(growing({ name: v.string(), enabled: v.boolean(), format: ifSound(v.number()) })),
  usage: growing({
    used_bytes: v.number(),
    limit_bytes: v.number(),
    collections: ifSound(v.array(growing({ name: v.string(), bytes: v.number(), items: v.number() }))),
  }),
  devices: v.array(device),
});
export type CloudAccount = v.InferOutput<typeof account>;

export const news = growing({
  /** The cloud's clock, in milliseconds. */
  now: v.number(),
  items: v.array(cloudCopy),
  /** Everything up to this version was told. */
  version: v.number(),
  more: v.boolean(),
  account,
});

export const outcome = growing({
  now: v.number(),
  taken: v.array(cloudCopy),
  /** In their place the cloud has something that the sender didn't know of. */
  newer: v.array(cloudCopy),
  /** There was no room for these. */
  full: v.array(v.string()),
});
