import { createServer, type ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { type Rule, takeRule } from '../control/conditions.ts';
import type { Service } from '../service.ts';
import { checkAccess } from './access.ts';
import { readBody } from './body.ts';
import { json, Refusal, Reply } from './reply.ts';
import type { Route } from './route.ts';
import { createRouter } from './router.ts';
import { send } from './send.ts';

/** Tells callers that an answer comes from the service itself and not from something in between. */
const MARKER = 'x-kestrane-backend';

/** Calls that keep watch and do not count as use. */
const WATCHING = new Set(['/health', '/system/activity']);

export function createApi(service: Service, routes: readonly Route[]) {
  const find = createRouter(routes);
  const { activity, conditions, journal } = service;

  const server = createServer((request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://service');
    const method = request.method ?? 'GET';
    const hangUp = new AbortController();
    response.on('close', () => hangUp.abort());
    response.setHeader(MARKER, 'built-in');
    const work = `${method} ${pathname}`;
    const counts = !WATCHING.has(pathname);
    if (counts) activity.lastUse = Date.now();
    answer().catch((error: unknown) => {
      if (!hangUp.signal.aborted) journal.write(`${work} broke off: ${String(error)}`);
      response.destroy();
    });

    async function answer() {
      const rule = pathname.startsWith('/control') ? undefined : takeRule(conditions, method, pathname);
      if (rule?.delayMs) await wait(rule.delayMs, undefined, { signal: hangUp.signal });
      await send(request, response, ruled(rule, response) ?? (await reply()), (body) => shape(body, rule, response));
    }

    async function reply(): Promise<Reply> {
      try {
        checkAccess(service, request, pathname);
        const { route, params } = find(method, pathname);
        const values = route.body ? await readBody(request, route.body) : {};
        const call = {
          service,
          path: pathname,
          params,
          query: searchParams,
          headers: request.headers,
          signal: hangUp.signal,
        };
        const result = await route.handle(call, values);
        return result instanceof Reply ? result : json(result);
      } catch (error) {
        if (hangUp.signal.aborted) throw error;
        if (error instanceof Refusal) return json(error.body, error.status);
        journal.write(`${work} failed: ${error instanceof Error ? error.stack : String(error)}`);
        if ((error as NodeJS.ErrnoException).code === 'ENOSPC')
          return json({ detail: 'The disk is full', docs_topic: 'DISK_FULL' }, 507);
        return json({ detail: error instanceof Error ? error.message : 'Internal Server Error' }, 500);
      }
    }
  });
  // A long recording may take its time to arrive, and callers that keep a connection must not find it just closed.
  server.requestTimeout = 0;
  server.keepAliveTimeout = 60_000;
  return server;
}

function ruled(rule: Rule | undefined, response: ServerResponse) {
  if (rule?.html !== undefined) {
    response.removeHeader(MARKER);
    const page = new TextEncoder().encode(rule.html);
    return new Reply({ kind: 'bytes', bytes: page }, rule.status ?? 504, { 'content-type': 'text/html' });
  }
  return rule?.status === undefined ? undefined : json(rule.body ?? {}, rule.status);
}

/** Slows a body down or breaks the connection in the middle of it. */
function shape(body: Readable, rule: Rule | undefined, response: ServerResponse): Readable {
  if (rule?.cutAfter === undefined && !rule?.bytesPerSecond) return body;
  let sent = 0;
  const { cutAfter = Infinity, bytesPerSecond = Infinity } = rule;
  const step = Math.max(1, Math.min(16_384, Math.ceil(bytesPerSecond / 20)));
  async function* pieces(source: AsyncIterable<Buffer>) {
    for await (const chunk of source)
      for (let at = 0; at < chunk.length; at += step) {
        const piece = chunk.subarray(at, Math.min(at + step, at + cutAfter - sent));
        sent += piece.length;
        yield piece;
        if (sent >= cutAfter) {
          await wait(50);
          response.destroy();
          return;
        }
        if (bytesPerSecond < Infinity) await wait((piece.length / bytesPerSecond) * 1000);
      }
  }
  return Readable.from(pieces(body));
}
