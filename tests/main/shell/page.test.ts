/*
 * Drives one page of one running host to check the bridge between them, the page's own origin, and
 * what the browser is kept from doing by itself. Functions given to evaluate run inside the page
 * and call host there, while the host's side shows up as events that trial.next takes. Page and
 * trial are shared by the tests in order, so a test that navigates away goes back to index.html
 * before it ends. Untaken events also stay in the list for the tests that follow.
 */
import { createServer, type Server } from 'node:http';
import { connect } from 'node:http2';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { buildHost, removeFolder, Trial } from './trial.ts';

interface Host {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  send(channel: string, ...args: unknown[]): void;
  /**
   * Returns the function that removes this listener again.
   */
  on(channel: string, listener: (...payload: unknown[]) => void): () => void;
  constants: unknown;
}
/**
 * Exists in the page alone. The declaration lets functions passed to evaluate name it, but code
 * that runs in the test process cannot use it.
 */
declare const host: Host;

let trial: Trial;
let page: Page;

beforeAll(async () => {
  await buildHost();
  // Has to come before the trial, which copies the environment when it starts the host.
  vi.stubEnv('LC_ALL', 'de_DE.UTF-8');
  trial = new Trial('page');
  page = await trial.page();
});
afterAll(async () => {
  await trial.end();
  await removeFolder();
});

test('the page knows the language and country of the system, also where the browser lacks that language', async () => {
  expect(await page.evaluate(() => navigator.language)).toBe('de-DE');
});

test("a field for files gets what the host's dialog gives, or opens the browser's own dialog where there is none", async () => {
  const press = async (label: string, accept: string) => {
    // Not awaited yet, because the promise settles after the click below. The locator waits until
    // the field is there.
    const answer = page.evaluate(
      ([label, accept]) =>
        new Promise((resolve) => {
          const field = Object.assign(document.createElement('input'), { type: 'file', ariaLabel: label, accept });
          field.addEventListener('change', () => resolve(field.files![0]!.name));
          field.addEventListener('cancel', () => resolve('cancelled'));
          // Leaves one field for the locator to find. It also drops the page's own content, which
          // stays away until index.html is loaded anew.
          document.body.replaceChildren(field);
        }),
      [label, accept] as const,
    );
    await page.locator('input[type=file]').click();
    return await answer;
  };
  expect(await press(import.meta.filename, '.ts')).toBe('page.test.ts');
  // Without a screen, that one is cancelled at once.
  expect(await press('Film', '')).toBe('cancelled');
  // Asked once more to show that a turn of the browser's own dialog does not cut off the host's.
  expect(await press(import.meta.filename, '.ts')).toBe('page.test.ts');
});

