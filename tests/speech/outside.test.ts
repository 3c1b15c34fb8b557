import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { formatOf, wavFrame } from '#speech/sound/wav.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { startWayStation } from '#tests/support/way-station.ts';
import { expect, test } from 'vitest';

const KEY = 'sk-very-secret-key';

test('a language model is used once it has answered, and its key stays here', async () => {
  const speech = await startSpeech();
  let status = 200;
  const server = await startWayStation(({ address, headers }) => {
    if (headers.authorization !== `Bearer ${KEY}`) return { status: 401 };
    if (address === '/v1/models') return { json: { data: [{ id: 'small' }, { id: 'large' }] } };
    return { status, json: { choices: [{ message: { content: 'ready' } }] } };
  });
  const provider = '/api/settings/llm-providers/local-server';
  const save = (settings: Record<string, unknown>) => speech.post(provider, settings, 'PUT');
  const ask = async (what: string) => (await speech.post(`${provider}/${what}`, {})).json();

  expect(await ask('test')).toEqual({ ok: false, kind: 'config' });
  await save({ base_url: `${server.url}/v1`, model: 'small', api_key: 'wrong' });
  expect(await ask('connect')).toEqual({ ok: false, kind: 'auth' });
  expect(await speech.json('/engines')).toMatchObject({ llm: { active: 'off' } });
  await save({ api_key: KEY });
  for (const [answered, kind] of [
    [404, 'not_found'],
    [429, 'rate_limit'],
    [500, 'error'],
  ] as const) {
    status = answered;
    expect(await ask('test')).toEqual({ ok: false, kind });
  }
  status = 200;
  expect(await ask('connect')).toMatchObject({ ok: true, model: 'small', latency_ms: expect.any(Number) });
  expect(JSON.parse(server.passed.at(-1)!.body)).toMatchObject({ model: 'small', messages: [{ role: 'user' }] });
  expect(await speech.json(`${provider}/models`)).toEqual({ ok: true, models: ['small', 'large'], truncated: false });

  const skill = '/api/settings/llm-skills/dictation_refinement';
  expect(await (await speech.post(skill, { enabled: true }, 'PUT')).json()).toMatchObject({
    skills: expect.arrayContaining([expect.objectContaining({ id: 'dictation_refinement', ready: true })]),
  });
  await speech.post('/engines/select', { family: 'llm', backend_id: 'off' });
  expect(await speech.json('/api/settings/llm-skills')).toMatchObject({
    skills: Array.from({ length: 3 }, () => ({ enabled: true, ready: false })),
  });

  const told = JSON.stringify([await speech.json('/api/settings/llm-providers'), await speech.json('/system/logs')]);
  expect(told).toContain('"has_api_key":true');
  expect(told + speech.output()).not.toContain(KEY);

  // Nothing goes unencrypted to another machine unless that is allowed.
  const hosted = (settings: Record<string, unknown>) =>
    speech.post('/api/settings/llm-providers/hosted', settings, 'PUT');
  expect((await hosted({ base_url: 'http://models.example/v1' })).status).toBe(400);
  expect((await hosted({ base_url: 'http://models.example/v1', allow_plain_http: true })).status).toBe(200);
});

test('a language model whose key was mended no longer stands in the way of calls', async () => {
  const speech = await startSpeech();
  const server = await startWayStation(({ headers }) =>
    headers.authorization === `Bearer ${KEY}`
      ? { json: { choices: [{ message: { content: 'ready' } }] } }
      : { status: 401 },
  );
  const provider = '/api/settings/llm-providers/local-server';
  const save = (api_key: string) =>
    speech.post(provider, { base_url: `${server.url}/v1`, model: 'small', api_key }, 'PUT');
  const llm = async () => (await speech.json<{ id: string }[]>('/calls/readiness')).find(({ id }) => id === 'llm');
  await save(KEY);
  await speech.post(`${provider}/connect`, {});
  await save('expired');
  await speech.post(`${provider}/test`, {});
  expect(await llm()).toMatchObject({ ok: false });
  await save(KEY);
  expect(await llm()).toEqual({ id: 'llm', ok: true });
});

