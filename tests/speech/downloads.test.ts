import { mkdir, mkdtemp, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SHERPA_TINY, WHISPER_BASE } from '#shared/utils/models-and-engines.ts';
import { formatOf, wavFrame, writeSamples } from '#speech/sound/wav.ts';
import { ends, install, jobOf, order, rowOf, startHub, startWithHub } from '#tests/support/installs.ts';
import { CONSENT, GATED, OTHER_MODELS, PLAIN, WEIGHTS } from '#tests/support/other-models.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { sayTones } from '#tests/support/toy-listeners.ts';
import { startWayStation } from '#tests/support/way-station.ts';
import { expect, onTestFinished, test } from 'vitest';

test('a downloaded model writes down recordings at once, and only its own files count', async () => {
  const { speech, hub } = await startWithHub({ conditions: { listener: null } });
  // An earlier version has put something else there under the same name.
  const folder = join(speech.dataDir, 'models', WHISPER_BASE);
  const old = { path: 'model.json', size: 2, sha256: '0'.repeat(64) };
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'model.json'), '{}');
  await writeFile(join(folder, 'files.json'), JSON.stringify({ files: [old] }));
  expect(await rowOf(speech, WHISPER_BASE)).toMatchObject({ installed: false, incomplete: false });

  await install(speech, WHISPER_BASE);
  await ends(speech, WHISPER_BASE).toBe('done');
  expect(await rowOf(speech, WHISPER_BASE)).toMatchObject({ installed: true });
  const data = writeSamples(sayTones(['one', 'three', 'two']).samples, 16);
  const audio = new Blob([wavFrame(formatOf(16, 16_000), data.length).header, data]);
  const answer = await speech.post('/transcribe', formOf({ audio }));
  expect(await answer.json()).toMatchObject({ text: 'one three two' });
  expect(hub.asked.filter(({ headers }) => headers.authorization)).toEqual([]);
});

test('a download goes on where it stopped, after a dropped line, a cancel and a sudden end', async () => {
  const { speech, hub } = await startWithHub();
  const { repo_id } = PLAIN;
  const rangesOf = (asked: { headers: { range?: string } }[]) => asked.flatMap(({ headers: { range } }) => range ?? []);
  hub.faults[SHERPA_TINY] = { cutAfter: 3000 };
  await install(speech);
  await ends(speech).toBe('done');
  expect(rangesOf(hub.asked)).toContain('bytes=3000-');
  const fromStart = ({ address, headers }: (typeof hub.asked)[number]) =>
    address.endsWith('?file=tiny-encoder.int8.onnx') && !headers.range;
  expect(hub.asked.filter(fromStart)).toHaveLength(1);

  hub.seconds = 6;
  await install(speech, repo_id);
  await expect.poll(async () => (await jobOf(speech, repo_id))?.bytes_done).toBeGreaterThan(20_000);
  await speech.post('/models/install/cancel', { repo_id });
  await ends(speech, repo_id).toBe('cancelled');
  const kept = (await rowOf(speech, repo_id)).size_on_disk_bytes;
  expect(kept).toBeGreaterThan(20_000);
  expect(await rowOf(speech, repo_id)).toMatchObject({ installed: false, incomplete: true });

  await install(speech, repo_id);
  await expect.poll(async () => (await jobOf(speech, repo_id))?.bytes_done).toBeGreaterThan(kept + 20_000);
  speech.process.kill('SIGKILL');
  await speech.ended;

  const again = await startSpeech({
    dataDir: speech.dataDir,
    conditions: { models: OTHER_MODELS },
    env: { HF_ENDPOINT: hub.url },
  });
  const left = (await rowOf(again, repo_id)).size_on_disk_bytes;
  expect(left).toBeGreaterThan(kept);
  hub.seconds = 0;
  const proxy = await startWayStation();
  await again.post('/system/set-env', { key: 'HTTP_PROXY', value: proxy.url });
  await install(again, repo_id);
  await ends(again, repo_id).toBe('done');
  expect(rangesOf(proxy.passed)).toContain(`bytes=${left}-`);
  expect(await rowOf(again, repo_id)).toMatchObject({ installed: true, incomplete: false });

  // Nothing is installed whose files are gone.
  await rm(join(again.dataDir, 'models', repo_id, 'weights.bin'));
  expect(await rowOf(again, repo_id)).toMatchObject({ installed: false });
});

