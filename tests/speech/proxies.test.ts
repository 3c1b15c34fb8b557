import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import { createServer as createSecureServer, get } from 'node:https';
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TLSSocket } from 'node:tls';
import { expect, onTestFinished, test } from 'vitest';
import { proxyAgent } from '#node/http/proxy-agent.ts';
import { ask, askJson, ProxyFailure } from '#speech/outside/http-client.ts';
import { makeCertificate, trust } from '#tests/support/first-start/certificate.ts';
import { startProxy } from '#tests/support/first-start/proxy-server.ts';
import { startSpeech } from '#tests/support/speech.ts';
import { startWayStation } from '#tests/support/way-station.ts';

async function portOf(server: Server) {
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close());
  return (server.address() as AddressInfo).port;
}

/** Leads to this machine, whatever name it is asked for. */
async function startSocks() {
  const names: string[] = [];
  const serve = async (client: Socket) => {
    client.on('error', () => {});
    await once(client, 'data');
    client.write(Buffer.from([5, 0]));
    const [wish] = (await once(client, 'data')) as [Buffer];
    names.push(wish.subarray(5, -2).toString());
    const target = connect(wish.readUInt16BE(wish.length - 2), '127.0.0.1');
    client.write(Buffer.from([5, 0, 0, 1, 0, 0, 0, 0, 0, 0]));
    client.pipe(target.on('error', () => client.destroy())).pipe(client);
  };
  return { port: await portOf(createServer((client) => void serve(client))), names };
}

async function startSecure() {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-proxies-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const certificate = makeCertificate(folder);
  trust(certificate);
  const server = createSecureServer(certificate, ({ headers }, response) => response.end(JSON.stringify(headers)));
  return `https://packages.test:${await portOf(server)}/`;
}

test('a connection through a proxy is still being made until it is encrypted: sooner, a quick server would break it', async () => {
  const secure = await startSecure();
  const [tunnel, socks] = [await startProxy(), await startSocks()];
  onTestFinished(() => tunnel.close());
  for (const proxy of [`http://127.0.0.1:${tunnel.port}`, `socks5h://127.0.0.1:${socks.port}`]) {
    const request = get(secure, { agent: proxyAgent(proxy, 'https:', {}) });
    const [socket] = (await once(request, 'socket')) as [TLSSocket];
    expect(socket.connecting).toBe(true);
    await once(socket, 'connect');
    expect([socket.connecting, socket.authorized]).toEqual([false, true]);
    const [answer] = (await once(request, 'response')) as [IncomingMessage];
    answer.resume();
  }
});

test('every kind of proxy leads to a server, and says so itself when it does not', async () => {
  const [plain, secure, socks] = [
    await startWayStation(() => ({ json: 'plain' })),
    await startSecure(),
    await startSocks(),
  ];
  const station = await startWayStation();
  const tunnel = await startProxy('me:se cret');
  onTestFinished(() => tunnel.close());
  const through = (proxy: string, address: string, more = {}) =>
    askJson(address, { proxyFor: () => proxy, headers: { authorization: 'key' }, ...more });

  const posted = { method: 'POST', body: '{"words":"Grüße"}' };
  const login = station.url.replace('://', '://me:se%20cret@');
  expect((await through(login, `${plain.url}/deep?x=1`, posted)).value).toBe('plain');
  expect(station.passed[0]!.headers['proxy-authorization']).toBe(`Basic ${btoa('me:se cret')}`);
  expect(plain.passed).toMatchObject([{ address: '/deep?x=1', body: Buffer.from(posted.body).toString('latin1') }]);

  const tunnelled = await through(`http://me:se%20cret@127.0.0.1:${tunnel.port}`, secure);
  expect(tunnelled.value).toMatchObject({ authorization: 'key', host: new URL(secure).host });
  const socksAddress = `socks5h://127.0.0.1:${socks.port}`;
  expect((await through(socksAddress, secure)).value).toMatchObject({ authorization: 'key' });
  expect((await through(socksAddress, plain.url.replace('127.0.0.1', 'plain.test'))).value).toBe('plain');
  expect(socks.names).toEqual(['packages.test', 'plain.test']);

  for (const [proxy, address, reason] of [
    [`http://127.0.0.1:${tunnel.port}`, secure, /status 407/],
    ['http://127.0.0.1:9', secure, /Nothing answers/],
    ['http://127.0.0.1:9', plain.url, /Nothing answers/],
    ['socks5://127.0.0.1:9', plain.url, /Nothing answers/],
  ] as const) {
    const failure = await through(proxy, address).catch((error: unknown) => error);
    expect(failure).toBeInstanceOf(ProxyFailure);
    expect(String(failure)).toMatch(reason);
  }
});

test('whoever hangs up waits for no silent proxy', async () => {
  const port = await portOf(createServer(() => {}));
  const hangUp = new AbortController();
  const asked = ask('https://packages.test/', { proxyFor: () => `http://127.0.0.1:${port}`, signal: hangUp.signal });
  setTimeout(() => hangUp.abort(), 20);
  await expect(asked).rejects.toMatchObject({ name: 'AbortError' });
});

/** A port where connections are neither taken nor refused, as behind a firewall or a tunnel that is down. */
async function deafPort() {
  const listen = 'net.createServer().listen({ port: 0, backlog: 1 }, function () { console.log(this.address().port) })';
  const program = spawn(process.execPath, ['-e', listen]);
  onTestFinished(() => void program.kill('SIGKILL'));
  const [port] = (await once(program.stdout, 'data')) as [Buffer];
  program.kill('SIGSTOP');
  // They fill its queue.
  for (let i = 0; i < 4; i++) {
    const socket = connect(Number(port), '127.0.0.1').on('error', () => {});
    onTestFinished(() => void socket.destroy());
  }
  return Number(port);
}

test('a server that takes no connection is given up as soon as one that says nothing', async () => {
  const asked = ask(`http://127.0.0.1:${await deafPort()}/`, { silenceMs: 500 });
  await expect(asked).rejects.toMatchObject({ name: 'SilentServer' });
});

test('a server of the own network is asked directly, whether the proxy was there at the start or saved', async () => {
  const proxy = await startWayStation();
  const speech = await startSpeech({ env: { HTTP_PROXY: proxy.url, NO_PROXY: 'models.invalid, .home.invalid' } });
  const settings = '/api/settings/llm-providers/hosted';
  const askedThroughProxy = async (host: string) => {
    proxy.passed.length = 0;
    await speech.post(settings, { base_url: `http://${host}:9/v1`, model: 'm', allow_plain_http: true }, 'PUT');
    await speech.post(`${settings}/test`, {});
    return proxy.passed.length > 0;
  };
  for (const saved of [false, true]) {
    if (saved) await speech.post('/system/set-env', { key: 'ALL_PROXY', value: proxy.url });
    expect(await askedThroughProxy('models.invalid')).toBe(false);
    expect(await askedThroughProxy('far.invalid')).toBe(true);
  }
  await speech.post('/system/set-env', { key: 'ALL_PROXY', value: '' });
  expect(await askedThroughProxy('far.invalid')).toBe(false);
});
