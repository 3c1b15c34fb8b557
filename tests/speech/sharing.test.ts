import { once } from 'node:events';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { request } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { CallRecord } from '#shared/wire/calls.ts';
import type { Conditions } from '#speech/control/conditions.ts';
import type { Refusal } from '#speech/refusal.ts';
import { Pass } from '#speech/sharing/pass.ts';
import { freePort } from '#tests/support/free-port.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';

/** As a device of the network that this computer is in sees it. */
const OTHER = '127.0.0.2';

interface Shared {
  share_port: number;
  pin: string;
  lan_addresses: string[];
}

async function temporaryFolder() {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-sharing-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  return folder;
}

async function startSharing(env: NodeJS.ProcessEnv = {}, conditions: Partial<Conditions> = {}) {
  const folder = await temporaryFolder();
  const page = join(folder, 'page');
  await mkdir(join(page, 'assets'), { recursive: true });
  await writeFile(join(page, 'index.html'), '<title>The studio</title>');
  await writeFile(join(page, 'assets/main-12345678.js'), 'start()');
  await writeFile(join(folder, 'secret.txt'), 'secret');
  const port = String(await freePort());
  const speech = await startSpeech({
    conditions: { lanAddresses: [OTHER], ...conditions },
    env: { KESTRANE_FRONTEND_DIST: page, KESTRANE_SHARE_PORT: port, ...env },
  });
  return speech;
}

const share = (speech: Speech) => speech.json<Shared>('/system/network/enable', { method: 'POST' });

/** Sends every header as it is given, which `fetch` doesn't. */
const call = (port: number, place: string, headers: Record<string, string> = {}, host = OTHER) =>
  new Promise<{ status: number; cookie: string; text: string }>((resolve, reject) => {
    const [method = '', path = ''] = place.split(' ');
    request({ host, port, method, path, headers, agent: false }, (answer) => {
      let text = '';
      answer.setEncoding('utf8').on('data', (piece: string) => (text += piece));
      answer.on('end', () =>
        resolve({ status: answer.statusCode ?? 0, cookie: answer.headers['set-cookie']?.[0] ?? '', text }),
      );
    })
      .on('error', reject)
      .end();
  });

test('other devices get in with the PIN, and only while the studio is shared', async () => {
  const speech = await startSharing();
  const closed = await speech.json<Shared>('/system/network/state');
  expect(closed).toEqual({ enabled: false, share_port: null, pin: null, lan_addresses: [] });
  const { share_port: port, pin, lan_addresses } = await share(speech);
  expect(lan_addresses).toEqual([OTHER]);
  expect(await share(speech)).toMatchObject({ share_port: port, pin });
  expect(await speech.json('/system/network/check')).toEqual({
    enabled: true,
    bind_host: '0.0.0.0',
    share_port: port,
    addresses: [{ address: OTHER, listening: true }],
  });

  const page = await call(port, `GET /?pin=${pin}`);
  expect(page).toMatchObject({ status: 200, text: '<title>The studio</title>', cookie: '' });
  const entered = await call(port, 'GET /api/health', { 'x-kestrane-pin': pin });
  expect(entered.cookie).toMatch(/; HttpOnly; SameSite=Strict$/);
  const cookie = entered.cookie.split(';')[0]!;
  expect(await call(port, 'GET /api/profiles', { cookie })).toMatchObject({ status: 200, cookie: '' });
  const take = await fetch(`http://${OTHER}:${port}/api/generate`, {
    method: 'POST',
    body: formOf({ text: 'Hello from the sofa.' }),
    headers: { cookie },
  });
  expect([take.status, take.headers.get('content-type')]).toEqual([200, 'audio/wav']);

  const socket = new WebSocket(`ws://${OTHER}:${port}/api/ws/events`, { headers: { cookie } });
  await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject));
  const cut = new Promise((resolve) => socket.once('close', resolve));
  await speech.post('/system/network/disable', {});
  await cut;
  await expect(call(port, 'GET /')).rejects.toThrow('ECONNREFUSED');

  const again = await share(speech);
  expect(again.pin).not.toBe(pin);
  expect(await call(again.share_port, 'GET /api/profiles', { cookie })).toMatchObject({ status: 401 });
  expect(await speech.json('/system/logs')).not.toMatchObject({
    lines: expect.arrayContaining([expect.stringContaining(pin)]),
  });
});

