import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { backendHandlers } from '#main/backend/handlers.ts';
import {
  loadRemoteBackend,
  normalizeRemoteUrl,
  probeRemoteBackend,
  remoteBackendFile,
} from '#main/backend/remote-backend.ts';
import { RemoteConnection } from '#main/backend/remote-connection.ts';
import { BackendSupervisor } from '#main/backend/supervisor.ts';
import { pageSocketUrl } from '#main/serving/socket-address.ts';

const KEY = 'master key';
const TOKEN = `kss_admin_session_${'s'.repeat(43)}`;
const TICKET = `kss_ws_ticket_${'t'.repeat(43)}`;
const HEALTH = { status: 'ok', version: '2.0', device: 'cuda' };

/** A protected backend on another computer. `changes` replaces single answers. */
let changes: Record<string, { status?: number; body?: unknown; location?: string; silent?: true; gone?: true }>;
let calls: string[];
const server = http.createServer((request, response) => {
  const place = `${request.method} ${request.url}`;
  const authorization = request.headers.authorization?.replace('Bearer ', '') ?? '';
  calls.push(place);
  const usual = {
    'GET /health': { status: 200, body: HEALTH },
    'POST /api/auth/session': { status: authorization === KEY ? 201 : 401, body: { token: TOKEN, expires_in: 32_400 } },
    'GET /system/info': { status: authorization === TOKEN ? 200 : 401, body: { app_version: '2.0' } },
    'POST /api/auth/ws-ticket': { status: 201, body: { ticket: TICKET, expires_in: 60 } },
  }[place] ?? { status: 204, body: undefined };
  const answer = { ...usual, ...changes[place] };
  if (answer.silent) return;
  if (answer.gone) return void response.destroy();
  response.writeHead(answer.status, answer.location ? { location: answer.location } : {});
  response.end(answer.body === undefined ? undefined : JSON.stringify(answer.body));
});
let base: string;

beforeAll(async () => {
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
beforeEach(() => {
  changes = {};
  calls = [];
});
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

test.each([
  [' HTTP://Host:80/base// ', 'http://host/base'],
  ['https://host:7443', 'https://host:7443'],
  ['', 'A backend URL is required'],
  ['ftp://host', 'Invalid backend URL'],
  ['http://me:secret@host', 'Invalid backend URL'],
  ['http://host/?', 'Invalid backend URL'],
  ['http://host/#a', 'Invalid backend URL'],
])('address %o: %s', (raw, expected) => {
  if (expected.startsWith('http')) expect(normalizeRemoteUrl(raw)).toBe(expected);
  else expect(() => normalizeRemoteUrl(raw)).toThrow(expected);
});

test.each<[string, string, typeof changes, object]>([
  ['a good key', KEY, {}, { ok: true, detail: '2.0 on cuda', session: { token: TOKEN } }],
  ['a wrong key', 'x', {}, { kind: 'auth', status: 401 }],
  ['no key where one is needed', '', {}, { kind: 'auth', status: 401 }],
  ['a key that is too long is not even sent', 'k'.repeat(8193), {}, { kind: 'auth', status: 401 }],
  ['another program', KEY, { 'GET /health': { body: { status: 'ok', version: '1' } } }, { kind: 'wrong_port' }],
  ['too much to read', KEY, { 'GET /health': { body: { ...HEALTH, x: 'x'.repeat(20_000) } } }, { kind: 'wrong_port' }],
  ['an error', KEY, { 'GET /health': { status: 502 } }, { kind: 'http', status: 502 }],
  ['a redirect', KEY, { 'GET /health': { status: 302, location: '/other' } }, { kind: 'network' }],
  ['no answer', KEY, { 'GET /health': { silent: true } }, { kind: 'timeout' }],
  [
    'a session that lasts too long',
    KEY,
    { 'POST /api/auth/session': { body: { token: TOKEN, expires_in: 32_401 } } },
    { kind: 'auth', status: 201 },
  ],
])('looking for a remote backend: %s', async (_, key, answers, expected) => {
  changes = answers;
  expect(
    await probeRemoteBackend(`${base}/`, key, 'kind' in expected && expected.kind === 'timeout' ? 200 : 5000),
  ).toMatchObject({ target: base, ...expected });
  if (key.length > 8192) expect(calls).toEqual(['GET /health']);
});

let folder: string;
let supervisor: BackendSupervisor;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'remote-'));
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(async () => {
  await supervisor?.shutdown();
  rmSync(folder, { recursive: true });
});
const createSupervisor = () =>
  (supervisor = new BackendSupervisor({
    env: { KESTRANE_PORT: '4133', KESTRANE_BACKEND_CMD: '/nowhere/backend' },
    platform: process.platform,
    home: folder,
    buildCommit: '',
    version: '1.0.0',
    userData: folder,
    appFolder: folder,
    timing: { probe: 300, supervisionPoll: 20 },
  }));

