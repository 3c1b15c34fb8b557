/** A backend small enough to break in every way. `SMALL_BACKEND` says how it starts; GET /do?… changes its mind. */
import http from 'node:http';

const start = new URLSearchParams(process.env.SMALL_BACKEND ?? '');
if (start.has('print')) console.error(start.get('print'));
if (start.has('exit')) process.exit(Number(start.get('exit')));
process.stdin.on('end', () => process.exit(0)).resume();

let health = start.get('health') ?? 'ok';
let work = false;
const actions = {
  health: (value) => void (health = value),
  work: (value) => void (work = value === 'yes'),
  exit: (code) => process.exit(Number(code)),
  signal: (name) => process.kill(process.pid, name),
  print: (text) => console.error(text),
};
const server = http.createServer((request, response) => {
  const url = new URL(request.url, 'http://backend');
  response.setHeader('x-kestrane-backend', '1');
  response.setHeader('content-type', 'application/json');
  if (url.pathname === '/env') response.end(JSON.stringify(process.env));
  else if (url.pathname === '/system/info')
    response.end(JSON.stringify({ built_in: true, data_dir: process.env.KESTRANE_DATA_DIR }));
  else response.end(JSON.stringify({ status: health, version: '1.0', unattended_work: work }));
  if (url.pathname === '/do') {
    response.on('finish', () => url.searchParams.forEach((value, name) => actions[name](value)));
  }
});
server.on('error', () => {
  console.error(
    `ERROR: [Errno 98] error while attempting to bind on address ('127.0.0.1', ${process.env.KESTRANE_PORT})`,
  );
  process.exit(78);
});
const listen = () => server.listen(Number(process.env.KESTRANE_PORT), '127.0.0.1');
if (start.get('listen') !== 'never') setTimeout(listen, Number(start.get('listen') ?? 0));
