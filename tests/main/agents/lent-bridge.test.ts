import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdtemp, readFile, rm, stat } from 'node:fs/promises';
import http, { type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { startRepairApiBridge, type RepairMode } from '#main/agents/repair/api-bridge.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import type { NewCallRequest } from '#shared/wire/calls.ts';

let built: string;
beforeAll(async () => {
  built = await mkdtemp(join(tmpdir(), 'agents-built-'));
  await build({ configFile: 'vite.host.config.ts', logLevel: 'error', build: { outDir: built } });
});
afterAll(() => rm(built, { recursive: true }));

const MEGABYTES = 'é'.repeat(1_500_000);

/** A bridge to a backend that tells what has reached it. */
async function lend(mode: RepairMode) {
  const backend = http.createServer((request, response) => {
    let body = '';
    request.on('data', (text: Buffer) => (body += text.toString()));
    request.on('end', () => {
      const { method, url, headers } = request;
      const moved = { '/moved': `http://${headers.host}/base/here`, '/away': 'http://127.0.0.2/elsewhere' }[
        url!.slice('/base'.length)
      ];
      response.writeHead(moved ? 307 : 200, { 'set-cookie': 'session=secret', ...(moved && { location: moved }) });
      response.end(url === '/base/long' ? `x${MEGABYTES}` : JSON.stringify({ method, url, headers, body }));
    });
  });
  backend.listen(0, '127.0.0.1');
  await new Promise((resolve) => backend.once('listening', resolve));
  const controls = {
    status: () => ({ stage: 'crashed' }) as BackendStatus,
    restartBackend: vi.fn(() => Promise.resolve()),
    setupRuntime: vi.fn(() => Promise.reject(new Error('no connection'))),
  };
  const mayCall = vi.fn((_order: NewCallRequest) => Promise.resolve(false));
  const bridge = await startRepairApiBridge({
    mayCall,
    backend: {
      baseUrl: `http://127.0.0.1:${(backend.address() as AddressInfo).port}/base/`,
      requestHeaders: {
        Authorization: 'Bearer session',
        'X-Ondrelle-Desktop-Origin': 'app://ondrelle',
      },
    },
    controls,
    mode,
    tempRoot: tmpdir(),
    toolServer: [process.execPath, join(built, 'repair-mcp-server.js')],
    toolsOnly: true,
  });
  onTestFinished(async () => {
    await bridge.close();
    backend.close();
  });
  const context = JSON.parse(await readFile(bridge.files.context, 'utf8')) as {
    baseUrl: string;
    headers: Record<string, string>;
  };
  /** As it is: other clients would tidy the path up first. */
  const ask = (path: string, { method = 'GET', headers = context.headers, body = '' } = {}) =>
    new Promise<{ status: number; headers: IncomingHttpHeaders; body: Record<string, unknown> }>((resolve, reject) => {
      const { port } = new URL(context.baseUrl);
      const request = http.request({ host: '127.0.0.1', port, path, method, headers }, (answer) => {
        let text = '';
        answer.on('data', (piece: Buffer) => (text += piece.toString()));
        answer.on('end', () =>
          resolve({
            status: answer.statusCode!,
            headers: answer.headers,
            body: text ? (JSON.parse(text) as Record<string, unknown>) : {},
          }),
        );
      });
      request.on('error', reject).end(body);
    });
  return { bridge, context, controls, backend, ask, mayCall };
}

test('a request reaches the backend with the rights of the host, and none that the agent claims', async () => {
  const { ask, context } = await lend('fix');
  const headers = {
    ...context.headers,
    authorization: 'Bearer mine',
    cookie: 'a=b',
    origin: 'http://evil',
    'x-own': '1',
  };
  const answer = await ask('/a/../speak?text=%20', { method: 'POST', headers, body: 'hello' });
  expect(answer).toMatchObject({ status: 200, body: { method: 'POST', url: '/base/speak?text=%20', body: 'hello' } });
  expect(answer.headers['set-cookie']).toBeUndefined();
  const seen = answer.body['headers'] as IncomingHttpHeaders;
  expect(seen).toMatchObject({
    authorization: 'Bearer session',
    'x-ondrelle-desktop-origin': 'app://ondrelle',
    'x-own': '1',
  });
  for (const name of ['cookie', 'origin', 'x-ondrelle-repair-token']) expect(seen).not.toHaveProperty(name);
  expect((await ask('/moved')).headers.location).toBe('/here');
  expect((await ask('/away')).headers.location).toBeUndefined();
});

test('nobody is answered without the token, and nothing that lets somebody in is within reach', async () => {
  const { ask, context, controls } = await lend('fix');
  const [[name, token]] = Object.entries(context.headers) as [[string, string]];
  const wrong = token.replace(/.$/, token.endsWith('A') ? 'B' : 'A');
  for (const headers of [{}, { [name]: wrong }, { [name]: `${token}A` }]) {
    expect(await ask('/speak', { headers })).toMatchObject({ status: 401 });
    expect(await ask('/__ondrelle/backend/restart', { method: 'POST', headers })).toMatchObject({ status: 401 });
  }
  expect(controls.restartBackend).not.toHaveBeenCalled();
  const refused = [
    '/API/Auth/session',
    '/api//auth/x',
    '/api/%61uth',
    '/x/../api/auth',
    '/x/..%2fapi/auth',
    '/system/network/state',
    '/system//tailscale/status',
    '//host/x',
    '/%',
  ];
  for (const path of refused) expect([path, (await ask(path)).status]).toEqual([path, 403]);
  expect((await ask('/api/authors')).status).toBe(200);
});

test('nobody is phoned before the person has agreed to just this call', async () => {
  const { ask, mayCall } = await lend('fix');
  const order = { to: '+19005550199', brief: 'Say hello.', profile_id: 'a', disclosure: '', max_minutes: 60 };
  const phone = (path: string, body: object) => ask(path, { method: 'POST', body: JSON.stringify(body) });
  for (const path of ['/calls', '/calls/', '/x/..//c%61lls', '/calls?a'])
    expect([path, (await phone(path, order)).status]).toEqual([path, 403]);
  expect(mayCall.mock.calls.map(([shown]) => shown)).toEqual(Array(4).fill(order));
  mayCall.mockResolvedValue(true);
  expect((await phone('/calls', { ...order, to: 7 })).status).toBe(422);
  const { body } = await phone('/calls', { ...order, unseen: true });
  expect([body['url'], JSON.parse(body['body'] as string)]).toEqual(['/base/calls', order]);
  expect(mayCall).toHaveBeenCalledTimes(5);
  expect((await ask('/calls')).status).toBe(200);
});

test('the reading mode changes nothing; the other one restarts a backend that is down', async () => {
  const reading = await lend('diagnose');
  for (const path of ['/__ondrelle/backend/restart', '/__ondrelle/backend/setup-runtime', '/speak']) {
    for (const method of ['POST', 'PUT', 'PATCH', 'DELETE']) {
      const answer = await reading.ask(path, { method });
      expect(answer).toMatchObject({ status: 405, body: { detail: 'Diagnose mode is read-only' } });
    }
  }
  for (const path of ['/dub//transcribe-stream/7', '/demo_audio/demo/dubbing/manifest.json'])
    expect(await reading.ask(path)).toMatchObject({ status: 405 });
  expect(reading.controls.restartBackend).not.toHaveBeenCalled();
  expect(reading.controls.setupRuntime).not.toHaveBeenCalled();
  expect(await reading.ask('/__ondrelle/status')).toMatchObject({ status: 200, body: { stage: 'crashed' } });

  const { ask, controls, backend } = await lend('fix');
  backend.close();
  backend.closeAllConnections();
  expect(await ask('/speak')).toMatchObject({ status: 502, body: { detail: 'Ondrelle backend unavailable' } });
  expect(await ask('/__ondrelle/backend/restart')).toMatchObject({ status: 405, headers: { allow: 'POST' } });
  expect(await ask('/__ondrelle/backend/restart', { method: 'POST' })).toMatchObject({ status: 202 });
  expect(await ask('/__ondrelle/backend/setup-runtime', { method: 'POST' })).toMatchObject({ status: 202 });
  expect(await ask('/__ondrelle/erase', { method: 'POST' })).toMatchObject({ status: 404 });
  controls.restartBackend.mockRejectedValue(new Error('secret reason'));
  const failed = await ask('/__ondrelle/backend/restart', { method: 'POST' });
  expect(failed).toMatchObject({
    status: 500,
    body: { detail: 'Ondrelle could not complete that recovery operation' },
  });
});

test('the bridge ends with its run and leaves nothing that leads to it', async () => {
  const { bridge, ask } = await lend('fix');
  const { folder, ...files } = bridge.files;
  await bridge.writePrompt('secret');
  for (const file of Object.values(files)) expect((await stat(file)).mode & 0o777).toBe(0o600);
  await Promise.all([bridge.close(), bridge.close()]);
  expect(existsSync(folder)).toBe(false);
  await expect(ask('/speak')).rejects.toThrow('ECONNREFUSED');
});

test('agents without a shell ask through the tool server, line by line', async () => {
  const { bridge } = await lend('fix');
  const { ondrelle } = (
    JSON.parse(await readFile(bridge.files.mcp, 'utf8')) as {
      mcpServers: Record<'ondrelle', { command: string; args: string[]; env: Record<string, string> }>;
    }
  ).mcpServers;
  const server = spawn(ondrelle.command, ondrelle.args, { env: ondrelle.env });
  onTestFinished(() => void server.kill());
  type Answer = {
    id: number | null;
    result?: { content?: { text: string }[]; isError?: boolean; tools?: { name: string }[] };
    error?: { code: number };
  };
  const answers: Answer[] = [];
  let output = '';
  server.stdout.setEncoding('utf8').on('data', (text: string) => {
    const lines = (output + text).split('\n');
    output = lines.pop()!;
    answers.push(...lines.map((line) => JSON.parse(line) as Answer));
  });
  const answerTo = (id: number | null) => vi.waitUntil(() => answers.find((answer) => answer.id === id), 10_000);
  const line = (id: number, method: string, params = {}) =>
    `${JSON.stringify({ jsonrpc: '2.0', id, method, params })}\n`;
  const call = async (id: number, request: object) => {
    server.stdin.write(line(id, 'tools/call', { name: 'api_request', arguments: request }));
    const { content, isError } = (await answerTo(id)).result!;
    return { text: content![0]!.text, isError };
  };

  const [first, second] = [line(1, 'initialize', { protocolVersion: '2024-11-05' }), line(2, 'tools/list')];
  server.stdin.write(first + second.slice(0, 20));
  expect(await answerTo(1)).toMatchObject({ result: { protocolVersion: '2024-11-05' } });
  server.stdin.write(second.slice(20));
  expect((await answerTo(2)).result!.tools).toMatchObject([{ name: 'api_request' }]);

  const posted = await call(3, { path: '/speak', method: 'post', body: { text: 'Grüße' } });
  expect(posted).toMatchObject({ isError: false, text: expect.stringMatching(/^HTTP 200\n/) });
  expect(JSON.parse(posted.text.slice(9))).toMatchObject({ method: 'POST', body: '{"text":"Grüße"}' });
  for (const [at, path] of ['//host', 7, undefined].entries())
    expect(await call(40 + at, { path })).toEqual({ isError: true, text: 'path must start with /' });
  expect(await call(5, { path: '/x', method: 'OPTIONS' })).toEqual({ isError: true, text: 'unsupported method' });
  const long = await call(6, { path: '/long' });
  expect(long.text).toBe(`HTTP 200\nx${'é'.repeat(499_999)}`);

  server.stdin.write('x'.repeat(9_000_000));
  server.stdin.write(`\n{"broken\n${line(7, 'ping')}${line(8, 'unknown')}`);
  expect(await answerTo(7)).toMatchObject({ result: {} });
  expect(await answerTo(8)).toMatchObject({ error: { code: -32601 } });
  expect(answers.filter(({ id }) => id === null).map(({ error }) => error!.code)).toEqual([-32600, -32700]);

  await bridge.close();
  expect(await call(9, { path: '/speak' })).toMatchObject({ isError: true, text: expect.stringContaining('ENOENT') });
});
