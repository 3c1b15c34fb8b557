/*
 * Checks how the page reaches its backend: which credentials go with a request, how failed answers
 * are worded, how a key becomes a session, and which addresses requests and sockets use. Sessions
 * and keys live in localStorage and the PIN in sessionStorage, so the tests prepare storage, make
 * a call and look at both the request and what is left in storage. A hook empties both storages
 * and removes stubbed globals after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { tr } from '#page/i18n/index.ts';
import { exchangeApiKey, getAdminSession } from '#page/reserve/client/admin-session.ts';
import { _resolveApiBase } from '#page/reserve/client/base-address.ts';
import { apiFetch, apiPost } from '#page/reserve/client/client.ts';
import { _parseDeepLinkCredentials as parse } from '#page/lib/api/link-credentials.ts';
import { backendWebSocketUrl } from '#page/lib/api/socket-address.ts';
import { becomeGuest } from '#page/lib/guest.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
  sessionStorage.clear();
});

const TOKEN = `kss_admin_session_${'a'.repeat(43)}`;
/**
 * Expiry is kept in seconds, while Date.now() counts milliseconds.
 */
const inAnHour = () => Date.now() / 1000 + 3600;

test('outside the window credentials go to the backend alone, and a refused session is given up', async () => {
  const base = 'http://localhost:3900';
  // The session names the backend it was issued for, and that base also becomes the address of the
  // relative requests below.
  localStorage.setItem('ks_admin_session', JSON.stringify({ token: TOKEN, expiresAt: inAnHour(), apiBase: base }));
  sessionStorage.setItem('ks_pin', '1234');
  const seen: Request[] = [];
  const refused = vi.fn();
  addEventListener('ks:auth-required', refused);
  // The answers are handed out in this order, one for each request, so the calls below have to
  // keep the same order.
  const answers = [
    Response.json({ detail: 'Wrong API key' }, { status: 401 }),
    new Response('<h1>Elsewhere</h1>', { status: 404 }),
    new Response('<h1>Bad gateway</h1>', { status: 502 }),
    Response.json({ detail: { message: 'Too long', error_class: 'ValueError' } }, { status: 422, statusText: 'No' }),
    Response.json([1]),
  ];
  vi.stubGlobal('fetch', async (input: string, init: RequestInit) => {
    // Building a real Request resolves headers and credentials the way the browser would, so they
    // can be read back from it.
    seen.push(new Request(input, init));
    return answers.shift();
  });

  await expect(apiPost('/dictation/prefs', { mode: 'hold' })).rejects.toThrow('401: Wrong API key');
  expect(refused).toHaveBeenCalledOnce();
  expect(refused.mock.lastCall![0]).toMatchObject({ detail: { mode: 'apikey' } });
  // A 401 to a request that carried the session removes it from storage, besides announcing that a
  // key is needed.
  expect(localStorage.getItem('ks_admin_session')).toBeNull();
  // An HTML page instead of JSON means that something other than the backend answered. A 404 is
  // told as a wrong address, a 502 as a gateway in between.
  await expect(apiFetch('x')).rejects.toThrow(tr('backendUnreachable.misrouted', { url: `${base}/x` }));
  await expect(apiFetch('x')).rejects.toThrow(tr('tts_errors.proxy_gateway_error', { status: 502 }));
  // The detail may be an object too; its message goes into the text and its class is kept for
  // callers to tell errors apart.
  await expect(apiFetch('x')).rejects.toMatchObject({ message: '422 No: Too long', errorClass: 'ValueError' });
  await apiFetch('https://media.test/voice.wav');

  const [first, second, , , media] = seen.map(({ url, headers, credentials }) => ({
    url,
    credentials,
    session: headers.get('authorization'),
    pin: headers.get('x-kestrane-pin'),
  }));
  expect(first).toEqual({
    url: `${base}/dictation/prefs`,
    credentials: 'include',
    session: `Bearer ${TOKEN}`,
    pin: '1234',
  });
  // The refused session is no longer sent, but the PIN was not at fault and stays.
  expect(second).toMatchObject({ session: null, pin: '1234' });
  // The media address lies on another host, so it gets neither session nor PIN, and cookies go
  // along for the page's own origin alone.
  expect(media).toEqual({ url: 'https://media.test/voice.wav', credentials: 'same-origin', session: null, pin: null });
});

