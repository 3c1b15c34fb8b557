import type { IncomingHttpHeaders } from 'node:http';
import type { Service } from '../service.ts';
import type { Fields as Entries } from '#shared/wire/fields.ts';
import type { Fields, Values } from './fields.ts';

export interface Call {
  readonly service: Service;
  /** The parts of the path in braces, decoded. */
  readonly params: Record<string, string>;
  readonly headers: IncomingHttpHeaders;
  /** Aborted as soon as the caller hangs up. */
  readonly signal: AbortSignal;
  /** A folder for this call alone, which goes once the answer is out. */
  readonly folder: () => Promise<string>;
}

/** A call with its address as it came. */
export type PlainCall = Call & { readonly query: URLSearchParams };

interface About {
  readonly summary: string;
  /** Whether other devices may call it while the studio is shared. Only its owner may unless this says so. */
  readonly guests?: true | 'calls' | ((service: Service) => boolean);
}

export interface Route extends About {
  readonly method: string;
  readonly path: string;
  /** What may follow the question mark. */
  readonly asked?: Entries;
  /**
   * A `file` is the body itself, under the one name among the fields, and `text` is JSON that the route reads itself, where
   * these only describe it. `largest` is in bytes, where JSON may be longer.
   */
  readonly body?: {
    readonly kind: 'json' | 'text' | 'form' | 'file';
    readonly fields?: Fields;
    readonly entries?: Entries;
    readonly largest?: number;
  };
  /** A `Reply`, or plain data for a JSON answer with status 200. */
  readonly handle: (call: PlainCall, values: Record<string, unknown>) => unknown;
}

type Verb = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

const head = (place: string, about: string | About) => {
  const [method = '', path = ''] = place.split(' ');
  return { method, path, ...(typeof about === 'string' ? { summary: about } : about) };
};

export const route = (
  place: `${Verb} /${string}`,
  about: string | About,
  handle: (call: PlainCall) => unknown,
): Route => ({
  ...head(place, about),
  handle,
});

const withBody =
  (kind: 'json' | 'form' | 'file') =>
  <F extends Fields>(
    place: `${Verb} /${string}`,
    about: string | About,
    fields: F,
    handle: (call: PlainCall, values: Values<F>) => unknown,
    largest?: number,
  ): Route => ({
    ...head(place, about),
    body: { kind, fields, ...(largest && { largest }) },
    handle: (call, values) => handle(call, values as Values<F>),
  });

export const jsonRoute = withBody('json');
export const formRoute = withBody('form');
export const fileRoute = withBody('file');
