import { once } from 'node:events';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test } from 'vitest';
import { CloudActivity, LONGEST_ANSWER } from '#main/account/cloud-activity.ts';

const closing: (() => void)[] = [];
afterEach(() => closing.splice(0).forEach((close) => close()));

async function cloud(answer: RequestListener) {
  let allowed = true;
  const server = createServer(answer).listen(0, '127.0.0.1');
  closing.push(() => server.close().closeAllConnections());
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const activity = new CloudActivity({ allowed: () => allowed, origins: new Set([url]) });
  return { url, activity, switchOff: () => (allowed = false) };
}

test('requests go to the cloud alone, and only while they are wanted', async () => {
  const { url, activity, switchOff } = await cloud((request, response) => {
    if (request.url === '/moved') response.writeHead(302, { location: 'https://elsewhere.test' }).end();
    else response.end('x'.repeat(request.url === '/long' ? LONGEST_ANSWER + 1 : 1));
  });
  expect((await activity.fetch(url)).body.toString()).toBe('x');
  expect((await activity.fetch(`${url}/long`)).body).toHaveLength(0);
  await expect(activity.fetch(`${url}/moved`)).rejects.toThrow('Redirect refused');
  await expect(activity.fetch('https://elsewhere.test')).rejects.toThrow('outside the Ondrelle Cloud origin');
  await expect(activity.fetch(url, {}, { serverIssued: true })).rejects.toThrow('not https');

  switchOff();
  await expect(activity.fetch(url, {}, { final: true })).rejects.toThrow('switched off');
  activity.stop();
  await expect(activity.fetch(url)).rejects.toThrow('switched off');
  expect((await activity.fetch(url, {}, { final: true })).status).toBe(200);
  await expect(activity.fetch(url, {}, { final: true })).rejects.toThrow('switched off');
});

test('a body that never ends is given up, and a stop ends it at once', async () => {
  const { url, activity } = await cloud((_, response) => void response.write('the beginning'));
  await expect(activity.fetch(url, {}, { timeoutMs: 50 })).rejects.toThrow('timeout');
  const reading = activity.fetch(url);
  setTimeout(() => activity.stop(), 50);
  await expect(reading).rejects.toThrow('switched off');
});
