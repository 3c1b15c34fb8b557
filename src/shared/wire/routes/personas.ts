/*
 * Turns a voice into one file and back: packing answers with bytes, and unpacking takes a file as
 * a form upload and answers with an `UnpackedVoice`.
 */
import { flag, optional, upload } from '../fields.ts';
import type { UnpackedVoice } from '../gallery.ts';
import { type Bytes, gives, route } from '../route.ts';

export const pack = route('POST /personas/export/{id}', {
  summary: 'Pack a voice into one file',
  guests: true,
  query: { include_reference: optional(flag) },
  gives: gives<Bytes>(),
});

export const unpack = route('POST /personas/import', {
  summary: 'Add a voice from its file',
  guests: true,
  form: { file: upload },
  gives: gives<UnpackedVoice>(),
});