test('the agent programs that the application has found answer through it', async () => {
  const lender = await startWayStation(({ address, headers }) =>
    address === '/complete' && headers.authorization === 'Bearer pass' ? { json: { text: 'ready' } } : { status: 403 },
  );
  const env = { ONDRELLE_LLM_AGENTS: '["codex","sh"]', ONDRELLE_LLM_AGENT_URL: lender.url };
  const speech = await startSpeech({ env: { ...env, ONDRELLE_LLM_AGENT_TOKEN: 'pass' } });
  const { providers } = await speech.json<{ providers: { id: string; transport: string }[] }>(
    '/api/settings/llm-providers',
  );
  expect(providers.filter(({ transport }) => transport === 'cli').map(({ id }) => id)).toEqual(['codex']);
  const connected = await speech.post('/api/settings/llm-providers/codex/connect', {});
  expect(await connected.json()).toMatchObject({ ok: true });
  expect(JSON.parse(lender.passed[0]!.body)).toMatchObject({ agent: 'codex', model: '', messages: [{ role: 'user' }] });
});

test('a key never reaches another server than the one it was typed for', async () => {
  const speech = await startSpeech();
  const [first, second] = [await startWayStation(), await startWayStation()];
  for (const [settings, model] of [
    ['/api/settings/llm-providers/local-server', 'small'],
    ['/api/settings/asr-openai-compat', ''],
  ]) {
    const save = (base_url: string, more = {}) => speech.post(settings!, { base_url, model, ...more }, 'PUT');
    const keyHeard = async ({ passed }: typeof first) => {
      await speech.post(`${settings}/test`, {});
      return passed.at(-1)!.headers.authorization;
    };
    await save(`${first.url}/v1`, { api_key: KEY });
    await save(`${first.url}/v2`);
    expect(await keyHeard(first)).toBe(`Bearer ${KEY}`);
    await save('');
    await save(`${second.url}/v1`);
    expect(await keyHeard(second)).toBeUndefined();
    await save(`${first.url}/v1`, { api_key: 'another' });
    expect(await keyHeard(first)).toBe('Bearer another');
    // Saved in two windows at once.
    await Promise.all([save(`${first.url}/v1`, { api_key: KEY }), save(`${second.url}/v1`)]);
    expect(await keyHeard(second)).toBeUndefined();
  }
  const mirror = { url: 'https://ada:secret@mirror.example', mode: 'manual' };
  expect((await speech.post('/api/settings/hf-mirror', mirror, 'PUT')).status).toBe(422);
});

test('a server of the user writes recordings down', async () => {
  const speech = await startSpeech();
  const server = await startWayStation(({ address, headers }) => {
    // A page in place of a list.
    if (address === '/models') return { json: '<!doctype html>' };
    if (headers.authorization !== `Bearer ${KEY}`) return { status: 401 };
    return address === '/v1/models'
      ? { json: { data: [{ id: 'whisper-1' }] } }
      : { json: { text: ' Heard elsewhere. ', language: 'hungarian' } };
  });
  const settings = '/api/settings/asr-openai-compat';
  const save = async (more: object) =>
    (await speech.post(settings, { base_url: `${server.url}/v1`, model: 'other', ...more }, 'PUT')).json();
  const check = async () => (await speech.post(`${settings}/test`, {})).json();
  const select = () => speech.post('/engines/select', { family: 'asr', backend_id: 'openai-compat-asr' });

  expect(await check()).toMatchObject({ ok: false, status: 'not_configured' });
  expect((await select()).status).toBe(409);
  await save({ base_url: server.url });
  expect(await check()).toMatchObject({ ok: false, status: 'error', http_status: 200 });
  await save({});
  expect(await check()).toMatchObject({ ok: false, status: 'auth_failed', http_status: 401 });
  expect(await save({ api_key: KEY })).toEqual({ base_url: `${server.url}/v1`, model: 'other', has_key: true });
  expect(await check()).toMatchObject({ ok: true, model_found: false });
  await save({ model: '' });
  expect(await check()).toMatchObject({ ok: true, model_found: true });

  expect((await select()).status).toBe(200);
  const take = await speech.post('/generate', formOf({ text: 'Said here.' }));
  const recording = await take.blob();
  const written = await speech.post('/transcribe', formOf({ audio: recording }));
  const { duration_seconds: seconds } = (await speech.json<{ duration_seconds: number }[]>('/history'))[0]!;
  expect(await written.json()).toMatchObject({
    text: 'Heard elsewhere.',
    language: 'hu',
    duration_s: expect.closeTo(seconds, 2),
  });
  expect(server.passed.at(-1)).toMatchObject({
    address: '/v1/audio/transcriptions',
    body: expect.stringContaining('RIFF'),
  });
  const sayAgain = async (wish = {}) => {
    const form = formOf({ audio: recording, profile_id: 'demo0001', match_duration: '1', ...wish });
    expect((await speech.post('/convert', form)).status).toBe(200);
    expect((await speech.json<object[]>('/history'))[0]).toMatchObject({
      text: 'Heard elsewhere.',
      language: 'Hungarian',
      duration_seconds: expect.closeTo(seconds, 1),
    });
  };
  await sayAgain();
  expect(server.passed.at(-1)!.body).not.toContain('name="language"');
  await sayAgain({ language: 'Hungarian' });
  expect(server.passed.at(-1)!.body).toMatch(/name="language"\s+hu\s/);
  for (const language of ['', 'auto']) {
    await speech.post('/v1/audio/transcriptions', formOf({ file: recording, language }));
    expect(server.passed.at(-1)!.body, language).not.toContain('name="language"');
  }

  // Five minutes are more than servers on the web take as they are.
  const data = Buffer.alloc(300 * 96_000);
  const long = new Blob([wavFrame(formatOf(16, 48_000), data.length).header, data]);
  expect(await (await speech.post('/transcribe', formOf({ audio: long }))).json()).toMatchObject({ duration_s: 300 });
  expect(server.passed.at(-1)!.body.length).toBeLessThan(2e6);

  await save({ base_url: 'http://127.0.0.1:9/v1' });
  expect(await check()).toMatchObject({ ok: false, status: 'unreachable' });
  expect((await speech.post('/transcribe', formOf({ audio: recording }))).status).toBe(502);
});

