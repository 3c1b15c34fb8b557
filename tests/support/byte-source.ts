import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { afterAll } from 'vitest';

const PROGRAM = `
const part = Buffer.alloc(1 << 20);
// Closed by the system when the tests end, however they end.
process.stdin.resume().on('close', () => process.exit());
const [, port, key, cert] = process.argv;
const [{ createSecureServer }, { createServer }] = [require('node:http2'), require('node:http')];
const secure = { key, cert, settings: { initialWindowSize: 4 << 20, maxFrameSize: 1 << 20 } };
const start = (answer) =>
  cert
    ? createSecureServer(secure, answer).on('session', (session) => session.setLocalWindowSize(16 << 20))
    : createServer(answer);
start((request, response) => {
  response.setHeader('access-control-allow-origin', '*');
  if (request.method === 'POST') return request.resume().on('end', () => response.end('ok'));
  let left = Number(new URL(request.url, 'http://x').searchParams.get('megabytes'));
  const send = () => {
    while (left-- > 0) if (!response.write(part)) return response.once('drain', send);
    response.end();
  };
  send();
}).listen(Number(port), '127.0.0.1', () => console.log('ready'));
`;

/**
 * Stands in for the speech backend in a process of its own, until the file's last test: it swallows what it gets and
 * sends as many `?megabytes=` as it is asked for. With a certificate it speaks HTTP/2, as the page's own origin does.
 */
export async function startByteSource(port: number, certificate?: { key: string; cert: string }): Promise<void> {
  const secrets = certificate ? [certificate.key, certificate.cert] : [];
  const source = spawn(process.execPath, ['-e', PROGRAM, '--', String(port), ...secrets]);
  afterAll(() => void source.kill());
  await once(source.stdout, 'data');
}
