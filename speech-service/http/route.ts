import type { IncomingHttpHeaders } from 'node:http';
import type { Fields } from '#shared/wire/fields.ts';
import type { RouteRow } from '#shared/wire/route.ts';
import type { Service } from '../service.ts';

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

/** A row with its handler, as `serve` puts them together. */
export interface Route extends Pick<RouteRow, 'summary' | 'guests'> {
  readonly method: string;
  readonly path: string;
  readonly query: Fields;
  readonly body?: {
    readonly kind: 'json' | 'text' | 'form' | 'file';
    readonly fields: Fields;
    readonly largest?: number;
  };
  /** A `Reply`, or plain data for a JSON answer with status 200. */
  readonly handle: (call: Call & { readonly query: URLSearchParams }, values: Record<string, unknown>) => unknown;
}
