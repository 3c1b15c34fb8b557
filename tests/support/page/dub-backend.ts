import type { DubSegment } from '#shared/wire/dub-line.ts';
import { dubLine } from './dubbing.ts';
import type { Answer } from './requests.ts';

/** Lines of a second each, one after the other: l0, l1, … */
export const linesOf = (...texts: string[]): DubSegment[] =>
  texts.map((text, index) => dubLine(`l${index}`, text, { start: index, end: index + 1 }));

type Event = Readonly<Record<string, unknown>>;
const encoder = new TextEncoder();
const frame = (event: Event) => encoder.encode(`data: ${JSON.stringify(event)}\n\n`);

/** The backend's report of a job that comes to its end, or breaks off after the last of these events. */
export const report = (...events: Event[]): Answer => ({ body: new Blob(events.map(frame)) });

/** A request that is never answered, until the page hangs up. */
export const noAnswer = ({ signal }: Request): Promise<Answer> =>
  new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason as Error)));

/** A report that goes quiet after these events, until the page hangs up. */
export const quietAfter =
  (...events: Event[]) =>
  ({ signal }: Request): Answer => ({
    body: new ReadableStream({
      start(stream) {
        for (const event of events) stream.enqueue(frame(event));
        signal.addEventListener('abort', () => stream.error(signal.reason));
      },
    }),
  });