describe('the bridge', () => {
  test('carries values both ways as they are', async () => {
    const same = await page.evaluate(async () => {
      // Values that are easily lost on the way: a line separator inside a string, undefined beside
      // null, and a NUL character as a key.
      const sent = ['Grüße "\u2028"', undefined, null, { a: [1, { b: undefined }], '\u0000': 'odd key' }];
      const back = (await host.invoke('echo', ...sent)) as typeof sent;
      // Compared inside the page, so that the driver's own conversion of results has no say in it.
      return [
        back[0] === sent[0],
        back[1] === undefined && back.length === 4,
        back[2] === null,
        JSON.stringify(back[3]),
      ];
    });
    // JSON.stringify leaves out b because it is undefined, hence the empty object.
    expect(same).toEqual([true, true, true, JSON.stringify({ a: [1, {}], '\u0000': 'odd key' })]);
    expect(await page.evaluate(() => host.constants)).toEqual({
      version: '1.2.3',
      platform: 'linux',
      dev: true,
      accountNames: expect.any(Array),
    });
  });

  test('carries large binary arguments and results', async () => {
    const [sum, kinds] = await page.evaluate(async () => {
      // The values run from 0 to 250 and start again at byte 251. Since 251 divides no power of
      // two, blocks of 65,536 bytes, say, that were swapped or shifted would not match.
      const bytes = new Uint8Array(3_000_000).map((_, at) => at % 251);
      // The same bytes go once as a view and once as a buffer inside a record, and each has to
      // come back as the kind it was.
      const [view, record] = (await host.invoke('echo', bytes, { inner: bytes.buffer })) as [
        Uint8Array,
        { inner: ArrayBuffer },
      ];
      // The length is compared first, since every would also be true for an empty or shortened
      // view.
      const equal = view.length === bytes.length && view.every((value, at) => value === bytes[at]);
      return [
        equal,
        [view instanceof Uint8Array, record.inner instanceof ArrayBuffer, record.inner.byteLength],
      ] as const;
    });
    expect(sum).toBe(true);
    expect(kinds).toEqual([true, true, 3_000_000]);
  });

  test("rejects with the host's own message", async () => {
    const failures = await page.evaluate(async () => {
      // The errors are caught in the page and their text returned, because evaluate would add
      // words of its own to a rejection.
      const message = (error: Error) => error.message;
      return [await host.invoke('fail').catch(message), await host.invoke('nowhere').catch(message)];
    });
    expect(failures).toEqual(['The host refuses: "local_only"', 'Nothing answers nowhere']);
  });

  test('delivers pushes to each listener until it is removed, also after one whose bytes were lost', async () => {
    await page.evaluate(() => {
      const heard: unknown[] = [];
      const off = host.on('news', () => heard.push('removed'));
      // Adds both entries in one call, so the wait below cannot see half a delivery.
      host.on('news', (bytes, record) => heard.push([...(bytes as Uint8Array)], Object.keys(record as object)));
      // Removed before the first push, so the word "removed" must not turn up at all.
      off();
      const { fetch } = globalThis;
      // Puts the real fetch back before it fails, so exactly one request is lost.
      const lose = () => {
        globalThis.fetch = fetch;
        return Promise.reject(new Error('Lost'));
      };
      // Of the two pushes one loses its bytes. The other must still arrive, which gives two
      // entries in heard and not four.
      Object.assign(globalThis, { heard, fetch: lose });
      host.send('order', 'push');
      host.send('order', 'push');
    });
    await page.waitForFunction(() => (globalThis as unknown as { heard: unknown[] }).heard.length > 0);
    expect(await page.evaluate(() => (globalThis as unknown as { heard: unknown[] }).heard)).toEqual([
      [1, 2, 3],
      ['more'],
    ]);
  });

  test('tells the host who really calls', async () => {
    expect(await page.evaluate(() => host.invoke('who'))).toMatchObject({
      main: true,
      url: 'app://ondrelle/index.html',
    });
    // A frame gets no bridge. What is left to it is the bare function under it, and the host sees through that.
    const frame = await page.evaluate(async () => {
      const inner = document.body.appendChild(document.createElement('iframe'));
      inner.src = '/inner.html';
      await new Promise((resolve) => inner.addEventListener('load', resolve));
      const view = inner.contentWindow as unknown as Record<string, unknown>;
      // Has to be read before the next line. Calls to the host and answers from it use the same
      // global name, and the assignment replaces the function.
      const call = view['__ondrelleHost'] as (text: string) => void;
      const answer = new Promise((resolve) => (view['__ondrelleHost'] = resolve));
      // Text that is not JSON goes first; the host must still answer the proper call after it.
      call('no message');
      call(JSON.stringify({ kind: 'invoke', call: 1, channel: 'who', values: [], parcels: [] }));
      // The answer is awaited before the frame is removed, since it is delivered into that frame.
      const facts = { bridge: 'host' in view, answer: await answer };
      inner.remove();
      return facts;
    });
    // The host names the frame's own address and not that of the page around it, though both share
    // an origin.
    expect(frame).toMatchObject({
      bridge: false,
      answer: { values: { main: false, url: 'app://ondrelle/inner.html' } },
    });
  });
});

