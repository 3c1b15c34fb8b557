/*
 * Runs the whole course of an HTTP call, from admission to the last byte. `answer` first takes a
 * rule from the conditions, which may delay, replace or disturb the reply; without a replacement,
 * `reply` admits the caller, finds the route, reads the body and runs the handler, turning what is
 * thrown there into an error answer. Failures outside that, such as a pipeline that breaks during
 * `send`, end the connection instead. A call has its own scratch folder and abort signal, while
 * `service` is shared between calls.
 */
import { createServer, type IncomingMessage, type RequestListener, type Server, type ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import { PAGE_LANGUAGE_HEADER, PAGE_LANGUAGE_QUERY } from '#shared/wire/page-language.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as healthRoutes from '#shared/wire/routes/health.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import { takeRule } from '../control/conditions.ts';
import { forLog, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { becomeUsual, inLanguageOf, plainWords, say } from '../texts.ts';
import { checkAccess } from './access.ts';
import { readAddress } from './address.ts';
import { answerThenCut, readBody, skipBody, skipStrangersBody } from './body.ts';
import { ruled, shape } from './interference.ts';
import { refusalFor } from './refusal-for-client.ts';
import { json, Reply } from './reply.ts';
import type { Route } from './route.ts';
import { createRouter } from './router.ts';
import { send } from './send.ts';

/** Calls that keep watch and do not count as use. */
const WATCHING = new Set([addressOf(healthRoutes.read), addressOf(systemRoutes.activity)]);

/** Lets a call in or throws a `Refusal`: first by who sends it, then by what it asks for. */
export interface Entry {
  /** Anybody on the network gets here, so that whoever isn't let in must cost little. */
  isPublic?: boolean;
  /**
   * Awaited, so it may also refuse by a rejected promise. `allow` is not awaited and has to throw
   * at once.
   */
  admit: (request: IncomingMessage, path: string, response: ServerResponse) => unknown;
  allow?: (route: Route, response: ServerResponse) => void;
}

export function createApi(service: Service, routes: readonly Route[]) {
  const server = createServer(
    answerCalls(service, routes, { admit: (request, path) => checkAccess(service, request, path) }),
  );
  return withPatience(server);
}

/** A long recording may take its time to arrive, and callers that keep a connection must not find it just closed. */
export function withPatience(server: Server) {
  // Zero turns off Node's time limit for receiving a whole request.
  server.requestTimeout = 0;
  server.keepAliveTimeout = 60_000;
  return server;
}

export function answerCalls(service: Service, routes: readonly Route[], entry: Entry): RequestListener {
  const find = createRouter(routes);
  const { activity, conditions, journal, preferences, scratch } = service;

  return (request, response) => {
    const { path, query } = readAddress(request.url);
    const method = request.method ?? 'GET';
    const hangUp = new AbortController();
    // An answer that has gone out whole closes, too.
    response.on('close', () => response.writableFinished || hangUp.abort());
    response.setHeader(BACKEND_MARKER, 'built-in');
    const place = `${method} ${path}`;
    if (!WATCHING.has(path)) activity.lastUse = Date.now();
    const folder = scratch.folder();
    let stillSends = false;
    // The folder goes only after `answer` has settled, since a file in it may still be streaming
    // until then.
    inLanguageOf(query.get(PAGE_LANGUAGE_QUERY) ?? request.headers['accept-language'], conditions.texts, answer)
      .finally(folder.remove)
      .catch((error: unknown) => {
        if (!hangUp.signal.aborted) journal.write(`${place} broke off: ${String(error)}`);
        response.destroy();
      });

    async function answer() {
      const rule = path.startsWith('/control') ? undefined : takeRule(conditions, method, path);
      // A caller who hangs up during the delay makes this reject, so the handler doesn't run and
      // the journal gets no line.
      if (rule?.delayMs) await wait(rule.delayMs, undefined, { signal: hangUp.signal });
      const ordered = ruled(rule, response);
      // No handler reads the body here, so it is skipped before the ordered answer is sent.
      if (ordered) await skipBody(request);
      await send(request, response, ordered ?? (await reply()), (body) =>
        shape(stillSends ? Readable.from(answerThenCut(request, body)) : body, rule, response),
      );
    }

    async function reply(): Promise<Reply> {
      let admitted = false;
      try {
        // Admission precedes `find`, so a caller who is turned away isn't told by a 404 or 405
        // which routes exist.
        await entry.admit(request, path, response);
        admitted = true;
        const isPage = !entry.isPublic && PAGE_LANGUAGE_HEADER in request.headers;
        const language = isPage ? becomeUsual() : undefined;
        // Not awaited: the call goes on even if the language can't be stored.
        if (language) preferences.change({ language }).catch(() => {});
        const { route, params } = find(method, path);
        entry.allow?.(route, response);
        const values = route.body ? await readBody(request, route.body, folder) : {};
        const call = { service, params, query, headers: request.headers, signal: hangUp.signal, folder: folder.path };
        const result = await route.handle(call, values);
        return result instanceof Reply ? result : json(result);
      } catch (error) {
        if (entry.isPublic && !admitted) skipStrangersBody(request);
        else if (error instanceof Refusal && error.status === 413 && !request.readableEnded) {
          // Part of a body that is too large is still on its way. The answer goes out while it
          // arrives, and the connection closes afterwards instead of being kept for another
          // request.
          stillSends = true;
          response.setHeader('connection', 'close');
        } else await skipBody(request);
        // Nobody is left to answer; the outer `catch` then ends the call without a journal line.
        if (hangUp.signal.aborted) throw error;
        const refuse = (status: number, body: Record<string, unknown>) => json(refusalFor(path, status, body), status);
        // What was only asked for is asked again and again.
        if (!(error instanceof Refusal) || (admitted && method !== 'GET'))
          journal.write(`${place} failed: ${forLog(error)}`);
        if (error instanceof Refusal) return refuse(error.status, error.body);
        if ((error as NodeJS.ErrnoException).code === 'ENOSPC')
          return refuse(507, { detail: say('The disk is full'), docs_topic: 'DISK_FULL' });
        return refuse(500, { detail: plainWords(error) });
      }
    }
  };
}
