/*
 * Speaks to model servers over HTTP and puts their answers into terms that callers can act on.
 * askServer builds the address, headers and body for askJson; the status it brings back can go
 * through faultOf, and a list of models through modelNamesIn.
 */
import * as v from 'valibot';
import { readAs, soundList } from '#shared/utils/stored.ts';
import type { Environment } from './environment.ts';
import { type Asking, askJson } from './http-client.ts';

/** busy: an agent program has other work. */
export type Fault = 'config' | 'auth' | 'not_found' | 'rate_limit' | 'busy' | 'network' | 'error';

const FAULTS: Readonly<Record<number, Fault>> = {
  400: 'config',
  401: 'auth',
  403: 'auth',
  404: 'not_found',
  429: 'rate_limit',
};

/**
 * 204 gives no fault, 404 gives "not_found", and an unlisted 500 gives "error".
 */
export const faultOf = (status: number): Fault | undefined =>
  status >= 200 && status < 300 ? undefined : (FAULTS[status] ?? 'error');

/** Asks a server that speaks the common language of model servers. */
export const askServer = (
  environment: Environment,
  base: string,
  path: string,
  { key, body, ...asking }: Omit<Asking, 'body' | 'proxyFor'> & { key?: string | undefined; body?: object | undefined },
) =>
  askJson(`${base.replace(/\/+$/, '')}/${path}`, {
    ...asking,
    proxyFor: environment.proxyFor,
    headers: {
      ...asking.headers,
      ...(key && { authorization: `Bearer ${key}` }),
      ...(body && { 'content-type': 'application/json' }),
    },
    ...(body && { method: 'POST' as const, body: JSON.stringify(body) }),
  });

const models = v.object({ data: soundList(v.object({ id: v.string() })) });

/**
 * An answer of another shape gives an empty list, just like a server that names no models.
 */
export const modelNamesIn = (answer: unknown): string[] => (readAs(models, answer)?.data ?? []).map(({ id }) => id);