test('a model comes also after the hub has dropped the files that it once listed', async () => {
  const { speech, hub } = await startWithHub();
  const { repo_id } = PLAIN;
  await install(speech, repo_id);
  await ends(speech, repo_id).toBe('done');
  await speech.fetch(`/models/${repo_id}`, { method: 'DELETE' });
  hub.dropped.add(hub.revision);
  hub.revision = 'cafe'.padEnd(40, '0');
  await install(speech, repo_id);
  await ends(speech, repo_id).toBe('done');
});

test('a download that cannot end well says why, and works once the cause is gone', async () => {
  const { speech, hub } = await startWithHub();
  const { repo_id } = PLAIN;
  const cases: [object, (typeof hub.faults)[string], string | undefined, RegExp][] = [
    [{ diskFreeGb: 1 }, {}, 'DISK_SPACE_LOW', /must leave 1 GB free/],
    [{}, { damaged: true }, undefined, /damaged/],
    [{}, { status: 500 }, 'HF_MIRROR_UNREACHABLE', /status 500/],
    [{}, { status: 401, headers: { 'x-error-code': 'RepoNotFound' } }, undefined, /does not have this model/],
  ];
  for (const [conditions, fault, topic, reason] of cases) {
    await order(speech, conditions);
    hub.faults[repo_id] = fault;
    await install(speech, repo_id);
    await ends(speech, repo_id).toBe('failed');
    const job = await jobOf(speech, repo_id);
    expect([job?.docs_topic, job?.error]).toEqual([topic, expect.stringMatching(reason)]);
    expect((await rowOf(speech, repo_id)).installed).toBe(false);
  }
  hub.faults[repo_id] = { status: 429, headers: { ratelimit: '"resolvers";r=0;t=7' } };
  await install(speech, repo_id);
  await ends(speech, repo_id).toBe('failed');
  // However late somebody looks, the wait has gone on since the failure.
  const { retry_after_seconds: wait } = (await jobOf(speech, repo_id))!;
  expect(wait).toBeGreaterThan(0);
  expect(wait).toBeLessThan(7);
  delete hub.faults[repo_id];
  // Somebody else has written into what had arrived.
  await writeFile(join(speech.dataDir, 'models', repo_id, 'weights.bin.part'), Buffer.alloc(WEIGHTS.length + 1));
  await install(speech, repo_id);
  await ends(speech, repo_id).toBe('done');

  await speech.post('/system/set-env', { key: 'ALL_PROXY', value: 'http://127.0.0.1:9' });
  await install(speech);
  await ends(speech).toBe('failed');
  expect(await jobOf(speech)).toMatchObject({ docs_topic: 'TLS_CONNECTION_DROPPED' });
});