test('a speech backend that is its own server hands no recording on for ever', async () => {
  const answers = [];
  for (const conditions of [{}, { listener: null }]) {
    const speech = await startSpeech({ conditions });
    const settings = '/api/settings/asr-openai-compat';
    await speech.post(settings, { base_url: `${speech.url}/v1`, model: '' }, 'PUT');
    // It lists no models, and is there.
    expect(await (await speech.post(`${settings}/test`, {})).json()).toMatchObject({ ok: true });
    await speech.post('/engines/select', { family: 'asr', backend_id: 'openai-compat-asr' });
    const audio = await (await speech.post('/generate', formOf({ text: 'Said here.' }))).blob();
    answers.push(await (await speech.post('/transcribe', formOf({ audio }))).json());
  }
  expect(answers).toMatchObject([
    { text: 'Said here.' },
    { detail: expect.stringContaining('no speech-to-text model') },
  ]);
});

test('a translator that is called ready is really asked, and says why it refuses', async () => {
  const spoken = ['Buenos días.', 'Buenas noches.'];
  let refusal: { status: number; json: unknown } | undefined;
  const server = await startWayStation(({ address, headers }) => {
    const { authorization, 'x-goog-api-key': google, 'ocp-apim-subscription-key': microsoft } = headers;
    const key = google ?? microsoft ?? authorization?.replace(/^\S+ /, '');
    if (key !== KEY) return { status: 403 };
    if (refusal) return refusal;
    if (address === '/v2/translate') return { json: { translations: spoken.map((text) => ({ text })) } };
    if (address === '/language/translate/v2')
      return { json: { data: { translations: spoken.map((translatedText) => ({ translatedText })) } } };
    if (address === '/translate?api-version=3.0&from=en&to=es')
      return { json: spoken.map((text) => ({ translations: [{ text, to: 'es' }] })) };
    return { json: { choices: [{ message: { content: JSON.stringify(spoken.map((text, id) => ({ id, text }))) } }] } };
  });
  const speech = await startSpeech({ env: { GOOGLE_TRANSLATE_BASE_URL: server.url } });
  const set = (key: string, value: string) => speech.post('/system/set-env', { key, value });
  for (const name of ['DEEPL', 'MICROSOFT']) await set(`${name}_BASE_URL`, server.url);
  await set('MICROSOFT_REGION', 'westeurope');
  const provider = '/api/settings/llm-providers/local-server';
  await speech.post(provider, { base_url: `${server.url}/v1`, model: 'small', api_key: KEY }, 'PUT');
  await speech.post(`${provider}/connect`, {});
  const segments = ['Good morning.', ' ', 'Good night.'].map((text, id) => ({ id: String(id), text }));
  // Dubs from before a server's names for languages became codes still have the name.
  const wish = { segments, source_lang: 'english', target_lang: 'es', quality: 'fast' };
  const translate = (id: string) => speech.post('/dub/translate', { ...wish, provider: id });

  for (const [id, key] of [
    ['deepl', 'DEEPL_API_KEY'],
    ['microsoft', 'MICROSOFT_API_KEY'],
    ['google', 'GOOGLE_TRANSLATE_API_KEY'],
  ] as const) {
    expect((await translate(id)).status).toBe(409);
    await set(key, 'wrong');
    expect(await (await translate(id)).json()).toMatchObject({ detail: expect.stringContaining('its key') });
    await set(key, KEY);
    expect(await (await translate(id)).json()).toMatchObject({
      translated: [{ text: 'Buenos días.' }, { text: ' ' }, { text: 'Buenas noches.' }],
    });
  }
  expect(await (await translate('openai')).json()).toMatchObject({ translated: [{ text: 'Buenos días.' }, {}, {}] });
  refusal = { status: 400, json: { message: "Value for 'target_lang' not supported." } };
  expect(await (await translate('deepl')).json()).toMatchObject({ code: 'unsupported_translation_language' });
});

