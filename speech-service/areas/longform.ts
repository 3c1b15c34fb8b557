import { list } from '../http/fields.ts';
import { jsonRoute } from '../http/route.ts';
import { startBook } from '../narration/start.ts';
import { binding, readBinding, readChapters, reading, readPlans } from '../narration/wish.ts';

export const longform = [
  jsonRoute(
    'POST /longform/render',
    'Make an audiobook of a story, for as long as the caller listens',
    { chapters: list, ...reading, ...binding },
    (call, { chapters, ...wish }) => {
      const bound = readBinding(call.service, wish);
      const order = readChapters(call.service, readPlans(chapters), wish);
      return startBook(call, { type: 'story', title: bound.details.title ?? '', ...order, binding: bound });
    },
  ),
];
