/*
 * Turns an uploaded recording into an MP3 file; the bitrate is sent as text, not as a number.
 */
import { oneOf, optional, text, upload } from '../fields.ts';
import { type Bytes, gives, route } from '../route.ts';

export const encode = route('POST /stories/encode', {
  summary: 'Make an MP3 file of a recording',
  guests: true,
  form: { file: upload, format: optional(oneOf('mp3')), bitrate: optional(text) },
  gives: gives<Bytes>(),
});
