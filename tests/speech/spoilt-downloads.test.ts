import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import {
  SHERPA_PARAKEET,
  SHERPA_TINY,
  SORTFORMER_WEIGHTS,
  WHISPER_BASE as BASE,
} from '#shared/utils/models-and-engines.ts';
import { ends, install, jobOf, order, rowOf } from '#tests/support/installs.ts';
import { type Speech, startSpeech } from '#tests/support/speech.ts';

const SMALL = 'Systran/faster-whisper-small';
const FILES = { 'model.json': Buffer.from('{"name":"Small"}'), 'weights.bin': Buffer.alloc(600_000, 7) };
const WEIGHTS = FILES['weights.bin'];
const listed = (path: string, content: Buffer) => ({
  path,
  size: content.length,
  sha256: createHash('sha256').update(content).digest('hex'),
});
const LIST = Object.entries(FILES).map(([path, content]) => listed(path, content));
const ABOUT = LIST[0]!;

interface Ill {
  /** Its list of files instead of the true one. */
  list?: () => unknown;
  /** How it sends the weights. */
  send?: (response: ServerResponse, range: string | undefined) => void;
}

/** A mirror that is as ill as the test says, and sound otherwise. */
async function startMirror(speech: Speech) {
  const mirror = { ill: {} as Ill, ranges: [] as (string | undefined)[] };
  const answer = ({ url = '', headers: { range } }: IncomingMessage, response: ServerResponse) => {
    if (url.startsWith('/api/')) return void response.end(JSON.stringify({ files: mirror.ill.list?.() ?? LIST }));
    if (!url.endsWith('weights.bin')) return void response.end(FILES['model.json']);
    mirror.ranges.push(range);
    if (mirror.ill.send) mirror.ill.send(response, range);
    else response.end(WEIGHTS);
  };
  const server = createServer(answer);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  await speech.post('/api/settings/hf-mirror', { url, mode: 'manual' }, 'PUT');
  return mirror;
}

const cutAt = (response: ServerResponse, bytes: number) =>
  response.writeHead(200, { 'content-length': WEIGHTS.length }).write(WEIGHTS.subarray(0, bytes), () => {
    setTimeout(() => response.destroy(), 30);
  });

test('whatever a mirror answers, the list of models stays, and the model comes once the mirror is sound', async () => {
  const speech = await startSpeech({ conditions: { withoutModels: true } });
  const mirror = await startMirror(speech);
  const many = Array.from({ length: 600 }, (_, at) => ({ ...ABOUT, path: `file-${at}` }));
  const lists: [string, unknown][] = [
    ['no record', [null]],
    ['a name that no disk takes', [...LIST, { ...ABOUT, path: 'a'.repeat(300) }]],
    ['a way out of the folder', [...LIST, { ...ABOUT, path: '../../outside' }]],
    ['far too many files', [...LIST, ...many]],
    ['one name twice', [...LIST, { ...ABOUT, path: 'MODEL.json' }]],
    ['no description', LIST.slice(1)],
    ['nothing but the description', [ABOUT]],
  ];
  for (const [name, list] of lists) {
    mirror.ill = { list: () => list };
    await install(speech, BASE);
    await ends(speech, BASE).toBe('failed');
    expect((await jobOf(speech, BASE))?.error, name).toMatch(/in a form that can be used/);
    expect(await rowOf(speech, BASE), name).toMatchObject({ installed: false, incomplete: false });
  }
  mirror.ill = { send: (response) => response.end(Buffer.concat([WEIGHTS, WEIGHTS])) };
  await install(speech, BASE);
  await ends(speech, BASE).toBe('failed');
  expect((await jobOf(speech, BASE))?.error).toMatch(/more than it had announced/);

  mirror.ill = { send: (response) => response.writeHead(429, { 'retry-after': '600' }).end() };
  await install(speech, BASE);
  await ends(speech, BASE).toBe('failed');
  expect((await jobOf(speech, BASE))?.retry_after_seconds).toBeGreaterThan(500);

  // It sends the whole file, but no part of it.
  mirror.ranges = [];
  mirror.ill = {
    send(response, range) {
      if (range) response.writeHead(416).end();
      else if (mirror.ranges.length === 1) cutAt(response, 400_000);
      else response.end(WEIGHTS);
    },
  };
  await install(speech, BASE);
  await ends(speech, BASE).toBe('done');
  expect(mirror.ranges).toEqual([undefined, expect.stringMatching(/^bytes=\d+-$/), undefined]);
  expect(await rowOf(speech, BASE)).toMatchObject({ installed: true });
});

