/*
 * Tests the client against a real child process that speaks one JSON message per line and writes
 * whatever a request's `say` tells it to. A test thus decides which answers come, in what order
 * and how broken they are. The last test fakes the timers to reach the time limits without
 * waiting.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { DesktopBridgeClient } from '#main/desktop-bridge/client.ts';

/** Writes what each request tells it to, and lives on for a while after the application has hung up. */
const PROGRAM = `
require('node:readline').createInterface({ input: process.stdin }).on('line', (line) => {
  const { id, say = '', exit } = JSON.parse(line);
  process.stdout.write(say.replaceAll('ID', id));
  if (exit) process.exit(3);
});
setTimeout(() => {}, 20_000);
`;

const connect = (onShortcut = vi.fn()) => ({
  onShortcut,
  client: new DesktopBridgeClient({ command: [process.execPath, '-e', PROGRAM], onShortcut }),
});
const request = (client: DesktopBridgeClient, say: string, more = {}) =>
  client.request({ method: 'test', say, ...more });

test('answers find their requests in any order, and a refusal meets its own alone', async () => {
  const { client, onShortcut } = connect();
  const first = request(client, '');
  const refused = expect(request(client, '')).rejects.toThrow('The key is taken');
  const third = request(client, '{"id":ID,"result":[3]}\n{"event":"shortcut","pressed":true,"session":7}\n');
  expect(await third).toEqual([3]);
  // Requests are numbered from 1 and ID stands for the request's own number. This fourth one
  // refuses the second, answers the first and then settles itself with an answer that has no
  // result.
  await request(client, '{"id":2,"error":"The key is taken"}\n{"id":1,"result":"one"}\n{"id":ID}\n');
  await refused;
  expect(await first).toBe('one');
  expect(onShortcut.mock.calls).toEqual([[{ pressed: true, session: 7 }]]);
  client.close();
  // A second close must do no harm.
  client.close();
  await expect(request(client, '')).rejects.toThrow('Native output connection closed');
});

test.each([
  ['an answer nobody waits for', { say: '{"id":99,"result":1}\n' }, 'Unexpected native output response'],
  ['a session 0', { say: '{"event":"shortcut","pressed":true,"session":0}\n' }, 'Invalid shortcut event'],
  ['a key that is "down"', { say: '{"event":"shortcut","pressed":"down","session":1}\n' }, 'Invalid shortcut event'],
  ['what is no JSON', { say: 'Hello\n' }, /JSON/],
  ['a line without end', { say: 'x'.repeat(1_048_577) }, 'Invalid native output response'],
  ['its own end', { exit: true }, 'Native output helper exited'],
])('after %s everybody who waits is told, and nothing is sent again', async (_, more, message) => {
  const { client } = connect();
  // The expectation is attached before the connection breaks, so that the rejection doesn't count
  // as unhandled.
  const waiting = expect(request(client, '')).rejects.toThrow(message);
  await expect(request(client, '', more)).rejects.toThrow(message);
  await waiting;
  await expect(request(client, '')).rejects.toThrow('Native output connection closed');
});

test.each([
  ['deliver', 30_000],
  ['set_shortcut', 300_000],
  ['watch_enqueue', 3_600_000],
])('%s may take %i ms', async (method, ms) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const { client } = connect();
    let failure: Error | undefined;
    client.request({ method }).catch((error: Error) => (failure = error));
    // This pause has to run in real time, as the faked clock stands still until it is advanced
    // below.
    await sleep(0);
    // One millisecond before the limit the request still waits, and the next one ends it.
    await vi.advanceTimersByTimeAsync(ms - 1);
    expect(failure).toBeUndefined();
    await vi.advanceTimersByTimeAsync(1);
    expect(failure?.message).toBe('Native output request timed out');
  } finally {
    vi.useRealTimers();
  }
});