test('a model for some accounts comes with token and access, and no mirror or other server ever hears the token', async () => {
  const { speech, hub } = await startWithHub({ env: { HF_HOME: '/nowhere', HF_TOKEN: '' } });
  const { repo_id } = GATED;
  const { acceptance } = await speech.json<{ acceptance: { fingerprint: string } }>(
    `/models/licenses/details/${CONSENT.repo_id}`,
  );
  // What the model builds on has terms of its own.
  expect(await install(speech, repo_id)).toBe(403);
  await speech.post('/models/licenses/accept', {
    repo_id: CONSENT.repo_id,
    fingerprint: acceptance.fingerprint,
    accepted: true,
  });

  const mayHave = () => speech.json(`/models/access/status?repo_id=${repo_id}`);
  await install(speech, repo_id);
  await ends(speech, repo_id).toBe('failed');
  expect(await jobOf(speech, repo_id)).toMatchObject({ docs_topic: 'HF_AUTH_FAILED' });

  const token = 'hf_practice_token_1234';
  await speech.post('/api/settings/hf-token', { token });
  expect(await speech.json('/api/settings/hf-token/state')).toMatchObject({
    active: 'app',
    sources: [{ source: 'app', set: true, whoami_ok: true, masked: expect.not.stringContaining('practice') }, {}, {}],
  });
  expect(await mayHave()).toEqual({ ready: false });
  const { access_url } = await rowOf(speech, repo_id);
  expect(await (await fetch(access_url, { method: 'POST' })).text()).toContain('may download');
  expect(await mayHave()).toEqual({ ready: true });

  const mirror = await startWayStation(undefined, hub.url);
  await speech.post('/api/settings/hf-mirror', { url: `${mirror.url}/`, mode: 'manual' }, 'PUT');
  await install(speech, repo_id);
  await ends(speech, repo_id).toBe('failed');
  expect(await jobOf(speech, repo_id)).toMatchObject({ docs_topic: 'HF_MIRROR_GATED' });
  await install(speech);
  await ends(speech).toBe('done');
  expect(mirror.passed.length).toBeGreaterThan(2);
  expect(mirror.passed.filter(({ headers }) => headers.authorization)).toEqual([]);

  await speech.post('/api/settings/hf-mirror', { url: '', mode: 'auto' }, 'PUT');
  await install(speech, repo_id);
  await ends(speech, repo_id).toBe('done');
  const ofStore = hub.asked.filter(({ address }) => address.startsWith(hub.store));
  expect(ofStore.length).toBeGreaterThan(0);
  expect(ofStore.filter(({ headers }) => headers.authorization)).toEqual([]);

  const secrets = join(speech.dataDir, 'secrets.json');
  expect((await stat(secrets)).mode & 0o777).toBe(0o600);
  expect(await readFile(secrets, 'utf8')).toContain(token);
  const log = JSON.stringify(await speech.json('/system/logs'));
  expect(log + speech.output()).not.toContain(token);
});

test('the token saved here comes before those from elsewhere, and all can be forgotten but the one of the environment', async () => {
  const home = await mkdtemp(join(tmpdir(), 'ondrelle-hub-'));
  onTestFinished(() => rm(home, { recursive: true }));
  await writeFile(join(home, 'token'), 'hf_from_the_command_line\n');
  const hub = await startHub();
  const speech = await startSpeech({ env: { HF_ENDPOINT: hub.url, HF_HOME: home, HF_TOKEN: '' } });
  const state = (fresh = '') => speech.json(`/api/settings/hf-token/state${fresh}`);
  expect(await state()).toMatchObject({
    active: 'hf-cli',
    sources: [{ set: false }, { set: false }, { whoami_ok: null }],
  });
  expect(await state('?fresh=1')).toMatchObject({ sources: [{}, {}, { whoami_ok: true }] });
  await speech.post('/api/settings/hf-token', { token: 'nonsense' });
  expect(await state()).toMatchObject({ active: 'app', sources: [{ whoami_ok: false }, {}, {}] });
  await speech.fetch('/api/settings/hf-token', { method: 'DELETE' });
  expect(await state()).toMatchObject({ active: 'hf-cli' });
  await speech.fetch('/api/settings/hf-token?also_clear_hf_cli=true', { method: 'DELETE' });
  expect(await state()).not.toHaveProperty('active');
});

test('the password of a proxy is shown as dots, which bring it back', async () => {
  const speech = await startSpeech({ env: { HTTP_PROXY: 'http://started.example:1', NO_PROXY: '*' } });
  const set = (value: string) => speech.post('/system/set-env', { key: 'HTTPS_PROXY', value });
  const shown = async () => (await speech.json('/system/info'))['proxy_url'] as string;
  const proxy = await startWayStation();
  const address = proxy.url.replace('://', '://me:secret@');
  await set(address);
  const masked = await shown();
  expect(masked).toBe(proxy.url.replace('://', '://me:••••••••@'));
  await set(masked);
  await speech.post('/api/settings/hf-mirror/test', {});
  expect(proxy.passed.at(-1)?.headers['proxy-authorization']).toBe(`Basic ${btoa('me:secret')}`);
  expect((await set('not an address')).status).toBe(422);
  // What was there before is switched off, too.
  await set('');
  expect(await shown()).toBe('');
  expect((await set(masked)).status).toBe(422);
});