test('a server that sends the same part over and over is asked ever more rarely', async () => {
  const speech = await startSpeech({ conditions: { withoutModels: true } });
  const mirror = await startMirror(speech);
  mirror.ill = { send: (response) => void cutAt(response, 400_000) };
  await install(speech, BASE);
  await wait(4000);
  expect(mirror.ranges.length).toBeLessThan(8);
  expect((await jobOf(speech, BASE))?.bytes_done).toBeLessThan(WEIGHTS.length);
});

test('a reviewed install takes no other files than the reviewed ones, and goes with its model', async () => {
  const speech = await startSpeech({ conditions: { withoutModels: true } });
  const mirror = await startMirror(speech);
  const review = async () => {
    const plan = await (await speech.post('/models/install/prepare', { repo_id: BASE })).json();
    const documents = (plan as { documents: { id: string }[] }).documents.map(({ id }) => id);
    const agreed = { ...(plan as object), acknowledged: true, acknowledged_document_ids: documents };
    return (await speech.post('/models/install/commit', agreed)).status;
  };
  const other = Buffer.alloc(WEIGHTS.length, 9);
  let asked = 0;
  mirror.ill = {
    list: () => (++asked > 2 ? [ABOUT, listed('weights.bin', other)] : LIST),
    send: (response) => response.end(other),
  };
  expect(await review()).toBe(502);
  mirror.ill = {};
  await order(speech, { diskFreeGb: 1 });
  expect(await review()).toBe(502);
  await order(speech, {});
  expect(await review()).toBe(200);
  const kept = join(speech.dataDir, 'reviewed', BASE);
  expect(await readFile(join(kept, 'weights.bin'))).toEqual(WEIGHTS);
  await speech.fetch(`/models/${BASE}`, { method: 'DELETE' });
  expect(existsSync(kept)).toBe(false);
});

test('a missing folder is told as such and never made anew; damaged files are fetched again', async () => {
  const speech = await startSpeech({ conditions: { installSeconds: 0.2 } });
  const models = join(speech.dataDir, 'models');
  await rename(models, `${models}-away`);
  expect(await rowOf(speech, BASE)).toMatchObject({ installed: false });
  await install(speech);
  await ends(speech).toBe('failed');
  expect(await jobOf(speech)).toMatchObject({ docs_topic: 'AUDIO_IO_FAILED', error: expect.stringMatching(/missing/) });
  expect(existsSync(models)).toBe(false);
  await rename(`${models}-away`, models);

  await install(speech, BASE);
  await ends(speech, BASE).toBe('done');
  const weights = join(models, BASE, 'weights.bin');
  const sound = await readFile(weights);
  await writeFile(weights, Buffer.alloc(sound.length));
  await rm(join(models, BASE, 'model.json'));
  await writeFile(join(models, BASE, 'files.json.0123abcd.new'), '{"fi');
  await install(speech, BASE);
  await ends(speech, BASE).toBe('done');
  expect(sound.equals(await readFile(weights))).toBe(true);

  await speech.stop();
  await startSpeech({ dataDir: speech.dataDir });
  expect((await readdir(join(models, BASE))).sort()).toEqual(['files.json', 'model.json', 'weights.bin']);
});

test('whatever is asked last of a model happens, however quickly it follows', async () => {
  const speech = await startSpeech({ conditions: { installSeconds: 0.3 } });
  const remove = () => speech.fetch(`/models/${SMALL}`, { method: 'DELETE' });
  const cancel = () => speech.post('/models/install/cancel', { repo_id: SMALL });
  for (const undo of [cancel, remove]) {
    await install(speech, SMALL);
    // What is there whole would seem to need no download.
    if (undo === remove) await ends(speech, SMALL).toBe('done');
    else await wait(100);
    const undone = undo();
    await wait(1);
    await install(speech, SMALL);
    await undone;
    await ends(speech, SMALL).toBe('done');
    expect(await rowOf(speech, SMALL)).toMatchObject({ installed: true });
  }

  const others = ['practice/pausing-line', SORTFORMER_WEIGHTS, SHERPA_PARAKEET, SHERPA_TINY];
  await order(speech, { installSeconds: 5 });
  for (const other of others) await install(speech, other);
  await expect.poll(async () => (await jobOf(speech, SHERPA_PARAKEET))?.state).toBe('downloading');
  const waiting = await jobOf(speech, SHERPA_TINY);
  expect(waiting).toMatchObject({ state: 'queued', bytes_done: 0 });
  expect(waiting).not.toHaveProperty('total_bytes');

  // How a download ended is forgotten with what had arrived.
  await remove();
  await install(speech, SMALL);
  await cancel();
  await ends(speech, SMALL).toBe('cancelled');
  await remove();
  expect(await jobOf(speech, SMALL)).toBeUndefined();
});