test('a tested remote backend is used without its key, and left with its session ended', async () => {
  createSupervisor();
  const saved = remoteBackendFile(folder);
  const remote = new RemoteConnection(supervisor, saved);
  const bridge = backendHandlers(supervisor, remote)!;
  const scheme = { toPage: (url: string) => url.replace('app://ondrelle', 'https://page') };
  const caller = {} as never;
  await bridge.testRemote!(caller, { url: base, apiKey: KEY });
  const before = calls.length;
  expect(await bridge.useRemote!(caller, { url: ` ${base.toUpperCase()}/`, apiKey: '' })).toMatchObject({
    authenticated: true,
  });
  expect(calls.slice(before)).not.toContain('POST /api/auth/session');
  expect(supervisor.status).toMatchObject({ stage: 'ready', remote: true, managed: false, baseUrl: base, port: 4133 });
  expect(supervisor.requestHeaders).toMatchObject({ Authorization: `Bearer ${TOKEN}` });
  expect(readFileSync(saved.path, 'utf8')).toBe(`{\n  "url": "${base}"\n}\n`);
  expect(statSync(saved.path).mode & 0o777).toBe(0o600);
  expect(await pageSocketUrl(supervisor.link, scheme, '/ws/events')).toBe(`wss://page/ws/events?ws_ticket=${TICKET}`);

  expect(await bridge.useLocal!(caller)).toEqual({ remote: false, url: 'http://127.0.0.1:4133', authenticated: false });
  await expect.poll(() => calls).toContain('DELETE /api/auth/session');
  expect(loadRemoteBackend(saved)).toBeNull();
});

test('after a restart the saved remote backend wants the key again, and one that was away is back by itself', async () => {
  writeFileSync(join(folder, 'remote-backend.json'), JSON.stringify({ url: base }));
  createSupervisor();
  changes = { 'GET /health': { status: 503 } };
  await supervisor.start();
  expect(supervisor.status.message).toBe(`Could not reach the configured remote backend at ${base}.`);
  changes = {};
  await expect.poll(() => supervisor.status.diagnosis).toBe('auth_required');
  changes = { 'GET /system/info': { status: 200 } };
  await expect.poll(() => supervisor.status.stage).toBe('ready');
  changes = { 'GET /health': { silent: true } };
  await expect.poll(() => supervisor.status.diagnosis).toBe('remote_unreachable');
  changes = { 'GET /health': { gone: true } };
  await expect.poll(() => supervisor.status).toMatchObject({ stage: 'failed', diagnosis: 'remote_unreachable' });
  expect(supervisor.status).not.toHaveProperty('failure');
  expect(existsSync(join(folder, 'backend-crashes.json'))).toBe(false);
  changes = { 'GET /system/info': { status: 200 } };
  await expect.poll(() => supervisor.status.stage).toBe('ready');
});

test.each(['null', '[]', '{"url":null}', '{"url":"ftp://x"}', 'text'])('%s names no remote backend', (text) => {
  const file = remoteBackendFile(folder);
  writeFileSync(file.path, text);
  expect(loadRemoteBackend(file)).toBeNull();
});
