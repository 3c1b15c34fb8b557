/*
 * Lends a repair agent a loopback server that leads to the running application. A request must
 * carry the token of this run; it is then either a control operation, which works through the
 * given controls, or a backend path, which is checked and forwarded with the headers that the
 * backend requires. The mode limits what gets through, and phone calls wait for the person's
 * consent. Address and token reach the agent's side through files that live as long as the bridge.
 */
import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { pipeline } from 'node:stream/promises';
import type { RepairStartRequest } from '#bridge/table.ts';
import type { BackendTarget } from '#main/backend/ask-backend.ts';
import { proxyRequestHeaders } from '#main/backend/proxied-headers.ts';
import { openHttp } from '#node/http/open-http.ts';
import { readBody } from '#node/http/read-body.ts';
import { sameText } from '#node/same-text.ts';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readAs } from '#shared/utils/stored.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import type { NewCallRequest } from '#shared/wire/calls.ts';
import { place } from '#shared/wire/routes/calls.ts';
import * as v from 'valibot';
import { openLoopbackServer } from '#main/network/loopback-server.ts';
import { makeBridgeFiles, type BridgeFiles } from './bridge-files.ts';
import { bridgeTarget } from './bridge-target.ts';

export type RepairMode = RepairStartRequest['mode'];

/** What an agent can do about a backend that is down. */
export interface AppControls {
  status(): BackendStatus;
  restartBackend(): Promise<void>;
  setupRuntime(): Promise<void>;
}

export interface RepairBridgeOptions {
  backend: BackendTarget;
  controls: AppControls;
  mode: RepairMode;
  /** The private folder is made in it. */
  tempRoot: string;
  /** Starts the server that offers the bridge as a tool. */
  toolServer: readonly [program: string, script: string];
  /** The agent may use nothing but that tool. */
  toolsOnly: boolean;
  /** Whether the person agrees to this call. */
  mayCall: (order: NewCallRequest, gone: AbortSignal) => Promise<boolean>;
}

export interface RepairBridge {
  readonly files: BridgeFiles['paths'];
  writePrompt: BridgeFiles['writePrompt'];
  close(): Promise<void>;
}

/**
 * In lower case, because Node gives the names of incoming headers that way, however they were
 * sent.
 */
const CAPABILITY = 'x-ondrelle-repair-token';
const READS = ['GET', 'HEAD', 'OPTIONS'];
const CONTROLS = '/__ondrelle/';
const MAX_ORDER = 100_000;
const callOrder = v.object(place.json);
/** They belong to the connection, or would sign the agent in. */
const KEPT_FROM_AGENT = new Set(['set-cookie', 'connection', 'transfer-encoding']);

/** A way to the running application that is lent to one agent for one run. */
export async function startRepairApiBridge(options: RepairBridgeOptions): Promise<RepairBridge> {
  const token = randomBytes(32).toString('base64url');
  const server = await openLoopbackServer((request, response) => {
    // Whatever answer doesn't handle itself cuts the connection, so that the agent isn't left
    // waiting.
    answer(request, response, token, options).catch(() => response.destroy());
  });
  let files: BridgeFiles;
  try {
    // The files need the server's address, so the server is already open here and has to be closed
    // again if they can't be made.
    files = await makeBridgeFiles({
      ...options,
      baseUrl: server.url,
      headers: { 'X-Ondrelle-Repair-Token': token },
    });
  } catch (error) {
    await server.close();
    throw error;
  }
  let closed: Promise<void> | undefined;
  return {
    files: files.paths,
    writePrompt: files.writePrompt,
    // Repeated calls share one promise, and the files go only after the server has closed.
    close: () => (closed ??= server.close().then(() => files.remove())),
  };
}

type Refuse = (status: number, detail: string, allow?: string) => void;

