import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { expect, onTestFinished, test } from 'vitest';
import { formOf, startSpeech, type Speech } from '#tests/support/speech.ts';

interface Result {
  tools?: { name: string }[];
  content?: { text: string }[];
  isError?: boolean;
}

const CLIENT = 'desk/assistant 1';

/** A client that says which one it is. */
const clientOf = (speech: Speech, id: string) => {
  let count = 0;
  return async (method: string, params = {}) => {
    const answer = await speech.fetch('/mcp/', {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-kestrane-client-id': id },
      body: JSON.stringify({ jsonrpc: '2.0', id: ++count, method, params }),
    });
    const { result, id: answered } = (await answer.json()) as { id: number; result: Result };
    expect(answered).toBe(count);
    return result;
  };
};

const call = (name: string, given: object): [string, object] => ['tools/call', { name, arguments: given }];
const newest = async (speech: Speech) =>
  (await speech.json<{ profile_id: string | null; text: string }[]>('/history'))[0]!;

test('an assistant speaks in the voice that was chosen for it, and hears what it has said', async () => {
  const speech = await startSpeech();
  const profiles = await speech.json<{ id: string; name: string }[]>('/profiles');
  const { id: profile_id, name } = profiles[0]!;
  const bind = (client_id: string, label?: string) =>
    speech.post('/api/mcp/bindings', { client_id, label, profile_id }, 'PUT');
  await bind(CLIENT);
  await bind(CLIENT, 'Desk');
  expect(await speech.json('/api/mcp/bindings')).toEqual([{ client_id: CLIENT, label: 'Desk', profile_id }]);

  const ask = clientOf(speech, CLIENT);
  expect(await ask('initialize', { protocolVersion: '2025-06-18' })).toMatchObject({ protocolVersion: '2025-06-18' });
  const notice = await speech.post('/mcp/', { jsonrpc: '2.0', method: 'notifications/initialized' });
  expect([notice.status, await notice.text()]).toEqual([202, '']);
  expect((await ask('tools/list')).tools!.map((tool) => tool.name)).toEqual(['speak', 'transcribe', 'list_voices']);

  const said = await ask(...call('speak', { text: 'The tests are green.' }));
  expect(said).toMatchObject({ isError: false, content: [{ text: expect.stringContaining(name) }] });
  expect(await newest(speech)).toMatchObject({ profile_id, text: 'The tests are green.' });
  const path = said.content![0]!.text.split(' is in ')[1];
  expect(await ask(...call('transcribe', { path }))).toMatchObject({ content: [{ text: 'The tests are green.' }] });
  expect(await ask(...call('transcribe', { path: '/none.wav' }))).toMatchObject({ isError: true });

  // Another one has the default voice, and so has this one from now on.
  await clientOf(speech, 'another')(...call('speak', { text: 'Me too.' }));
  expect(await newest(speech)).toMatchObject({ profile_id: null });
  await speech.fetch(`/api/mcp/bindings/${encodeURIComponent(CLIENT)}`, { method: 'DELETE' });
  await ask(...call('speak', { text: 'Again.' }));
  expect(await newest(speech)).toMatchObject({ profile_id: null, text: 'Again.' });
});

test('a tool that starts its servers itself reaches the backend through the program for that', async () => {
  const speech = await startSpeech();
  const program = spawn(process.execPath, ['scripts/mcp-stdio.mjs'], {
    env: { ...process.env, KESTRANE_URL: speech.url, KESTRANE_CLIENT_ID: CLIENT },
  });
  onTestFinished(() => void program.kill());
  const lines = createInterface({ input: program.stdout })[Symbol.asyncIterator]();
  const ask = async (message: object) => {
    program.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`);
    return JSON.parse((await lines.next()).value as string) as object;
  };
  expect(await ask({ id: 1, method: 'ping' })).toEqual({ jsonrpc: '2.0', id: 1, result: {} });
  await speech.stop();
  expect(await ask({ id: 2, method: 'ping' })).toMatchObject({
    id: 2,
    error: { message: expect.stringContaining('cannot be reached') },
  });
});

test('programs written for other services get speech in their format, words, and refusals that they can read', async () => {
  const speech = await startSpeech();
  const speak = (wish: object) => speech.post('/v1/audio/speech', { input: 'One, two, three.', ...wish });
  const starts = { mp3: /^(ID3|\xff)/, opus: /^OggS/, aac: /^\xff/, flac: /^fLaC/, wav: /^RIFF/ };
  for (const [response_format, start] of Object.entries(starts)) {
    const answer = await speak({ model: 'tts-1', voice: 'alloy', response_format });
    expect(Buffer.from(await answer.arrayBuffer()).toString('latin1', 0, 4), response_format).toMatch(start);
  }
  // Bare samples, 24,000 a second.
  const samples = (await (await speak({ response_format: 'pcm' })).arrayBuffer()).byteLength / 2;
  const [take] = await speech.json<{ duration_seconds: number }[]>('/history');
  expect(samples / 24_000).toBeCloseTo(take!.duration_seconds, 2);

  const file = await (await speak({ response_format: 'mp3' })).blob();
  const write = async (response_format: string) =>
    (await speech.post('/v1/audio/transcriptions', formOf({ file, model: 'whisper-1', response_format }))).text();
  expect(await write('text')).toBe('One, two, three.\n');
  expect(await write('srt')).toMatch(/^1\n00:00:0\d,\d{3} --> 00:00:0\d,\d{3}\nOne, two, three\.\n$/);
  expect(JSON.parse(await write('verbose_json'))).toMatchObject({
    text: 'One, two, three.',
    segments: [{ id: 0, text: 'One, two, three.' }],
  });

  const refused = await speak({ voice: 'Nobody' });
  expect([refused.status, await refused.json()]).toEqual([
    404,
    expect.objectContaining({ error: expect.objectContaining({ message: 'Voice "Nobody" not found' }) }),
  ]);
  expect(await (await speech.post('/v1/audio/speech', {})).json()).toMatchObject({
    error: { message: 'input: Field required' },
  });
});

test('websites may use neither, and a locked service wants its key', async () => {
  const message = { method: 'POST', body: JSON.stringify({ id: 1, method: 'ping' }) };
  const open = await startSpeech();
  for (const path of ['/mcp/', '/v1/audio/speech'])
    expect((await open.fetch(path, { ...message, headers: { origin: 'https://a.example' } })).status).toBe(403);

  const locked = await startSpeech({ conditions: { masterKey: 'open sesame' } });
  const ping = (key: string) => locked.fetch('/mcp/', { ...message, headers: { authorization: `Bearer ${key}` } });
  expect([(await ping('guess')).status, (await ping('open sesame')).status]).toEqual([401, 200]);
});
