import { readDescription } from '../speech/description.ts';
import { text } from '../http/fields.ts';
import { jsonRoute } from '../http/route.ts';

export const design = [
  jsonRoute(
    'POST /design/describe',
    'The details of a voice that a description tells',
    { description: text },
    (_, wish) => readDescription(wish.description),
  ),
];
