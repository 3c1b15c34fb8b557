import type { OutgoingHttpHeaders } from 'node:http';
import { SET_ASIDE_HEADER } from '#shared/wire/answer-headers.ts';
import type { Bytes, Events } from '#shared/wire/route.ts';
import type { BegunJob } from '../state/jobs.ts';

type Content =
  | { kind: 'events'; events: AsyncIterable<object> }
  | { kind: 'json'; value: unknown }
  | { kind: 'bytes'; bytes: Uint8Array }
  | { kind: 'file'; path: string }
  | { kind: 'pieces'; pieces: AsyncIterable<Uint8Array> };

/** An answer that is more than plain JSON with status 200. `Answer` is what the row of its route calls it. */
export class Reply<out Answer = unknown> {
  declare readonly answer: Answer;
  readonly status: number;
  readonly headers: OutgoingHttpHeaders;
  readonly content: Content;

  constructor(content: Content, status = 200, headers: OutgoingHttpHeaders = {}) {
    this.content = content;
    this.status = status;
    this.headers = headers;
  }
}

export const json = <Value>(value: Value, status = 200, headers: OutgoingHttpHeaders = {}) =>
  new Reply<Value>({ kind: 'json', value }, status, headers);

/** A kept list, which tells when it began anew in place of damaged files. */
export const keptList = <Item>(items: readonly Item[], { setAside }: { setAside: number }) =>
  json(items as Item[], 200, setAside > 0 ? { [SET_ASIDE_HEADER]: String(setAside) } : {});

export const followEvents = <Event extends object>(events: AsyncIterable<Event>) =>
  new Reply<Events<Event>>({ kind: 'events', events }, 200, { 'content-type': 'text/event-stream' });

/** Follows a job to its end as server-sent events. Hanging up does not end the job. */
export const follow = <Event extends { type: string }>(job: BegunJob<Event>) => followEvents(job.follow());

export const bytes = (content: Uint8Array, type: string, headers: OutgoingHttpHeaders = {}) =>
  new Reply<Bytes>({ kind: 'bytes', bytes: content }, 200, { 'content-type': type, ...headers });

/** For what is still being made. It breaks off where its making fails. */
export const pieces = (coming: AsyncIterable<Uint8Array>, type: string) =>
  new Reply<Bytes>({ kind: 'pieces', pieces: coming }, 200, { 'content-type': type });

/** A file on disk; players may ask for ranges of it. */
export const file = (path: string, type: string, headers: OutgoingHttpHeaders = {}) =>
  new Reply<Bytes>({ kind: 'file', path }, 200, { 'content-type': type, ...headers });
