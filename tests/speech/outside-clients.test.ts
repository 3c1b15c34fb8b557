import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { expect, onTestFinished, test } from 'vitest';
import { parseSubtitles } from '#shared/utils/subtitles.ts';
import { formOf, startSpeech, type Speech } from '#tests/support/speech.ts';

interface Result {
  tools?: { name: string }[];
  content?: { text: string }[];
  isError?: boolean;
}

const CLIENT = 'büro/assistant 1';
/** Headers are sent as single bytes. */
const inHeader = (id: string) => Buffer.from(id).toString('latin1');
/** Several stretches, of which each takes a while where characters cost time. */
const LONG = 'Somebody speaks for a long while, and nobody knows how it ends. '.repeat(7);

/** A client that says which one it is. */
const clientOf = (speech: Speech, id: string) => {
  let count = 0;
  return async (method: string, params = {}) => {
    const answer = await speech.fetch('/mcp/', {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-kestrane-client-id': inHeader(id) },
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

  const ask = clientOf(speech, CLIENT.toUpperCase());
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

  // What other services call their voices means any voice, unless one is really called so.
  expect(await ask(...call('speak', { text: 'Hello.', voice: 'nova' }))).toMatchObject({
    content: [{ text: expect.stringContaining(name) }],
  });
  await speech.post('/profiles', formOf({ name: 'Nova', kind: 'design' }));
  expect(await ask(...call('speak', { text: 'Hello.', voice: 'nova' }))).toMatchObject({
    content: [{ text: expect.stringContaining('"Nova"') }],
  });
  expect(await ask(...call('speak', { text: 'Hello.', language: 'Klingon' }))).toMatchObject({
    isError: true,
    content: [{ text: expect.stringContaining('speaks the language “Klingon”') }],
  });

  // Another one has the default voice, and so has this one from now on.
  await clientOf(speech, 'another')(...call('speak', { text: 'Me too.' }));
  expect(await newest(speech)).toMatchObject({ profile_id: null });
  await speech.fetch(`/api/mcp/bindings/${encodeURIComponent(CLIENT)}`, { method: 'DELETE' });
  await ask(...call('speak', { text: 'Again.' }));
  expect(await newest(speech)).toMatchObject({ profile_id: null, text: 'Again.' });
});

test('an assistant that no longer wants to speak stops, and no other window of the same program', async () => {
  const speech = await startSpeech({ conditions: { secondsPerCharacter: 0.004 } });
  const send = (session: string, message: object) =>
    speech.fetch('/mcp/', {
      method: 'POST',
      headers: { 'mcp-session-id': session },
      body: JSON.stringify({ jsonrpc: '2.0', ...message }),
    });
  const speak = (session: string) =>
    send(session, {
      id: 1,
      method: 'tools/call',
      params: { name: 'speak', arguments: { text: `${session}. ${LONG}` } },
    });
  const [first, second] = [speak('first'), speak('second')];
  await expect.poll(() => speech.json('/system/activity')).toMatchObject({ inflight: 2 });
  await send('first', { method: 'notifications/cancelled', params: { requestId: 1 } });
  expect([(await first).status, (await second).status]).toEqual([202, 200]);
  expect(await speech.json('/history')).toEqual([expect.objectContaining({ text: `second. ${LONG}` })]);
});

test('what is no sound message is refused in the way of the protocol', async () => {
  const speech = await startSpeech();
  const answer = async (body: string) => (await speech.fetch('/mcp/', { method: 'POST', body })).json();
  const fault = (id: unknown, code: number) =>
    expect.objectContaining({ id, error: expect.objectContaining({ code }) });
  for (const [body, expected] of [
    ['{', fault(null, -32700)],
    ['[]', fault(null, -32600)],
    ['{"id":1}', fault(1, -32600)],
    ['{"id":null,"method":"ping"}', fault(null, -32600)],
    ['{"id":1,"method":"ping","params":[]}', fault(1, -32602)],
    ['{"id":1,"method":"fly"}', fault(1, -32601)],
    ['[{"id":1,"method":"ping"},{"method":"notifications/initialized"}]', [{ jsonrpc: '2.0', id: 1, result: {} }]],
  ] as const)
    expect(await answer(body), body).toEqual(expected);
});

/** The program for tools that start their servers themselves. */
function startBetween(env: NodeJS.ProcessEnv) {
  const program = spawn(process.execPath, ['scripts/mcp-stdio.mjs'], { env: { ...process.env, ...env } });
  onTestFinished(() => void program.kill());
  const lines = createInterface({ input: program.stdout })[Symbol.asyncIterator]();
  const tell = (message: object) => program.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`);
  const ask = async (message: object) => {
    tell(message);
    return JSON.parse((await lines.next()).value as string) as object;
  };
  return { tell, ask };
}

test('a tool that starts its servers itself reaches the backend through the program for that', async () => {
  const speech = await startSpeech({ conditions: { secondsPerCharacter: 0.004 } });
  const { tell, ask } = startBetween({ KESTRANE_URL: speech.url, KESTRANE_CLIENT_ID: CLIENT });
  expect(await ask({ id: 1, method: 'ping' })).toEqual({ jsonrpc: '2.0', id: 1, result: {} });
  tell({ id: 'long', method: 'tools/call', params: { name: 'speak', arguments: { text: LONG } } });
  await expect.poll(() => speech.json('/system/activity')).toMatchObject({ inflight: 1 });
  tell({ method: 'notifications/cancelled', params: { requestId: 'long' } });
  await expect.poll(() => speech.json('/system/activity')).toMatchObject({ inflight: 0 });
  expect(await speech.json('/history')).toEqual([]);
  await speech.stop();
  expect(await ask({ id: 2, method: 'ping' })).toMatchObject({
    id: 2,
    error: { message: expect.stringContaining('cannot be reached') },
  });
});

test('the program in between sends no key over an open line, and says so', async () => {
  const { url } = await startSpeech({ conditions: { masterKey: 'open sesame' } });
  const ping = (KESTRANE_URL: string) =>
    startBetween({ KESTRANE_URL, KESTRANE_API_KEY: 'open sesame' }).ask({ id: 1, method: 'ping' });
  expect(await ping(url)).toMatchObject({ result: {} });
  expect(await ping(url.replace('127.0.0.1', '0.0.0.0'))).toMatchObject({
    error: { message: expect.stringContaining('only sent over https://') },
  });
});

async function lengthOf(speech: Speech, file: Blob) {
  const answer = await speech.post('/v1/audio/transcriptions', formOf({ file, response_format: 'verbose_json' }));
  return ((await answer.json()) as { duration: number }).duration;
}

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

  // One segment, as nobody pauses in it.
  const long = await (await speak({ input: LONG.slice(0, 64).repeat(3).replaceAll(/[.,]/g, ' ') })).blob();
  const writeLong = async (response_format: string) =>
    (await speech.post('/v1/audio/transcriptions', formOf({ file: long, response_format }))).text();
  expect(JSON.parse(await writeLong('verbose_json'))).toMatchObject({ segments: [{ id: 0 }] });
  const { cues } = parseSubtitles(await writeLong('vtt'));
  expect(cues.length).toBeGreaterThan(1);
  expect(cues.filter(({ source }) => source.split('\n').length > 2)).toEqual([]);

  const transcribe = (wish: Record<string, string>) =>
    speech.post('/v1/audio/transcriptions', formOf({ file, ...wish }));
  const events = (await (await transcribe({ stream: 'true' })).text()).split('\n\n').filter(Boolean);
  expect(events.map((event) => JSON.parse(event.replace('data: ', '')) as object)).toEqual([
    { type: 'transcript.text.delta', delta: 'One, two, three.' },
    { type: 'transcript.text.done', text: 'One, two, three.' },
  ]);
  expect((await transcribe({ 'timestamp_granularities[]': 'word' })).status).toBe(422);
  expect((await transcribe({ stream: 'true', response_format: 'srt' })).status).toBe(422);
  const inLanguage = async (language: string) => (await transcribe({ language })).status;
  expect([await inLanguage('klingon'), await inLanguage('Yoruba'), await inLanguage('en')]).toEqual([422, 200, 200]);

  const refused = await speak({ voice: 'Nobody' });
  expect([refused.status, await refused.json()]).toEqual([
    404,
    expect.objectContaining({ error: expect.objectContaining({ message: 'Voice “Nobody” not found' }) }),
  ]);
  expect(await (await speech.post('/v1/audio/speech', {})).json()).toMatchObject({
    error: { message: 'input: Field required' },
  });
  expect((await speak({ speed: 9 })).status).toBe(422);
});

test('a program that plays while it listens hears the first words before the last are spoken, in every format', async () => {
  const speech = await startSpeech({ conditions: { secondsPerCharacter: 0.004 } });
  const newestTake = async () => (await speech.json<{ id: string; duration_seconds: number }[]>('/history'))[0];
  for (const wish of [
    {},
    { response_format: 'opus' },
    { response_format: 'aac' },
    { response_format: 'pcm' },
    // Whole files of these tell their length at the beginning.
    { response_format: 'flac', stream_format: 'audio' },
    { response_format: 'wav', stream_format: 'audio' },
  ]) {
    const before = await newestTake();
    const answer = await speech.post('/v1/audio/speech', { input: LONG.slice(0, 256), ...wish });
    expect(await newestTake(), JSON.stringify(wish)).toEqual(before);
    const file = await answer.blob();
    const { duration_seconds } = (await newestTake())!;
    const seconds = wish.response_format === 'pcm' ? file.size / 48_000 : await lengthOf(speech, file);
    expect(Math.abs(seconds - duration_seconds), JSON.stringify(wish)).toBeLessThan(0.15);

    const refused = await speech.post('/v1/audio/speech', { input: ' … ', ...wish });
    expect(refused.status).toBe(422);
  }
});

test('websites may use neither, and a locked service wants its key', async () => {
  const message = { method: 'POST', body: JSON.stringify({ id: 1, method: 'ping' }) };
  const open = await startSpeech();
  expect((await open.fetch('/mcp', message)).status).toBe(200);
  for (const path of ['/mcp/', '/v1/audio/speech'])
    expect((await open.fetch(path, { ...message, headers: { origin: 'https://a.example' } })).status).toBe(403);

  const locked = await startSpeech({ conditions: { masterKey: 'open sesame' } });
  const ping = (key: string) => locked.fetch('/mcp/', { ...message, headers: { authorization: `Bearer ${key}` } });
  const refused = await ping('guess');
  expect([refused.status, await refused.json(), (await ping('open sesame')).status]).toEqual([
    401,
    expect.objectContaining({ detail: 'The key is not right' }),
    200,
  ]);
});