describe('the own origin', () => {
  test('streams answers as they come, and hears when the page gives up', async () => {
    const first = await page.evaluate(async () => {
      const abort = new AbortController();
      const reader = (await fetch('/ticks', { signal: abort.signal })).body!.getReader();
      // Resolves with the first piece while the answer is still running; a host that collected the
      // answer first would keep this waiting.
      const { value } = await reader.read();
      abort.abort();
      return new TextDecoder().decode(value);
    });
    expect(first).toMatch(/^tick/);
    // The abort in the page must reach the host, which reports it with these two events.
    await trial.next('given up');
    await trial.next('cancelled');
  });

  test('streams uploads, passes ranges, and never ends a broken answer like a whole one', async () => {
    const results = await page.evaluate(async () => {
      const body = new Blob([new Uint8Array(30_000_000)]);
      const upload = await fetch('/length', { method: 'POST', body });
      const unread = await fetch('/unread', { method: 'POST', body });
      const range = await fetch('/range', { headers: { range: 'bytes=2-3' } });
      // Both outcomes become words. An answer that broke off but ended like a whole one would let
      // arrayBuffer resolve and give "whole".
      const whole = fetch('/broken').then((answer) => answer.arrayBuffer());
      const broken = await whole.then(
        () => 'whole',
        () => 'broken off',
      );
      return {
        length: await upload.text(),
        range: range.headers.get('content-range'),
        status: range.status,
        unread: unread.status,
        broken,
      };
    });
    expect(results).toEqual({
      length: '30000000',
      range: 'bytes=2-3/6',
      status: 206,
      unread: 507,
      broken: 'broken off',
    });
  });

  test('opens sockets to the host', async () => {
    const greeting = await page.evaluate(
      () =>
        new Promise((resolve) => {
          new WebSocket('wss://ondrelle.localhost/ws/events?a=1').addEventListener('message', ({ data }) =>
            resolve(data),
          );
        }),
    );
    // The host sees the socket under the app scheme, with path and query kept.
    expect(greeting).toBe('app://ondrelle/ws/events?a=1');
  });
});

test('an answer cannot lock the page out, and a document in a sandbox gets no bridge', async () => {
  const again = await page.evaluate(async () => {
    await fetch('/greedy');
    // Counts the three bytes of "abc", which shows that requests still get through after the
    // greedy answer.
    return (await fetch('/length', { method: 'POST', body: 'abc' })).text();
  });
  expect(again).toBe('3');

  await page.goto('https://ondrelle.localhost/foreign');
  // Uses the bare function as the frame test does: take it first, then put the receiver in its
  // place.
  const foreign = await page.evaluate(async () => {
    const globals = globalThis as unknown as Record<string, unknown>;
    const call = globals['__ondrelleHost'] as (text: string) => void;
    const answer = new Promise((resolve) => (globals['__ondrelleHost'] = resolve));
    call(JSON.stringify({ kind: 'invoke', call: 1, channel: 'who', values: [], parcels: [] }));
    return { bridge: 'host' in globalThis, answer: await answer };
  });
  expect(foreign.bridge).toBe(false);
  // Searches the whole answer as text, so the page's own address may not stand in any field of it.
  expect(JSON.stringify(foreign.answer)).not.toContain('app://ondrelle');
  // The tests below need the page with its bridge again.
  await page.goto('https://ondrelle.localhost/index.html');
});