test('a language model translates the lines of a dub and fits them to their time, and may forget one', async () => {
  const speech = await startSpeech();
  const segments = [
    { id: '1', text: 'Good morning.', slot_seconds: 1, measured_seconds: 2 },
    { id: '2', text: 'Good night.', slot_seconds: 1, measured_seconds: 2 },
  ];
  const fit = async () => (await speech.post('/dub/agent-fit', { segments, target_lang: 'es' })).json();
  expect(await fit()).toMatchObject({ segments: [{ changed: false, error: 'no-llm' }, { error: 'no-llm' }] });

  let content = 'ready';
  const server = await startWayStation(() => ({ json: { choices: [{ message: { content } }] } }));
  const provider = '/api/settings/llm-providers/local-server';
  await speech.post(provider, { base_url: `${server.url}/v1`, model: 'small' }, 'PUT');
  await speech.post(`${provider}/connect`, {});
  const answer = 'Here you are:\n```json\n[{"id": "1", "text": "Buenos días."}]\n```';
  content = `<think>The lines are [{"id": "1"}]…</think>\n${answer}`;
  const wish = { segments, source_lang: 'en', target_lang: 'es', quality: 'cinematic' };
  const translated = await (await speech.post('/dub/translate', wish)).json();
  expect(translated).toMatchObject({
    translated: [{ text: 'Buenos días.' }, { id: '2', error: expect.stringContaining('did not translate this line') }],
  });
  expect(await readFile(join(speech.dataDir, 'kestrane.log'), 'utf8')).toContain('for 1 of 2 lines, from line 2: The');
  content = `The lines are [{"id": "1"}]…</think>\n${answer}`;
  expect(await fit()).toEqual({
    segments: [
      { id: '1', text: 'Buenos días.', changed: true },
      { id: '2', text: 'Good night.', changed: false },
    ],
  });
  content = 'I would rather not.';
  expect(await fit()).toMatchObject({ segments: [{ error: 'fit-provider-failed' }, {}] });
  expect((await speech.post('/dub/translate', wish)).status).toBe(502);
});

interface AskedLine {
  id: string;
  text: string;
  source_text?: string;
}

/** Has a language model translate that answers one request after the other like this, and gives what it was asked. */
async function translateWith(speech: Speech, answers: ((lines: AskedLine[]) => unknown)[], wish: object) {
  const asked: AskedLine[][] = [];
  const server = await startWayStation(({ body }) => {
    const { messages } = JSON.parse(Buffer.from(body, 'latin1').toString()) as { messages: { content: string }[] };
    const request = messages.at(-1)!.content;
    if (!request.startsWith('[')) return { json: { choices: [{ message: { content: 'ready' } }] } };
    const lines = JSON.parse(request) as AskedLine[];
    const answer = answers[asked.push(lines) - 1]?.(lines);
    if (typeof answer === 'number') return { status: answer };
    const content = typeof answer === 'string' ? answer : JSON.stringify(answer);
    return answer ? { json: { choices: [{ message: { content } }] } } : { status: 500 };
  });
  const provider = '/api/settings/llm-providers/local-server';
  await speech.post(provider, { base_url: `${server.url}/v1`, model: 'small' }, 'PUT');
  await speech.post(`${provider}/connect`, {});
  const answer = await speech.post('/dub/translate', { source_lang: 'en', target_lang: 'es', ...wish });
  const { translated } = (await answer.json()) as { translated: { text?: string; error?: string; plan?: object }[] };
  return { asked, translated };
}

