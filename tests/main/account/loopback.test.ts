import { expect, test } from 'vitest';
import { startLoopback } from '#main/account/loopback.ts';

const signedInPage = 'https://cloud.test/desktop-signed-in';
const begin = (timeoutMs?: number) =>
  startLoopback({ expectedState: 'ours', signedInPage, ...(timeoutMs && { timeoutMs }) });
const visit = (address: string, method = 'GET') => fetch(address, { method, redirect: 'manual' });

test('only the first answer that knows the state counts', async () => {
  const { redirectUri, code } = await begin();
  expect((await visit(`${redirectUri}?code=stolen&state=guess`)).status).toBe(400);
  expect((await visit(`${redirectUri}?code=stolen`)).status).toBe(400);
  expect((await visit(`${redirectUri}?code=stolen&state=ours`, 'POST')).status).toBe(404);
  expect((await visit(redirectUri.replace('/callback', '//')).catch(() => undefined))?.status).toBe(404);
  const answer = await visit(`${redirectUri}?code=ours-too&state=ours`);
  expect([answer.status, answer.headers.get('location')]).toEqual([302, signedInPage]);
  expect(await code).toBe('ours-too');
  await expect(visit(`${redirectUri}?code=late&state=ours`)).rejects.toThrow();
});

test('a refusal, a browser that never comes back, and a change of mind', async () => {
  const denied = await begin();
  const answer = await visit(`${denied.redirectUri}?code=x&error=access_denied&state=ours`);
  expect(answer.headers.get('location')).toBe(`${signedInPage}?error=access_denied`);
  await expect(denied.code).rejects.toMatchObject({ reason: 'denied' });
  await expect((await begin(20)).code).rejects.toMatchObject({ reason: 'timeout' });
  const closed = await begin();
  closed.close();
  await expect(closed.code).rejects.toMatchObject({ reason: 'closed' });
});