describe('strangers', () => {
  let site: Server;
  let address: string;
  beforeAll(async () => {
    site = createServer((_, answer) => answer.setHeader('content-type', 'text/html').end('<title>Stranger</title>'));
    // Port 0 lets the system choose a free one, so the address can be put together only after
    // listening has begun.
    await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
    address = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;
  });
  afterAll(() => site.close());

  test('another program gets nothing from the port', async () => {
    const port = trial.originPort();
    // The client accepts the host's certificate unseen, so a refusal comes as a status from the
    // host and not as a failed handshake.
    const session = connect(`https://127.0.0.1:${port}`, { rejectUnauthorized: false });
    const ask = (headers: Record<string, string>) =>
      new Promise((resolve, reject) => {
        const stream = session.request({ ':path': '/length', ...headers });
        stream.on('response', (answer) => resolve(answer[':status'])).on('error', reject);
        // Reads the body away; otherwise the stream would stay open and hold up the closing of the
        // session.
        stream.resume();
      });
    expect(await ask({})).toBe(403);
    // The right host name with a made-up cookie value gets the same refusal as a bare request.
    expect(await ask({ ':authority': 'ondrelle.localhost', cookie: '__Host-shell=guessed' })).toBe(403);
    session.close();
  });

  test('another site in the same browser reaches neither the origin nor its sockets', async () => {
    const stranger = await page.context().newPage();
    await stranger.goto(address);
    // Cleared after the stranger has loaded, so that what is found below comes from its requests.
    trial.events.length = 0;
    const outcome = await stranger.evaluate(async () => {
      // In this mode the browser sends the request without asking first and hides the status from
      // the page. Whether it got through can be told only from the host's events.
      const post = fetch('https://ondrelle.localhost/length', { method: 'POST', body: 'x', mode: 'no-cors' });
      const socket = new WebSocket('wss://ondrelle.localhost/ws/events');
      const opened = new Promise((resolve) => {
        socket.addEventListener('open', () => resolve('open'));
        socket.addEventListener('error', () => resolve('refused'));
      });
      await post.catch(() => {});
      return [await opened, '__ondrelleHost' in globalThis];
    });
    expect(outcome).toEqual(['refused', false]);
    expect(trial.events).toEqual([]);
    await stranger.close();
  });
});

describe('what a browser would do by itself', () => {
  test('goes to the host instead', async () => {
    await page.evaluate(() => {
      window.open('https://example.org/help');
      document.body.insertAdjacentHTML('beforeend', '<a id="mail" href="mailto:a@example.org">Mail</a>');
      document.getElementById('mail')!.click();
    });
    // next takes the earliest event of a name, so the two addresses must also come in the order of
    // the calls.
    expect(await trial.next('asks for window')).toBe('https://example.org/help');
    expect(await trial.next('asks for window')).toBe('mailto:a@example.org');
    await page.evaluate(() => void (location.href = 'http://127.0.0.1:9/elsewhere'));
    expect(await trial.next('held back')).toBe('http://127.0.0.1:9/elsewhere');
    // The field test had replaced the whole body; root is there because index.html was loaded
    // again since.
    expect(await page.evaluate(() => document.getElementById('root')!.textContent)).toBe('Here');
  });

  test('stops before a page closes, but not before the empty document does that waits for it', async () => {
    // dispatchEvent returns false when a listener prevents the default, so the negation is true
    // where something would stop the closing. Nothing is really closed.
    const stops = () => page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })));
    const go = async (path: string) => {
      await page.evaluate((to) => void (location.href = to), path);
      // The assignment returns before the new document is there, so the address is awaited
      // separately.
      await page.waitForURL(`**${path}`);
    };
    expect(await stops()).toBe(true);
    await go('/__waiting');
    expect(await stops()).toBe(false);
    await go('/index.html');
  });

  test('asks the user for no permission', async () => {
    const states = await page.evaluate(async () => {
      const query = (name: string) => navigator.permissions.query({ name: name as PermissionName });
      const names = ['microphone', 'camera', 'geolocation', 'notifications'];
      return Promise.all(names.map(async (name) => (await query(name)).state));
    });
    // A state of "prompt" would mean that the browser still asks the user; here each name is
    // settled beforehand.
    expect(states).toEqual(['granted', 'denied', 'denied', 'denied']);
  });
});