async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  token: string,
  { mode, controls, backend, mayCall }: RepairBridgeOptions,
): Promise<void> {
  const json = (status: number, body: unknown, headers = {}) => {
    // Many refusals come before the body was read; what is left of it is drained so that it
    // doesn't hold up the connection.
    request.resume();
    response.writeHead(status, { 'content-type': 'application/json', ...headers }).end(JSON.stringify(body));
  };
  const refuse: Refuse = (status, detail, allow) => json(status, { detail }, allow ? { allow } : {});

  // This comes before everything else, so that a request without the token learns nothing about
  // mode or paths.
  if (!sameText(String(request.headers[CAPABILITY] ?? ''), token)) return refuse(401, 'Repair capability required');
  const method = request.method?.toUpperCase() ?? 'GET';
  const refuseChange = () => refuse(405, 'Diagnose mode is read-only', READS.join(', '));
  // As this stands before the control operations, a POST to restart the backend gets 405 in
  // diagnose mode, too.
  if (mode === 'diagnose' && !READS.includes(method)) return refuseChange();
  const asked = request.url ?? '/';
  if (!URL.canParse(asked, 'http://bridge')) return refuse(400, 'Invalid repair path');
  const { pathname } = new URL(asked, 'http://bridge');
  if (pathname.startsWith(CONTROLS)) {
    try {
      // The await matters: without it a rejected restart would slip past this catch and cut the
      // connection instead of giving 500.
      return await control(pathname.slice(CONTROLS.length), method, controls, json, refuse);
    } catch {
      return refuse(500, 'Ondrelle could not complete that recovery operation');
    }
  }
  const target = bridgeTarget(backend.baseUrl, asked);
  if (!target) return refuse(403, 'That backend path is unavailable to repair agents');
  // The method alone doesn't decide: a GET that begins work is refused in diagnose mode as well.
  if (mode === 'diagnose' && target.beginsWork) return refuseChange();
  const gone = new AbortController();
  // When the agent hangs up, this signals both the question to the person and the request to the
  // backend.
  response.on('close', () => gone.abort());
  let body: string | undefined;
  if (target.phones && method === 'POST') {
    const order = readAs(callOrder, valueIn((await readBody(request, MAX_ORDER))?.toString()));
    // An order that can't be read ends here, before the person is asked anything.
    if (!order) return refuse(422, 'Invalid call');
    if (!(await mayCall(order, gone.signal))) return refuse(403, 'The user has not agreed to this call');
    // Exactly what they were shown.
    body = JSON.stringify(order);
  }
  const unavailable = () => refuse(502, 'Ondrelle backend unavailable');
  await forward(request, response, { url: target.url, body, gone: gone.signal }, backend, unavailable);
}

async function control(
  operation: string,
  method: string,
  controls: AppControls,
  json: (status: number, body: unknown) => void,
  refuse: Refuse,
): Promise<void> {
  const accepted = (name: string) => json(202, { accepted: true, operation: name });
  switch (operation) {
    case 'status':
      if (method !== 'GET' && method !== 'HEAD') return refuse(405, 'Status is read-only', 'GET, HEAD');
      return json(200, controls.status());
    case 'backend/restart':
      if (method !== 'POST') return refuse(405, 'Restart requires POST', 'POST');
      // The 202 is sent only once the restart has succeeded, unlike that of the runtime setup,
      // which only says that it has begun.
      await controls.restartBackend();
      return accepted('restart-backend');
    case 'backend/setup-runtime':
      if (method !== 'POST') return refuse(405, 'Runtime setup requires POST', 'POST');
      // It can take an hour; the status tells how it goes.
      controls.setupRuntime().catch(() => {});
      return accepted('setup-runtime');
    default:
      return refuse(404, 'Unknown Ondrelle recovery operation');
  }
}

async function forward(
  request: IncomingMessage,
  response: ServerResponse,
  { url: target, body, gone }: { url: URL; body: string | undefined; gone: AbortSignal },
  { baseUrl, requestHeaders }: BackendTarget,
  unavailable: () => void,
): Promise<void> {
  // The token is for the bridge alone and isn't passed on to the backend.
  const { [CAPABILITY]: _, ...own } = request.headers;
  const hasBody = own['content-length'] !== undefined || 'transfer-encoding' in own;
  // The order was written anew, so the agent's own length may be wrong. It counts bytes, not
  // characters: "é" takes two.
  if (body !== undefined) own['content-length'] = String(Buffer.byteLength(body));
  try {
    const answered = await openHttp(target, {
      method: request.method ?? 'GET',
      headers: proxyRequestHeaders(own, requestHeaders),
      body: body ?? (hasBody ? request : undefined),
      signal: gone,
      redirects: 'pass',
    });
    const headers = { ...answered.headers, location: overBridge(answered.headers.location, target, baseUrl) };
    // A location that overBridge has turned down is undefined and drops out here, so the agent
    // gets the redirect's status without a target.
    const passed = Object.entries(headers).filter(([name, value]) => value !== undefined && !KEPT_FROM_AGENT.has(name));
    response.writeHead(answered.statusCode ?? 502, Object.fromEntries(passed));
    await pipeline(answered, response);
  } catch {
    // Once the headers are out, the status can't change any more; a cut connection shows that the
    // answer is incomplete.
    if (response.headersSent) response.destroy();
    else unavailable();
  }
}

/** A redirect leads back over the bridge or nowhere: the agent would take what it was lent along. */
function overBridge(location: string | undefined, from: URL, baseUrl: string): string | undefined {
  if (location === undefined || !URL.canParse(location, from.href)) return undefined;
  const { href } = new URL(location, from);
  // Slashes at the end go, and the comparison adds one back. With a base path of /api, /api/jobs
  // becomes /jobs, while /apiary doesn't count as lying under it.
  const base = new URL(baseUrl).href.replace(/\/+$/, '');
  return href.startsWith(`${base}/`) ? href.slice(base.length) : undefined;
}