test('what a language model gets wrong costs only the lines concerned, each of which says why', async () => {
  const said = ['Nobody has seen the keeper since.', 'OK', 'Mara Ellison, Skerry Point', 'No, no, no, no!'];
  const segments = Array.from({ length: 44 }, (_, at) => ({ id: `${at}`, text: said[at % 4]! }));
  const { translated } = await translateWith(
    await startSpeech(),
    [
      (lines) => `${JSON.stringify(lines.map(({ id }) => ({ id, text: `Sí, ${id}.` })))}\nNote: “Mara” is [a name].`,
      () => 'I would rather not.',
      (lines) => lines,
    ],
    { segments, quality: 'cinematic' },
  );
  expect(translated.slice(0, 20).every(({ text }) => text?.startsWith('Sí'))).toBe(true);
  expect(translated.slice(20, 40).every(({ error }) => error?.includes('did not answer as it should'))).toBe(true);
  expect(translated.slice(40)).toMatchObject([
    { error: expect.stringContaining('did not translate') },
    { text: 'OK' },
    { text: 'Mara Ellison, Skerry Point' },
    { text: 'No, no, no, no!' },
  ]);
});

test('lines for which a language model was away for a moment are asked for again', async () => {
  const segments = Array.from({ length: 41 }, (_, at) => ({ id: `${at}`, text: 'Nobody has seen the keeper since.' }));
  const answer = (lines: AskedLine[]) => lines.map(({ id }) => ({ id, text: 'Sí.' }));
  const answers = [() => undefined, answer, answer, answer];
  const { translated } = await translateWith(await startSpeech(), answers, { segments, quality: 'cinematic' });
  expect(translated.filter(({ text }) => text)).toHaveLength(41);
});

test('a language model that can’t do the work is not asked for each line of a film', async () => {
  const segments = Array.from({ length: 100 }, (_, at) => ({ id: `${at}`, text: 'Nobody has seen the keeper since.' }));
  const answers = segments.map(() => () => 'I would rather not.');
  const { asked } = await translateWith(await startSpeech(), answers, { segments, quality: 'cinematic' });
  expect(asked).toHaveLength(2);
});

test('a film goes on after a language model that takes no more requests for a moment', async () => {
  const segments = Array.from({ length: 60 }, (_, at) => ({ id: `${at}`, text: 'Nobody has seen the keeper since.' }));
  const translate = (lines: AskedLine[]) => lines.map(({ id }) => ({ id, text: `Sí, ${id}.` }));
  const refuse = () => 429;
  const answers = [translate, refuse, refuse, translate, translate];
  const { translated } = await translateWith(await startSpeech(), answers, { segments, quality: 'cinematic' });
  expect(translated.filter(({ error }) => error)).toEqual([]);
});

test('translations are read again and fitted to their time, and keep their words where that brings nothing', async () => {
  const speech = await startSpeech();
  const segments = [
    { id: '1', text: 'He is never here.', slot_seconds: 2 },
    { id: '2', text: 'Good night.', slot_seconds: 1 },
  ];
  const first = () => [
    { id: '1', text: 'Nunca es aquí.' },
    { id: '2', text: 'Que pase usted una muy buena noche.' },
  ];
  const wish = { segments, quality: 'autofit', reflect: true };
  const better = await translateWith(
    speech,
    [first, () => [{ id: '1', text: 'Nunca está aquí.' }], () => [{ id: '2', text: 'Buenas noches.' }]],
    wish,
  );
  expect(better.translated).toMatchObject([{ text: 'Nunca está aquí.' }, { text: 'Buenas noches.' }]);
  expect(better.asked.map((lines) => lines.map(({ text }) => text))).toEqual([
    segments.map(({ text }) => text),
    first().map(({ text }) => text),
    ['Que pase usted una muy buena noche.'],
  ]);

  // Whoever asks for few words decides which of the two to take. Rules know a wording, too, where the model has none.
  const sourcesAgain = (lines: AskedLine[]) => lines.map(({ id, source_text: text }) => ({ id, text }));
  for (const [answer, suggested_text] of [
    [() => [{ id: '2', text: 'Buenas noches.' }], 'Buenas noches.'],
    [() => undefined, 'Que pase usted una buena noche.'],
  ] as const) {
    const brief = { ...wish, quality: 'cinematic', condense: true };
    const { translated } = await translateWith(speech, [first, sourcesAgain, answer], brief);
    expect(translated).toMatchObject(first());
    expect(translated[1]?.plan).toMatchObject({ suggested_text });
  }
});
