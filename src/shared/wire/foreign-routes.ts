import { flag, text } from './fields.ts';
import type { PinnableSwitch } from './performance.ts';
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

/** Here a dub is a film or a saved project. */
export const clearDubs = route('DELETE /dub/history', {
  summary: 'Forget every dub',
  gives: gives<object>(),
});

export const switchResident = route('PUT /api/settings/perf/gguf-resident', {
  summary: 'Choose whether the GGUF runtime stays loaded',
  json: { enabled: flag },
  gives: gives<PinnableSwitch>(),
});