test('what nobody but the owner may do is refused to guests, and everything to strangers', async () => {
  const speech = await startSharing({}, { phone: { speed: 1, ringMs: 10_000 } });
  const { share_port: port, pin } = await share(speech);
  const cookie = (await call(port, 'GET /api/health', { 'x-kestrane-pin': pin })).cookie.split(';')[0]!;
  const own = `${OTHER}:${port}`;
  for (const [status, place, headers = { cookie }] of [
    [200, 'GET /assets/main-12345678.js', {}],
    [200, 'GET /stories', {}],
    [404, 'GET /../secret.txt', {}],
    [404, 'GET /..%2fsecret.txt', {}],
    [404, 'GET /assets/missing.js', {}],
    [404, 'POST /', {}],
    [401, 'GET /api/health', {}],
    [401, 'GET /api/history', { cookie: 'ondrelle_guest=' }],
    [401, 'GET /api/history?pin=' + pin, {}],
    [200, 'GET /api/history'],
    [200, 'GET /api/history', { cookie, origin: `http://${own}` }],
    [403, 'GET /api/history', { cookie, origin: `http://${OTHER}:8080` }],
    [403, 'GET /api/history', { cookie, origin: 'null' }],
    [403, 'GET /api/history', { cookie, host: 'evil.example' }],
    [403, 'DELETE /api/history'],
    [403, 'GET /api/system/network/state'],
    [403, 'POST /api/system/network/disable'],
    [403, 'POST /api/system/set-env'],
    [403, 'GET /api/system/info'],
    [403, 'GET /api/system/logs'],
    [403, 'POST /api/api/settings/hf-token'],
    [403, 'GET /api/api/settings/llm-providers'],
    [403, 'PUT /api/api/settings/storage/models-dir'],
    [403, 'POST /api/tools/probe'],
    [403, 'PUT /api/control'],
    [403, 'GET /api/openapi.json'],
  ] as [number, string, Record<string, string>?][])
    expect.soft((await call(port, place, headers)).status, `${place} ${JSON.stringify(headers)}`).toBe(status);

  // Other devices get to the phone only where that is wanted, and never to its settings.
  const calls = async () => [
    (await call(port, 'GET /api/calls', { cookie })).status,
    (await call(port, 'PUT /api/calls/settings', { cookie })).status,
  ];
  expect(await calls()).toEqual([403, 403]);
  await speech.post('/calls/settings', { allow_remote_control: true }, 'PUT');
  expect(await calls()).toEqual([200, 403]);
  const voice = await speech.post('/profiles', formOf({ name: 'Agent', kind: 'design', instruct: 'female' }));
  const { id: profile_id } = (await voice.json()) as { id: string };
  const order = { to: '+441632960123', brief: 'Book a table.', profile_id, max_minutes: 2 };
  const { call: held } = (await (await speech.post('/calls', order)).json()) as { call: CallRecord };
  const followed = await fetch(`http://${own}/api/calls/${held.id}/events`, { headers: { cookie } });
  await speech.post('/calls/settings', { allow_remote_control: false }, 'PUT');
  await expect(followed.text()).rejects.toThrow('terminated');

  const stranger = new WebSocket(`ws://${own}/api/ws/events`, { headers: { cookie }, origin: 'http://evil.example' });
  await expect(new Promise((_, reject) => stranger.once('error', reject))).rejects.toThrow('403');
});

test('a stranger who hangs up before the answer doesn’t end the service', async () => {
  const speech = await startSharing();
  const { share_port: port } = await share(speech);
  const headers = `Host: ${OTHER}\r\nConnection: Upgrade\r\nUpgrade: websocket`;
  for (const path of Array<string>(10).fill('/nothing').concat(Array<string>(10).fill('/api/ws/events'))) {
    const caller = connect(port, OTHER).on('error', () => {});
    caller.write(`GET ${path} HTTP/1.1\r\n${headers}\r\n\r\n`, () => caller.resetAndDestroy());
    await once(caller, 'close');
  }
  expect(await speech.json('/health')).toMatchObject({ status: 'ok' });
});

test('guessing the PIN is slow, and soon no guess counts', async () => {
  const speech = await startSharing();
  const { share_port: port, pin } = await share(speech);
  const guess = (guessed: string) => call(port, 'GET /api/health', { 'x-kestrane-pin': guessed });
  const before = Date.now();
  const old = await Promise.all(Array.from({ length: 20 }, () => guess('an old one')));
  expect(new Set(old.map(({ status }) => status))).toEqual(new Set([401]));
  expect(Date.now() - before).toBeGreaterThan(900);
  const guesses = await Promise.all(Array.from({ length: 20 }, (_, at) => guess(`guess ${at}`)));
  expect(guesses.filter(({ status }) => status === 401)).toHaveLength(9);
  expect(await guess(pin)).toMatchObject({ status: 429, cookie: '' });
  await speech.post('/system/network/disable', {});
  expect(await call((await share(speech)).share_port, 'GET /')).toMatchObject({ status: 200 });
});

