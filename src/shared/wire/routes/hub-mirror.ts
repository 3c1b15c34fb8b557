/*
 * Reads, changes and tests where models are downloaded from; all three answer with a
 * `MirrorState`.
 */
import { oneOf, text } from '../fields.ts';
import type { MirrorState } from '../outside.ts';
import { gives, route } from '../route.ts';

export const state = route('GET /api/settings/hf-mirror', {
  summary: 'Where models are downloaded from',
  gives: gives<MirrorState>(),
});

/**
 * Both fields are required, so an address is sent in the mode `auto` too.
 */
export const choose = route('PUT /api/settings/hf-mirror', {
  summary: 'Download models from somewhere else',
  json: { url: text, mode: oneOf('auto', 'manual') },
  gives: gives<MirrorState>(),
});

export const test = route('POST /api/settings/hf-mirror/test', {
  summary: 'Whether the hub can be reached',
  gives: gives<MirrorState>(),
});
