import { spawn } from 'node:child_process';
import { readFileSync, statSync, watch } from 'node:fs';
import { delimiter, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { onEndAsked } from './child.mjs';
import { buildApplication, sourcesOf } from './build.mjs';
import { installPackages } from './install.mjs';
import { requirePackages } from './needs.mjs';

process.chdir(fileURLToPath(new URL('../', import.meta.url)));
const STAND_INS = '--stand-in-agents';
const args = process.argv.slice(2).filter((arg) => arg !== STAND_INS);
if (process.argv.includes(STAND_INS)) {
  process.env.PATH = [resolve('tests/support/agents/bin'), process.env.PATH].join(delimiter);
  console.log('Stand-ins for the agent programs are first on the search path. Ask one for "#help".');
}

await requirePackages();
installPackages();
const { createServer } = await import('vite');

// The page is served as it is being written, in the application's window and at this address in any browser.
const port =
  Number(process.env.ONDRELLE_DEV_PORT) || JSON.parse(readFileSync('config/app.json', 'utf8')).ports.devServer;
const address = `http://127.0.0.1:${port}`;
const proxyPort = port + 1;
const page = await createServer({
  configFile: 'vite.config.ts',
  server: {
    host: '127.0.0.1',
    port,
    strictPort: true,
    hmr: { protocol: 'ws', host: '127.0.0.1', clientPort: port },
    proxy: {
      '/api': { target: `http://127.0.0.1:${proxyPort}`, rewrite: (path) => path.replace(/^\/api/, '') },
    },
  },
});
await page.listen();
console.log(`The page is at ${address} too.`);

// Everything else is built again when it changes, and the application starts anew once its predecessor has ended.
const HOST_PARTS = ['main', 'bridge', 'shell', 'speech'];
let host;
let restarting = false;
let changed;

function start() {
  restarting = false;
  host = undefined;
  try {
    buildApplication({ only: HOST_PARTS });
  } catch (error) {
    // The next change may mend it.
    console.error(error.message);
    return;
  }
  host = spawn(process.execPath, ['dist/main/index.js', ...args], {
    stdio: 'inherit',
    env: { ...process.env, ONDRELLE_DEV_SERVER: address, ONDRELLE_DEV_PROXY_PORT: String(proxyPort) },
  });
  host.on('exit', (code) => (restarting ? start() : process.exit(code ?? 1)));
}

function restart() {
  if (!host) start();
  else if (!restarting) {
    restarting = true;
    host.kill('SIGTERM');
  }
}

for (const folder of new Set(sourcesOf(...HOST_PARTS))) {
  if (!statSync(folder).isDirectory()) continue;
  watch(folder, { recursive: true }, () => {
    clearTimeout(changed);
    changed = setTimeout(restart, 200);
  });
}
onEndAsked((signal) => {
  restarting = false;
  if (host) host.kill(signal);
  else process.exit(0);
});
start();
