/*
 * Sets up a shell whose scheme, sockets and bridge give fixed trial answers, and reports what
 * happens through `say`. The handlers are registered first; `main` then claims the instance,
 * launches the shell and opens one window. From there the page steers the window by sending
 * `order` messages over the bridge, while window events go out as reports.
 */
import { createHash } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { createShell } from '#shell/index.ts';

/** A host with nothing but a shell: the tests run it as a process of its own and read what happens as JSON lines. */
const say = (event: string, value: unknown = null) => process.stdout.write(`${JSON.stringify([event, value])}\n`);
/**
 * The first two arguments are folders. The rest serve both as switches for this program and as the
 * launch arguments handed to acquireInstance.
 */
const [userDataDir, filesDir, ...words] = process.argv.slice(2) as [string, string, ...string[]];
const shell = createShell({
  name: 'Ondrelle',
  version: '1.2.3',
  packaged: false,
  testable: !words.includes('--released'),
  userDataDir,
  filesDir,
  bridgeScript: `pageTransport.expose('host', {
    invoke: pageTransport.invoke,
    send: pageTransport.send,
    on: pageTransport.on,
    constants: pageTransport.constants,
  })`,
});

// A field with `accept` gets its own label back as the chosen file, and one without it fails, so
// the page picks the outcome by its markup.
shell.answerFileFields((_window, { label, accept }) =>
  accept ? Promise.resolve([label]) : Promise.reject(new Error('There is no program for dialogs')),
);
// Media is granted unless video is among the kinds asked for. A request that names no kinds is
// granted too, since the optional call then yields undefined.
shell.setPermissionPolicy(({ permission, media }) => permission === 'media' && !media?.includes('video'));

const paths: Record<string, (request: Request) => Response | Promise<Response>> = {
  async '/length'(request) {
    let length = 0;
    for await (const chunk of request.body ?? []) length += chunk.length;
    return new Response(String(length));
  },
  /** One chunk as soon as the page asks, the next when it has had the first. */
  '/ticks'(request) {
    // Reported apart from 'cancelled' below: one is the request's signal, the other the end of the
    // answer's stream.
    request.signal.addEventListener('abort', () => say('given up'));
    return new Response(
      new ReadableStream({
        // Never closes the stream, so this answer ends only when the reader gives up.
        async pull(controller) {
          await sleep(50);
          controller.enqueue(new TextEncoder().encode('tick'));
        },
        cancel: () => void say('cancelled'),
      }),
    );
  },
  '/broken'() {
    let chunks = 0;
    return new Response(
      new ReadableStream({
        pull(controller) {
          // The first pull delivers 1000 bytes and the second fails, so the break comes after the
          // answer has begun.
          if (chunks++ === 0) controller.enqueue(new Uint8Array(1000));
          else controller.error(new Error('The source broke off'));
        },
      }),
    );
  },
  '/greedy': () =>
    new Response('', {
      headers: { 'set-cookie': '__Host-shell=other; Path=/; Secure', 'clear-site-data': '"cookies"' },
    }),
  '/foreign': () =>
    new Response('<title>Foreign</title>', {
      headers: { 'content-type': 'text/html', 'content-security-policy': 'sandbox allow-scripts' },
    }),
  '/unread': () => new Response('Full', { status: 507 }),
  '/range': (request) =>
    new Response('cd', { status: 206, headers: { 'content-range': `${request.headers.get('range')}/6` } }),
};
shell.scheme.handle(async (request) => {
  const { pathname } = new URL(request.url);
  say('request', pathname);
  const own = paths[pathname];
  // Any path not in the table, /index.html included, gets the trial page.
  if (own) return own(request);
  return new Response('<!doctype html><title>Trial</title><div id="root">Here</div>', {
    headers: { 'content-type': 'text/html; charset=utf-8' },
  });
});
shell.scheme.handleSocket(({ url, headers }, socket) => {
  // The WebSocket handshake: the client's key joined with the protocol's fixed identifier, hashed
  // with SHA-1 and sent back in base64. A browser drops the connection if it does not match.
  const key = createHash('sha1').update(
    `${headers['sec-websocket-key'] as string}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`,
  );
  const accept = `Sec-WebSocket-Accept: ${key.digest('base64')}`;
  socket.write(`HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n${accept}\r\n\r\n`);
  // 0x81 marks a complete text frame. The single length byte holds for at most 125 bytes, so the
  // URLs used here must stay short.
  socket.write(Buffer.concat([Buffer.from([0x81, url.length]), Buffer.from(url)]));
});

shell.bridge.handle('echo', (_caller, ...args) => args);
shell.bridge.handle('who', ({ frame }) => frame);
shell.bridge.handle('fail', () => {
  throw new Error('The host refuses: "local_only"');
});
shell.bridge.on('say', (_caller, text) => say('page says', text));

shell.onWindowShown(() => say('in front'));
// `left` is counted when the report is made, which shows whether the closed window is still
// listed.
shell.onWindowClosed((window) => say('gone', { destroyed: window.destroyed(), left: shell.windows().length }));

async function openWindow() {
  const size = { width: 1280, height: 820, minWidth: 960, minHeight: 640 };
  const window = shell.createWindow({ ...size, backgroundColor: '#0a0a0a' });
  const { page } = window;
  let closing = 0;
  window.onReadyToShow(() => {
    window.show();
    say('shown');
  });
  window.onMaximized((on) => say('maximized', on));
  window.onFullScreen((on) => say('full screen', on));
  window.onCloseRequested((event) => {
    // The first time the user is kept waiting, as by a host that saves what the page holds.
    if (closing++ === 0) event.preventDefault();
    say('close requested');
  });
  window.onClosed(() => say('closed'));
  page.onOpenWindow((url) => say('asks for window', url));
  page.onWillNavigate((event) => {
    // Navigation within the application passes; everything else is stopped and reported.
    if (event.url.startsWith('app://ondrelle/')) return;
    event.preventDefault();
    say('held back', event.url);
  });
  const orders: Record<string, () => unknown> = {
    maximize: () => window.maximize(),
    restore: () => window.unmaximize(),
    minimize: () => window.minimize(),
    show: () => window.show(),
    // Holds a byte array and an undefined property, neither of which would come through JSON
    // unchanged.
    push: () => page.send('news', new Uint8Array([1, 2, 3]), { more: undefined }),
    reload: () => page.reload(),
    relaunch: () => {
      // Has to come before exit, which ends the process.
      shell.app.relaunch();
      shell.app.exit(0);
    },
  };
  // An order that is not in the table is silently ignored.
  shell.bridge.on('order', (_caller, order) => void orders[order as string]?.());
  shell.bridge.handle('minimized', () => window.minimized());
  // Comes last, so that no event of the loading page is missed by the listeners above.
  await page.load('app://ondrelle/index.html');
}

async function main() {
  // False means that another process already owns the instance; this one then opens nothing.
  if (!(await shell.app.acquireInstance(words))) return say('handed over');
  say('owner');
  shell.app.onSecondInstance((argv) => say('second launch', argv));
  // Holds the instance without launching a browser. Reading stdin keeps the process alive until
  // its input ends.
  if (words.includes('--lock-only')) return void process.stdin.resume();
  await shell.app.launch();
  shell.app.onWindowsAllClosed(() => shell.app.quit());
  await openWindow();
}
await main();
