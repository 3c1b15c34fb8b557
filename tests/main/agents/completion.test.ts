import { expect, onTestFinished, test, vi } from 'vitest';
import { AgentSlot } from '#main/agents/agent-slot.ts';
import { startCompletionServer } from '#main/agents/completion/completion-server.ts';

const chat = {
  agent: 'claude',
  model: '',
  messages: [{ role: 'user', content: 'Say hello' }],
  timeoutMs: 60_000,
};

interface Asking {
  path?: string;
  method?: string;
  headers?: Record<string, string>;
  signal?: AbortSignal;
}

async function lend(complete: Parameters<typeof startCompletionServer>[0]) {
  const server = await startCompletionServer(complete);
  onTestFinished(() => server.close());
  const ask = async (
    body: unknown = chat,
    { path = '/complete', method = 'POST', headers = {}, signal }: Asking = {},
  ) => {
    const response = await fetch(server.url + path, {
      method,
      body: typeof body === 'string' ? body : JSON.stringify(body),
      headers: { authorization: `Bearer ${server.token}`, ...headers },
      signal: signal ?? null,
    });
    return [response.status, await response.json()];
  };
  return { ask, server };
}

const named = (name: string) => Object.assign(new Error('Its own words'), { name });
const FAILED = { error: 'Agent completion failed. Check CLI installation and login.' };

test('only the right request of the right caller gets a text', async () => {
  const complete = vi.fn(() => Promise.resolve('Hello'));
  const { ask } = await lend(complete);
  const forbidden = [403, { error: 'Forbidden' }];
  const unknown = [404, { error: 'Not found' }];
  const invalid = [400, { error: 'Invalid request' }];
  expect(await ask(chat, { headers: { authorization: 'Bearer guess' } })).toEqual(forbidden);
  expect(await ask(chat, { headers: { origin: 'http://127.0.0.1' } })).toEqual(forbidden);
  expect(await ask(chat, { path: '/complete?now' })).toEqual(unknown);
  expect(await ask(chat, { method: 'PUT' })).toEqual(unknown);
  expect(await ask('x'.repeat(2_000_000))).toEqual([413, { error: 'Request too large' }]);
  for (const wrong of [
    'no JSON',
    { ...chat, agent: 'sh' },
    { ...chat, model: '--config' },
    { ...chat, model: 'a b' },
    { ...chat, model: 'm'.repeat(201) },
    { ...chat, messages: [] },
    { ...chat, messages: [{ role: 'tool', content: '' }] },
    { ...chat, timeoutMs: 999 },
    { ...chat, timeoutMs: 600_001 },
  ])
    expect(await ask(wrong), JSON.stringify(wrong)).toEqual(invalid);
  expect(complete).not.toHaveBeenCalled();
  expect(await ask({ ...chat, model: 'maker/model:2' })).toEqual([200, { text: 'Hello' }]);
});

test.each([
  ['AgentAuthenticationError', 401],
  ['AgentRateLimitError', 429],
  ['AgentModelError', 404],
  ['Error', 502],
])('%s is told as %i, without its words', async (name, status) => {
  const { ask } = await lend(() => Promise.reject(named(name)));
  expect(await ask()).toEqual([status, FAILED]);
});

test('an agent that is at other work is no failure of its provider', async () => {
  const slot = new AgentSlot();
  slot.take();
  const { ask } = await lend(async () => {
    slot.take();
    return await Promise.resolve('');
  });
  expect(await ask()).toEqual([429, { error: 'Agent is busy' }]);
});

test('requests wait for their turn, and those that nobody waits for any more never run', async () => {
  const turns: ((text: string) => void)[] = [];
  const complete = vi.fn(() => new Promise<string>((resolve) => turns.push(resolve)));
  const { ask } = await lend(complete);
  const first = ask();
  await expect.poll(() => complete).toHaveBeenCalledTimes(1);
  const left = new AbortController();
  const waiting = Array.from({ length: 7 }, () => ask(chat, { signal: left.signal }).catch(() => 'gone'));
  await expect.poll(() => ask({ ...chat, timeoutMs: 1000 })).toEqual([429, { error: 'Agent is busy' }]);
  left.abort();
  await Promise.all(waiting);
  // There is room again as soon as the service hears that they have gone.
  const expires = async () => expect(await ask({ ...chat, timeoutMs: 1000 })).toEqual([502, FAILED]);
  await vi.waitFor(expires, { timeout: 10_000 });
  turns[0]!('one');
  expect(await first).toEqual([200, { text: 'one' }]);
  const last = ask();
  await expect.poll(() => complete).toHaveBeenCalledTimes(2);
  turns[1]!('two');
  expect(await last).toEqual([200, { text: 'two' }]);
});