test('wrong PINs count for the device that gave them, and are forgotten after a pause', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const pass = new Pass();
  const guess = (pin: string, remoteAddress: string, speaksFor: string) => {
    const headers = { 'x-kestrane-pin': pin, 'x-forwarded-for': speaksFor };
    return pass.admit({ headers, socket: { remoteAddress } }).catch(({ status }: Refusal) => status);
  };
  const device = '192.168.1.20';
  const wrong = Array.from({ length: 10 }, (_, at) => guess(`guess ${at}`, device, `10.0.0.${at}`));
  expect(new Set(await Promise.all(wrong))).toEqual(new Set([401]));
  expect(await guess(pass.pin, device, '')).toBe(429);
  expect(await guess(pass.pin, '192.168.1.21', device)).toBe(true);
  // The program of the private network speaks for many.
  expect(await guess(pass.pin, '127.0.0.1', device)).toBe(429);
  expect(await guess(pass.pin, '127.0.0.1', '100.64.0.2')).toBe(true);
  vi.advanceTimersByTime(15 * 60_000);
  expect(await guess('a typo', device, '')).toBe(401);
  expect(await guess(pass.pin, device, '')).toBe(true);
});

test.each(['/api/generate', '/'])(
  'of what strangers send to %s little is read, and they hear at once',
  async (path) => {
    const speech = await startSharing();
    const { share_port: port } = await share(speech);
    const socket = connect(port, OTHER);
    onTestFinished(() => void socket.destroy());
    let heard = '';
    socket.on('data', (piece: Buffer) => (heard += piece.toString())).on('error', () => {});
    socket.write(`POST ${path} HTTP/1.1\r\nhost: ${OTHER}:${port}\r\ncontent-length: ${2 ** 30}\r\n\r\n`);
    await expect.poll(() => heard).toMatch(/^HTTP\/1.1 40[14]/);
    // More than the buffers of both ends hold.
    socket.write(Buffer.alloc(2 ** 26));
    const next = ['drain', 'close'].map((name) => new Promise((resolve) => socket.once(name, () => resolve(name))));
    expect(await Promise.race(next)).toBe('close');
  },
);

test('a taken port is passed over, and a service without the studio shares nothing', async () => {
  const first = await startSharing();
  const { share_port: taken } = await share(first);
  const second = await startSharing({ KESTRANE_SHARE_PORT: String(taken) });
  expect((await share(second)).share_port).toBeGreaterThan(taken);
  expect(await second.json('/system/info')).toMatchObject({ share_port_base: taken, ui_port: null });
  const bare = await startSharing({ KESTRANE_FRONTEND_DIST: '' });
  expect((await bare.post('/system/network/enable', {})).status).toBe(409);
});

test('the private network leads to the studio while it is wanted, and asks for a PIN, too', async () => {
  const folder = await temporaryFolder();
  const program = (state: string) =>
    writeFile(
      join(folder, 'tailscale'),
      `#!/bin/sh
if [ "$1" = status ]; then echo '{"BackendState":"${state}","Self":{"DNSName":"desk.tail1.ts.net."}}'; exit; fi
echo "$$ $2" > "${folder}/served"
echo "Available within your tailnet:"; echo; echo "https://desk.tail1.ts.net/"
exec sleep 600`,
      { mode: 0o755 },
    );
  const speech = await startSharing({ PATH: `${folder}${delimiter}${process.env['PATH']}` });
  const status = () => speech.json('/system/tailscale/status');
  const turn = async (to: string) =>
    (await speech.post(`/system/tailscale/${to}`, {})).json() as Promise<{ url: string }>;
  expect(await turn('enable')).toEqual({ ok: false, error: 'Tailscale is not installed' });
  await program('NeedsLogin');
  expect(await status()).toMatchObject({ installed: true, running: false });
  expect(await turn('enable')).toMatchObject({ ok: false });
  await program('Running');
  let changes = 0;
  const feed = new WebSocket(`${speech.url.replace('http', 'ws')}/ws/events`);
  feed.addEventListener('message', ({ data }) => (changes += Number((data as string).includes('"sharing"'))));
  await new Promise((resolve) => feed.once('open', resolve));
  const { url } = await turn('enable');
  await expect.poll(() => changes).toBe(1);
  const [, pin = ''] = /^https:\/\/desk\.tail1\.ts\.net\/\?pin=(\d{6})$/.exec(url) ?? [];
  expect(await status()).toEqual({ installed: true, running: true, url });

  const [pid, port] = (await readFile(join(folder, 'served'), 'utf8')).trim().split(' ').map(Number);
  const as = (headers: Record<string, string>) =>
    call(
      port!,
      'GET /api/health',
      { host: 'desk.tail1.ts.net', origin: 'https://desk.tail1.ts.net', ...headers },
      '127.0.0.1',
    );
  expect((await as({})).status).toBe(401);
  expect((await as({ 'x-kestrane-pin': pin })).status).toBe(200);
  expect((await as({ 'x-kestrane-pin': pin, host: 'other.example' })).status).toBe(403);

  expect(await turn('disable')).toEqual({ ok: true });
  expect(await status()).toMatchObject({ url: '' });
  await expect.poll(() => changes).toBe(2);
  await expect(as({})).rejects.toThrow('ECONNREFUSED');
  await expect.poll(() => isRunning(pid!)).toBe(false);
});

function isRunning(pid: number) {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
