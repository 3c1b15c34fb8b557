import { request } from 'node:http';
import { connect } from 'node:net';
import { DEDIRARUR } from '#shared/utils/models-and-engines.ts';
import { CONSENT, OTHER_MODELS } from '#tests/support/other-models.ts';
import { formOf, launchSpeech, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';

const refusal = async (answer: Response) => ({
  status: answer.status,
  marked: answer.headers.has('x-kestrane-backend'),
  body: await answer.json(),
});

test('refuses in the forms that the application knows', async () => {
  const speech = await startSpeech({ conditions: { models: OTHER_MODELS } });
  const form = (fields: Record<string, string>) => speech.post('/generate', formOf(fields));
  const cases: [string, Promise<Response>, number, unknown][] = [
    ['no such place', speech.fetch('/nowhere'), 404, 'Not Found'],
    ['another method', speech.fetch('/generate'), 405, 'Method Not Allowed'],
    ['no text', form({}), 422, [expect.objectContaining({ loc: ['body', 'text'] })]],
    ['nothing to speak', form({ text: ' … ' }), 422, expect.stringContaining('nothing to speak')],
    ['no such voice', form({ text: 'Hi', profile_id: 'gone' }), 404, 'Voice not found'],
    [
      'no such language',
      form({ text: 'Hi', language: 'Klingon' }),
      422,
      expect.objectContaining({ code: 'profile_language_rejected', language: 'Klingon' }),
    ],
    [
      'a language that nobody would understand',
      form({ text: 'שלום' }),
      422,
      expect.objectContaining({ code: 'profile_language_rejected', language: 'Hebrew' }),
    ],
    ['no JSON', speech.fetch('/models/install', { method: 'POST', body: '{' }), 422, [expect.anything()]],
    [
      'terms not accepted',
      speech.post('/models/install', { repo_id: CONSENT.repo_id }),
      403,
      {
        code: 'model_licence_required',
        models: [expect.objectContaining({ repo_id: CONSENT.repo_id, fingerprint: expect.any(String) })],
      },
    ],
    ['no address at all', speech.fetch('//'), 404, 'Not Found'],
    ['a broken address', speech.fetch('/audio/%zz'), 400, expect.any(String)],
    ['a way out of the folder', speech.fetch('/audio/..%2Ftakes.json'), 404, 'Audio not found'],
  ];
  for (const [name, answer, status, detail] of cases)
    expect(await refusal(await answer), name).toEqual({ status, marked: true, body: { detail } });
});

test('refuses what is too large while it is still being sent', async () => {
  const speech = await startSpeech();
  const piece = Buffer.alloc(2 ** 20, 'x');
  const cases: [path: string, headers: Record<string, number>][] = [
    ['/project-bundles/import', { 'content-length': 2 ** 40 }],
    ['/models/install', {}],
  ];
  for (const [path, headers] of cases) {
    const heard = new Promise((resolve, reject) => {
      const call = request(speech.url + path, { method: 'POST', headers });
      call.on('error', reject).on('response', (answer) => {
        answer.setEncoding('utf8').on('data', (text) => resolve([answer.statusCode, text]));
      });
      const goOn = () => void call.write(piece, (error) => !error && goOn());
      goOn();
    });
    expect(await heard, path).toEqual([413, '{"detail":"The request is too large"}']);
  }
});

test('serves programs and the application, but no other web page', async () => {
  const speech = await startSpeech({ env: { KESTRANE_UI_PORT: '3901' } });
  const { port, host } = new URL(speech.url);
  const ask = (headers: Record<string, string>, method = 'GET') =>
    new Promise((resolve, reject) => {
      const call = request({ port, host: '127.0.0.1', path: '/history', method, headers: { host, ...headers } });
      call.on('response', (answer) => resolve(answer.resume().statusCode)).on('error', reject);
      call.end();
    });
  const opens = (origin?: string) =>
    new Promise((resolve) => {
      const socket = new WebSocket(`ws://${host}/ws/events`, origin ? { origin } : {});
      socket.on('open', () => resolve(true)).on('error', () => resolve(false));
    });
  const page = 'http://localhost:8080';
  expect(await ask({})).toBe(200);
  for (const origin of ['app://ondrelle', 'http://localhost:3901']) expect(await ask({ origin }), origin).toBe(200);
  for (const origin of [page, 'https://example.com', 'null', 'http://localhost:3901.example.com'])
    expect(await ask({ origin }, 'DELETE'), origin).toBe(403);
  expect(await ask({ 'sec-fetch-site': 'same-site', 'sec-fetch-mode': 'no-cors' })).toBe(403);
  expect(await ask({ host: `rebound.example.com:${port}` })).toBe(403);
  expect([await opens(), await opens('app://ondrelle'), await opens(page)]).toEqual([true, true, false]);
});

test('serves parts of a sound', async () => {
  const speech = await startSpeech();
  const answer = await speech.post('/generate', formOf({ text: 'Once upon a time.' }));
  const whole = Buffer.from(await answer.arrayBuffer());
  const size = whole.length;
  const cases: [string, number, string | null, Buffer][] = [
    ['bytes=0-0', 206, `bytes 0-0/${size}`, whole.subarray(0, 1)],
    ['bytes=100-199', 206, `bytes 100-199/${size}`, whole.subarray(100, 200)],
    ['bytes=100-', 206, `bytes 100-${size - 1}/${size}`, whole.subarray(100)],
    ['bytes=-50', 206, `bytes ${size - 50}-${size - 1}/${size}`, whole.subarray(-50)],
    [`bytes=10-${size * 2}`, 206, `bytes 10-${size - 1}/${size}`, whole.subarray(10)],
    [`bytes=${size}-`, 416, `bytes */${size}`, Buffer.alloc(0)],
    ['bytes=20-10', 200, null, whole],
    ['seconds=1-2', 200, null, whole],
  ];
  for (const [range, status, contentRange, part] of cases) {
    const got = await speech.fetch(`/audio/${answer.headers.get('x-audio-path')}`, { headers: { range } });
    expect([got.status, got.headers.get('content-range')], range).toEqual([status, contentRange]);
    expect(Buffer.from(await got.arrayBuffer()).equals(part), range).toBe(true);
  }
});

test('describes exactly the places it has', async () => {
  const speech = await startSpeech({ conditions: { submitUrl: 'http://127.0.0.1/form' } });
  const { paths } = await speech.json<{ paths: Record<string, Record<string, object>> }>('/openapi.json');
  for (const [path, operations] of Object.entries(paths))
    if ('get' in operations && !path.includes('{'))
      expect((await speech.fetch(`${path}?repo_id=${DEDIRARUR}`)).status, path).toBeLessThan(300);
  expect(paths['/generate']?.['post']).toMatchObject({
    requestBody: { content: { 'multipart/form-data': { schema: { required: ['text'] } } } },
  });
  // Filled in whole, a request would ask for a voice called "string".
  expect(paths['/v1/audio/speech']?.['post']).toMatchObject({
    requestBody: { content: { 'application/json': { examples: { least: { value: { input: 'string' } } } } } },
  });
  expect(paths['/profiles']?.['post']).toMatchObject({
    requestBody: {
      content: {
        'multipart/form-data': {
          schema: { properties: { seed: { type: 'integer' }, image: { type: 'string', format: 'binary' } } },
        },
      },
    },
  });
});

test('lives and ends with the application that started it', async () => {
  const speech = await startSpeech();
  const port = Number(new URL(speech.url).port);
  const second = await launchSpeech({ port });
  expect(await second.ended).toBe(78);
  expect(second.output()).toContain('[Errno 98] error while attempting to bind on address');

  const reachesFromOutside = await new Promise((resolve) => {
    const socket = connect({ port, host: '127.0.0.2' });
    socket.on('connect', () => resolve(true)).on('error', () => resolve(false));
  });
  expect(reachesFromOutside).toBe(false);

  speech.process.stdin?.end();
  expect(await speech.ended).toBe(0);

  const busy = await startSpeech({ conditions: { secondsPerCharacter: 1 } });
  const take = busy.post('/generate', formOf({ text: 'Still at it.' })).catch(() => 'cut');
  await working(busy);
  const asked = performance.now();
  busy.process.kill('SIGTERM');
  expect(await busy.ended).toBe(0);
  expect(performance.now() - asked).toBeLessThan(2000);
  expect(await take).toBe('cut');
});

async function working(speech: Speech, wanted = 1) {
  await expect.poll(() => speech.json('/system/activity')).toEqual(expect.objectContaining({ inflight: wanted }));
}

test('answers while it speaks, and stops when nobody listens any more', async () => {
  const speech = await startSpeech();
  const hangUp = new AbortController();
  const long = 'A very long story goes on and on, and nobody knows how it ends. '.repeat(2000);
  const take = speech
    .fetch('/generate', { method: 'POST', body: formOf({ text: long }), signal: hangUp.signal })
    .catch((error: Error) => error.name);
  await working(speech);
  const waits: number[] = [];
  for (let i = 0; i < 21; i++) {
    const asked = performance.now();
    await speech.json('/health');
    waits.push(performance.now() - asked);
  }
  expect(waits.toSorted((a, b) => a - b)[10]).toBeLessThan(150);
  hangUp.abort();
  expect(await take).toBe('AbortError');
  await working(speech, 0);
  expect(await speech.json('/history')).toEqual([]);
});

test('tells every listener of a change', async () => {
  const speech = await startSpeech();
  const socket = new WebSocket(`${speech.url.replace('http', 'ws')}/ws/events`);
  const heard: string[] = [];
  socket.addEventListener('message', ({ data }) => heard.push((JSON.parse(data as string) as { kind: string }).kind));
  await new Promise((resolve) => socket.addEventListener('open', resolve));
  await speech.post('/generate', formOf({ text: 'Listen.' }));
  await speech.post('/profiles', formOf({ name: 'Nora', kind: 'design' }));
  await speech.post('/engines/select', { family: 'tts', backend_id: 'dedirarur' });
  await expect.poll(() => heard).toEqual(['model_status', 'generation_history', 'profiles', 'model_status']);
  socket.close();
});