test('a link’s credentials leave the address; a page behind "#" stays', async () => {
  expect(parse('http://host/?pin=1#/clone')).toEqual({ pin: '1', apiKey: null, cleanUrl: '/#/clone', scrubbed: true });
  // The key behind "#" wins over the one in the query, and both are taken out. The other
  // parameters stay where they were, a=1 before the "#" and b=2 behind it.
  expect(parse('http://host/?api_key=no&a=1#api_key=yes&b=2')).toEqual({
    pin: null,
    apiKey: 'yes',
    cleanUrl: '/?a=1#b=2',
    scrubbed: true,
  });
  expect(parse('http://host/#/settings?q=a+b').scrubbed).toBe(false);
});

test('a key is exchanged for a session, unless another tab was faster', async () => {
  const apiBase = 'http://backend.test';
  // Runs while the exchange waits for its answer, so a test can change storage at that moment as
  // another tab would.
  let meanwhile = () => {};
  const exchange = (answer: Response, key = 'key') =>
    exchangeApiKey(key, {
      apiBase: `${apiBase}/`,
      fetchImpl: async () => {
        meanwhile();
        return answer;
      },
    });
  // A function, because the body of a Response can be read just once.
  const granted = () => Response.json({ token: TOKEN, expires_in: 60 }, { status: 201 });
  localStorage.setItem('ks_api_key', 'old');

  await expect(exchange(granted(), ' ')).rejects.toMatchObject({ name: 'AuthSessionError', status: undefined });
  // Each answer has one thing wrong: status 200 instead of 201, a lifetime of 32,401 seconds, a
  // short token, or a body of 20,000 characters. The error carries the status received; the blank
  // key above has none.
  for (const [answer, status] of [
    [Response.json({ token: TOKEN, expires_in: 60 }), 200],
    [Response.json({ token: TOKEN, expires_in: 32_401 }, { status: 201 }), 201],
    [Response.json({ token: 'short', expires_in: 60 }, { status: 201 }), 201],
    [new Response('x'.repeat(20_000), { status: 201 }), 201],
  ] as const)
    await expect(exchange(answer)).rejects.toMatchObject({ status });
  // A failed exchange stores no session and keeps the old key, which goes only after a success.
  expect([getAdminSession(apiBase), localStorage.getItem('ks_api_key')]).toEqual([null, 'old']);

  await exchange(granted());
  // The exchange was given the base with a slash at the end and is found without it, so the two
  // spellings count as one. Another host gets no session.
  expect(getAdminSession(apiBase)?.token).toBe(TOKEN);
  expect(getAdminSession('http://other.test')).toBeNull();
  expect(localStorage.getItem('ks_api_key')).toBeNull();

  const faster = `kss_admin_session_${'b'.repeat(43)}`;
  meanwhile = () =>
    localStorage.setItem('ks_admin_session', JSON.stringify({ token: faster, expiresAt: inAnHour(), apiBase }));
  // The session in storage changed during the request. The other tab's session is kept, and this
  // exchange is rejected although its answer was good.
  await expect(exchange(granted())).rejects.toMatchObject({ status: undefined });
  expect(getAdminSession(apiBase)?.token).toBe(faster);
  // One second past the expiry the session is not returned, and reading it also clears it from
  // storage.
  expect(getAdminSession(apiBase, { now: (inAnHour() + 1) * 1000 })).toBeNull();
  expect(localStorage.getItem('ks_admin_session')).toBeNull();
});

test('sockets open where the host says, or beside the page', async () => {
  const status = (remote: boolean) => ({ remote, baseUrl: 'https://backend.test:8443' }) as BackendStatus;
  // A backend that is not remote is reached through the page's own host under /api. A remote one
  // is addressed directly, without that prefix, and its https turns into wss.
  expect(await backendWebSocketUrl('/ws/events', status(false))).toBe(
    `ws://${location.host}/api/ws/events?page_language=en`,
  );
  expect(await backendWebSocketUrl('/ws/events', status(true))).toBe(
    'wss://backend.test:8443/ws/events?page_language=en',
  );
  bridgeDouble({ backend: { websocketUrl: async (path) => `wss://host${path}?ticket=1` } });
  // An address from the bridge goes before the remote base. It already has a query, so the
  // language is joined with "&".
  expect(await backendWebSocketUrl('/ws/tts', status(true))).toBe('wss://host/ws/tts?ticket=1&page_language=en');
});

test('in a shared studio the backend is beside the page, under its own path', () => {
  expect(_resolveApiBase({}, window)).toBe(location.origin);
  becomeGuest('');
  // The arguments are the same as before, so the added path comes from the guest state alone.
  expect(_resolveApiBase({}, window)).toBe(`${location.origin}/api`);
});
