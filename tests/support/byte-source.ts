import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { afterAll } from 'vitest';

const PROGRAM = `
const part = Buffer.alloc(1 << 20);
// Closed by the system when the tests end, however they end.
process.stdin.resume().on('close', () => process.exit());
require('node:http').createServer((request, response) => {
  response.setHeader('access-control-allow-origin', '*');
  if (request.method === 'POST') return request.resume().on('end', () => response.end('ok'));
  let left = Number(new URL(request.url, 'http://x').searchParams.get('megabytes'));
  const send = () => {
    while (left-- > 0) if (!response.write(part)) return response.once('drain', send);
    response.end();
  };
  send();
}).listen(Number(process.argv[1]), '127.0.0.1', () => console.log('ready'));
`;

/**
 * Stands in for the speech backend in a process of its own, until the file's last test: it swallows what it gets and
 * sends as many `?megabytes=` as it is asked for.
 */
export async function startByteSource(port: number): Promise<void> {
  const source = spawn(process.execPath, ['-e', PROGRAM, String(port)]);
  afterAll(() => void source.kill());
  await once(source.stdout, 'data');
}
