import { once } from 'node:events';
import { readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { makeSealingKey } from '#shared/utils/sealed-text.ts';
import { type Speech, startSpeech } from '#tests/support/speech.ts';
import { startWayStation } from '#tests/support/way-station.ts';

const TOKEN = 'hf_clearly_secret';

/** The application, as far as it lends a key. */
async function startLender(lend: () => string | null | Promise<string | null>) {
  const server = await startWayStation(async ({ headers }) =>
    headers.authorization === 'Bearer pass' ? { json: { key: await lend() } } : { status: 403 },
  );
  return { ONDRELLE_SECRETS_BRIDGE_URL: server.url, ONDRELLE_SECRETS_BRIDGE_TOKEN: 'pass' };
}

const save = (speech: Speech, key: string, value: string) => speech.post('/system/set-env', { key, value });
const tokenIsKnown = async (speech: Speech) =>
  (await speech.json<{ active?: string }>('/api/settings/hf-token/state')).active === 'app';

/** Everything in the data folder, as anybody finds it who gets hold of the disk. */
async function disk({ dataDir }: Speech): Promise<string> {
  const entries = await readdir(dataDir, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile() && !entry.parentPath.includes('models'));
  const texts = await Promise.all(files.map(({ parentPath, name }) => readFile(join(parentPath, name), 'latin1')));
  return texts.join('\n');
}

test('secrets that lie in the clear are sealed at the first start with a key, and no copy of them is left', async () => {
  const before = await startSpeech();
  await before.post('/api/settings/hf-token', { token: TOKEN });
  await before.stop();
  const file = join(before.dataDir, 'secrets.json');
  const ofNewerVersion = { future: { sealed: 1 } };
  await writeFile(file, JSON.stringify({ ...ofNewerVersion, ...JSON.parse(await readFile(file, 'utf8')) }));
  await writeFile(`${file}.0123abcd.new`, TOKEN);
  await writeFile(`${file}.unreadable-${Date.now() - 3 * 86_400_000}`, TOKEN);
  expect(await disk(before)).toContain(TOKEN);

  const key = makeSealingKey();
  const env = await startLender(() => key);
  for (const run of ['the first', 'the next']) {
    const speech = await startSpeech({ dataDir: before.dataDir, env });
    expect(await tokenIsKnown(speech), run).toBe(true);
    expect(await disk(speech)).not.toContain(TOKEN);
    await speech.stop();
    expect(JSON.parse(await readFile(file, 'utf8'))).toMatchObject(ofNewerVersion);
  }
});

test('a damaged file that was set aside long ago goes also where no secret is left', async () => {
  const before = await startSpeech();
  await before.stop();
  await writeFile(join(before.dataDir, `secrets.json.unreadable-${Date.now() - 30 * 86_400_000}`), TOKEN);
  expect(await disk(await startSpeech({ dataDir: before.dataDir }))).not.toContain(TOKEN);
});

test('with the key of another computer a secret counts as not entered, and is there again with its own', async () => {
  const [own, others] = [makeSealingKey(), makeSealingKey()];
  let key: string | null = own;
  const env = await startLender(() => key);
  const start = (dataDir?: string) => startSpeech({ dataDir, env });
  const first = await start();
  await first.post('/api/settings/hf-token', { token: TOKEN });
  await save(first, 'DEEPL_API_KEY', 'typed at home');
  await first.stop();

  for (const lent of [others, null]) {
    key = lent;
    const speech = await start(first.dataDir);
    expect(await tokenIsKnown(speech)).toBe(false);
    expect((await save(speech, 'DEEPL_API_KEY', `typed with ${lent}`)).status).toBe(200);
    expect(await disk(speech)).not.toContain(TOKEN);
    await speech.stop();
  }
  key = own;
  const back = await start(first.dataDir);
  expect(await tokenIsKnown(back)).toBe(true);
  expect(await disk(back)).not.toContain('typed with');
});

test('without its key a proxy still shows and nothing goes past it, and ordinary settings hold', async () => {
  const proxy = await startWayStation();
  let key: string | null = makeSealingKey();
  const env = await startLender(() => key);
  const first = await startSpeech({ env });
  await save(first, 'HTTPS_PROXY', proxy.url.replace('://', '://me:password@'));
  await save(first, 'KESTRANE_SHARE_PORT', '4321');
  await first.stop();

  key = null;
  const speech = await startSpeech({ dataDir: first.dataDir, env });
  const info = () => speech.json('/system/info');
  const shown = proxy.url.replace('://', '://me:••••••••@');
  expect(await info()).toMatchObject({ proxy_url: shown, share_port_base: 4321 });
  const notes = async () => JSON.stringify(await speech.json('/system/notifications'));
  expect(await notes()).toContain('keyring is locked');
  const fetched = await speech.post('/gallery/search/youtube?query=owls', {});
  expect(await fetched.json()).toMatchObject({ detail: expect.stringContaining('keyring is locked') });
  const askHub = async () => (await speech.post('/api/settings/hf-mirror/test', {})).json();
  expect(await askHub()).toMatchObject({ auto: { reachable: false } });

  expect((await save(speech, 'HTTPS_PROXY', shown)).status).toBe(422);
  await save(speech, 'HTTPS_PROXY', proxy.url);
  expect(await notes()).not.toContain('keyring is locked');
  await askHub();
  expect(proxy.passed).toHaveLength(1);
});

test('settings of earlier versions move out of the secrets, and old copies of a proxy go once it is there', async () => {
  const old = 'http://me:old-password@proxy.example:1';
  const before = await startSpeech();
  await before.stop();
  const file = join(before.dataDir, 'secrets.json');
  const copies = { 'env.http_proxy': old, 'env.ALL_PROXY': old };
  for (const [chosen, left] of [
    [{}, copies],
    [{ 'env.HTTPS_PROXY': 'http://proxy.example:2' }, {}],
    [{ 'env.HTTPS_PROXY': '' }, {}],
  ]) {
    await rm(join(before.dataDir, 'prefs.json'), { force: true });
    await writeFile(
      file,
      JSON.stringify({ ...copies, ...chosen, 'env.KESTRANE_SHARE_PORT': '4321', 'hub-token': TOKEN }),
    );
    const speech = await startSpeech({ dataDir: before.dataDir });
    const proxy_url = Object.values(chosen!)[0] ?? '';
    expect(await speech.json('/system/info')).toMatchObject({ proxy_url, share_port_base: 4321 });
    expect(JSON.parse(await readFile(file, 'utf8'))).toEqual({ ...left, 'hub-token': TOKEN });
    await speech.stop();
  }
});

test('a form with many secrets has the keyring asked once, and waits for it once', async () => {
  for (const answer of [null, new Promise<null>(() => {})]) {
    let asked = 0;
    const speech = await startSpeech({
      env: await startLender(() => {
        asked++;
        return answer;
      }),
    });
    const began = performance.now();
    for (const key of ['HTTP_PROXY', 'HTTPS_PROXY', 'DEEPL_API_KEY', 'MICROSOFT_API_KEY', 'GOOGLE_TRANSLATE_API_KEY'])
      expect((await save(speech, key, 'proxy.example:8080')).status).toBe(200);
    expect(asked).toBe(1);
    // Each would wait for two seconds.
    expect(performance.now() - began).toBeLessThan(6000);
  }
});

test('a keyring that first asks for its password costs no secret, whatever is entered meanwhile', async () => {
  const key = makeSealingKey();
  const before = await startSpeech({ env: await startLender(() => key) });
  await before.post('/api/settings/hf-token', { token: TOKEN });
  await before.stop();

  let answer!: (key: string) => void;
  const asked = new Promise<string>((resolve) => (answer = resolve));
  const speech = await startSpeech({ dataDir: before.dataDir, env: await startLender(() => asked) });
  expect(await tokenIsKnown(speech)).toBe(false);
  expect((await save(speech, 'DEEPL_API_KEY', 'typed meanwhile')).status).toBe(200);
  const feed = new WebSocket(`${speech.url.replace('http', 'ws')}/ws/events`);
  await once(feed, 'open');
  answer(key);
  const [news] = (await once(feed, 'message')) as [Buffer];
  expect(JSON.parse(news.toString())).toMatchObject({ kind: 'secrets' });
  expect(await tokenIsKnown(speech)).toBe(true);
  expect(await disk(speech)).not.toContain('typed meanwhile');
});
