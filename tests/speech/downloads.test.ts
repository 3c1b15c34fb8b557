import { mkdtemp, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ends, install, jobOf, MOODS, order, rowOf } from '#tests/support/installs.ts';
import { type Speech, startSpeech } from '#tests/support/speech.ts';
import { startWayStation } from '#tests/support/way-station.ts';
import { expect, onTestFinished, test } from 'vitest';
import { PYANNOTE } from '#shared/utils/models-and-engines.ts';

test('a download goes on where it stopped, after a dropped line, a cancel and a sudden end', async () => {
  const speech = await startSpeech({ conditions: { installSeconds: 0.4 } });
  await install(speech, 'practice/dropping-line');
  await ends(speech, 'practice/dropping-line').toBe('done');
  expect(await rowOf(speech, 'practice/dropping-line')).toMatchObject({ installed: true, incomplete: false });

  await order(speech, { installSeconds: 8 });
  await install(speech);
  await expect.poll(async () => (await jobOf(speech))?.bytes_done).toBeGreaterThan(2 ** 21);
  await speech.post('/models/install/cancel', { repo_id: MOODS });
  await ends(speech).toBe('cancelled');
  const kept = (await rowOf(speech)).size_on_disk_bytes;
  expect(kept).toBeGreaterThan(2 ** 21);
  expect(await rowOf(speech)).toMatchObject({ installed: false, incomplete: true });

  await install(speech);
  await expect.poll(async () => (await jobOf(speech))?.bytes_done).toBeGreaterThan(kept + 2 ** 21);
  speech.process.kill('SIGKILL');
  await speech.ended;

  const again = await startSpeech({ dataDir: speech.dataDir, conditions: { installSeconds: 0.4 } });
  const left = (await rowOf(again)).size_on_disk_bytes;
  expect(left).toBeGreaterThan(kept);
  const proxy = await startWayStation();
  await again.post('/system/set-env', { key: 'HTTP_PROXY', value: proxy.url });
  await install(again);
  await ends(again).toBe('done');
  expect(proxy.passed.map(({ headers }) => headers.range)).toContain(`bytes=${left - (await aboutSize(again))}-`);
  expect(await rowOf(again)).toMatchObject({ installed: true, incomplete: false });

  // Nothing is installed whose files are gone.
  await rm(join(again.dataDir, 'models', MOODS, 'weights.bin'));
  expect(await rowOf(again)).toMatchObject({ installed: false });
});

const aboutSize = async ({ dataDir }: Speech) => (await stat(join(dataDir, 'models', MOODS, 'model.json'))).size;

test('a download that cannot end well says why, and works once the cause is gone', async () => {
  const speech = await startSpeech({ conditions: { installSeconds: 0.2, diskFreeGb: 1.01 } });
  const cases: [object, string | undefined, RegExp][] = [
    [{ diskFreeGb: 1.01 }, 'DISK_SPACE_LOW', /must leave 1 GB free/],
    [{ hubFaults: { [MOODS]: { damaged: true } } }, undefined, /damaged/],
    [{ hubFaults: { [MOODS]: { status: 500 } } }, 'HF_MIRROR_UNREACHABLE', /status 500/],
  ];
  for (const [conditions, topic, reason] of cases) {
    await order(speech, { installSeconds: 0.2, ...conditions });
    await install(speech);
    await ends(speech).toBe('failed');
    const job = await jobOf(speech);
    expect([job?.docs_topic, job?.error]).toEqual([topic, expect.stringMatching(reason)]);
    expect((await rowOf(speech)).installed).toBe(false);
  }
  await order(speech, { installSeconds: 0.2, hubFaults: { [MOODS]: { status: 429 } } });
  await install(speech);
  await ends(speech).toBe('failed');
  // However late somebody looks, the wait has gone on since the failure.
  await expect.poll(async () => (await jobOf(speech))?.retry_after_seconds).toBeLessThan(29.5);
  await order(speech, { installSeconds: 0.2 });
  // Somebody else has written into what had arrived.
  await writeFile(join(speech.dataDir, 'models', MOODS, 'weights.bin.part'), Buffer.alloc(60 * 2 ** 20));
  await install(speech);
  await ends(speech).toBe('done');

  await speech.post('/system/set-env', { key: 'ALL_PROXY', value: 'http://127.0.0.1:9' });
  await install(speech, 'ondrelle/stage');
  await ends(speech, 'ondrelle/stage').toBe('failed');
  expect(await jobOf(speech, 'ondrelle/stage')).toMatchObject({ docs_topic: 'TLS_CONNECTION_DROPPED' });
});

test('a model for some accounts comes with token and access, and no mirror ever hears the token', async () => {
  const speech = await startSpeech({ conditions: { installSeconds: 0.2 }, env: { HF_HOME: '/nowhere', HF_TOKEN: '' } });
  const prints = 'ondrelle/speaker-prints';
  const { acceptance } = await speech.json<{ acceptance: { fingerprint: string } }>(
    `/models/licenses/details/${prints}`,
  );
  // What the model builds on has terms of its own.
  expect(await install(speech, PYANNOTE)).toBe(403);
  await speech.post('/models/licenses/accept', {
    repo_id: prints,
    fingerprint: acceptance.fingerprint,
    accepted: true,
  });

  const mayHave = () => speech.json(`/models/access/status?repo_id=${PYANNOTE}`);
  await install(speech, PYANNOTE);
  await ends(speech, PYANNOTE).toBe('failed');
  expect(await jobOf(speech, PYANNOTE)).toMatchObject({ docs_topic: 'HF_AUTH_FAILED' });

  const token = 'hf_practice_token_1234';
  await speech.post('/api/settings/hf-token', { token });
  expect(await speech.json('/api/settings/hf-token/state')).toMatchObject({
    active: 'app',
    sources: [{ source: 'app', set: true, whoami_ok: true, masked: expect.not.stringContaining('practice') }, {}, {}],
  });
  expect(await mayHave()).toEqual({ ready: false });
  const { access_url } = await rowOf(speech, PYANNOTE);
  expect(await (await fetch(access_url, { method: 'POST' })).text()).toContain('may download');
  expect(await mayHave()).toEqual({ ready: true });

  const mirror = await startWayStation(undefined, new URL(access_url).origin);
  await speech.post('/api/settings/hf-mirror', { url: `${mirror.url}/`, mode: 'manual' }, 'PUT');
  await install(speech, PYANNOTE);
  await ends(speech, PYANNOTE).toBe('failed');
  expect(await jobOf(speech, PYANNOTE)).toMatchObject({ docs_topic: 'HF_MIRROR_GATED' });
  await install(speech);
  await ends(speech).toBe('done');
  expect(mirror.passed.length).toBeGreaterThan(2);
  expect(mirror.passed.filter(({ headers }) => headers.authorization)).toEqual([]);

  await speech.post('/api/settings/hf-mirror', { url: '', mode: 'auto' }, 'PUT');
  await install(speech, PYANNOTE);
  await ends(speech, PYANNOTE).toBe('done');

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
  const speech = await startSpeech({ env: { HF_HOME: home, HF_TOKEN: '' } });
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
