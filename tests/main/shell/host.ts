import { createHash } from 'node:crypto';
import { createShell } from '#shell/index.ts';

/** A host with nothing but a shell, run by the tests as a process of its own. What happens it prints as JSON lines. */
const say = (event: string, value?: unknown) => process.stdout.write(`${JSON.stringify([event, value])}\n`);
const [userDataDir, filesDir] = process.argv.slice(2) as [string, string];
const shell = createShell({
  name: 'Ondrelle test',
  version: '1.2.3',
  packaged: false,
  userDataDir,
  filesDir,
  bridgeScript: `pageTransport.expose('host', {
    invoke: pageTransport.invoke, send: pageTransport.send, on: pageTransport.on, constants: pageTransport.constants,
  })`,
});

shell.setPermissionPolicy(({ permission, media }) => permission === 'media' && !media?.includes('video'));
shell.scheme.handle(async (request) => {
  const url = new URL(request.url);
  const headers = { 'content-type': 'text/html' };
  say('request', `${request.method} ${request.url}`);
  if (url.pathname === '/count') {
    let size = 0;
    for await (const chunk of request.body ?? []) size += chunk.length;
    return new Response(String(size));
  }
  return new Response('<!doctype html><title>Trial</title><div id=root>here</div>', { headers });
});
shell.bridge.handle('echo', (_caller, ...args) => args);
shell.bridge.handle('hash', (_caller, bytes) =>
  createHash('sha256')
    .update(bytes as Uint8Array)
    .digest('hex'),
);

async function main() {
  if (!(await shell.app.acquireInstance(process.argv))) return say('handed over');
  shell.app.onSecondInstance((argv) => say('second', argv));
  const t = performance.now();
  await shell.app.whenReady();
  say('ready', performance.now() - t);
  const window = shell.createWindow({
    width: 1280,
    height: 820,
    minWidth: 960,
    minHeight: 640,
    backgroundColor: '#0a0a0a',
  });
  window.onReadyToShow(() => {
    say('loaded', performance.now() - t);
    window.show();
  });
  window.onClosed(() => say('closed'));
  window.onCloseRequested(() => say('close requested'));
  shell.app.onWindowsAllClosed(() => shell.app.quit());
  await window.page.load('app://ondrelle/index.html');
}
await main();
