import { flag, text } from './fields.ts';
import { gives, route } from './route.ts';
import type { Watermark } from './watermark.ts';

/** What only other speech backends can do: the built-in service serves none of these. */

export const reveal = route('POST /export/reveal', {
  summary: 'Show a file in the file manager',
  json: { path: text },
  gives: gives<object>(),
});

export const setWatermark = route('POST /watermark/settings', {
  summary: 'Mark speech as made by a machine, or do without',
  query: { invisible: flag },
  gives: gives<Partial<Watermark>>(),
});
