/*
 * Tests what becomes of a model install when the mirror, the hub, the disk or the user gets in the
 * way. A local HTTP server plays the mirror: a test can replace its answer through `send` and read
 * back which ranges were requested. Most tests order an install, wait for the state in which the
 * job ends, and then check the job's error and the model's row. Broken files must not pass for a
 * model, and what had arrived should be used again where possible.
 */
import { existsSync } from 'node:fs';
import { readdir, readFile, rename, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { connect, type AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { SHERPA_PARAKEET, SHERPA_TINY, WHISPER_BASE, WHISPER_TURBO } from '#shared/utils/models-and-engines.ts';
import { ends, install, jobOf, order, rowOf, startWithHub } from '#tests/support/installs.ts';
import { PLAIN, UNREVIEWED, WEIGHTS } from '#tests/support/other-models.ts';
import { type Speech, startSpeech } from '#tests/support/speech.ts';

const { repo_id: SMALL } = PLAIN;

type Send = (response: ServerResponse, range: string | undefined) => void;

/** A mirror that sends the weights as the test says. */
async function startMirror(speech: Speech) {
  // `send` is looked up at each request, so a test can change the mirror while a server already
  // uses it. An undefined range stands for a request of the whole file.
  const mirror = { send: undefined as Send | undefined, ranges: [] as (string | undefined)[] };
  const server = createServer(({ headers: { range } }: IncomingMessage, response: ServerResponse) => {
    // Noted before the answer is made, so inside `send` a length of 1 means the first request. The
    // scripted answers below count on this.
    mirror.ranges.push(range);
    if (mirror.send) mirror.send(response, range);
    else response.end(WEIGHTS);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  // Closing the server only stops new connections; the open ones have to be ended separately or
  // they would keep it alive.
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  await speech.post('/api/settings/hf-mirror', { url, mode: 'manual' }, 'PUT');
  return mirror;
}

/**
 * Announces the full length but sends only the first bytes, so the receiver can tell that
 * something is missing.
 */
const cutAt = (response: ServerResponse, bytes: number) =>
  response.writeHead(200, { 'content-length': WEIGHTS.length }).write(WEIGHTS.subarray(0, bytes), () => {
    // The short delay lets the written bytes arrive; destroying the connection at once could
    // discard them.
    setTimeout(() => response.destroy(), 30);
  });

test('a mirror sends what the hub vouches for, or nothing that counts', async () => {
  const { speech, hub } = await startWithHub();
  const mirror = await startMirror(speech);
  // The first answer has the right length but wrong bytes, so size alone cannot give it away. The
  // second sends the file twice, and the third refuses with a pause of 600 s.
  const ills: [Send, RegExp][] = [
    [(response) => response.end(Buffer.alloc(WEIGHTS.length, 9)), /arrived damaged/],
    [(response) => void response.write(WEIGHTS, () => response.end(WEIGHTS)), /more than it had announced/],
    [(response) => response.writeHead(429, { 'retry-after': '600' }).end(), /asks for a pause/],
  ];
  for (const [send, reason] of ills) {
    mirror.send = send;
    await install(speech, SMALL);
    await ends(speech, SMALL).toBe('failed');
    expect((await jobOf(speech, SMALL))?.error).toMatch(reason);
    expect(await rowOf(speech, SMALL)).toMatchObject({ installed: false });
  }
  // The last answer asked for 600 s; a limit of 500 allows for the time that has passed since.
  expect((await jobOf(speech, SMALL))?.retry_after_seconds).toBeGreaterThan(500);

  // Half of the file is kept, whatever somebody on the way sends in its place.
  mirror.ranges = [];
  // The first request breaks off after 400,000 bytes, the second gets a page of text instead of
  // the rest, and the third gets the rest from where it asked.
  mirror.send = (response, range) => {
    const from = Number(/\d+/.exec(range ?? '')?.[0] ?? 0);
    if (mirror.ranges.length === 1) cutAt(response, 400_000);
    else if (mirror.ranges.length === 2) response.end('This site is blocked by policy.');
    else response.writeHead(206).end(WEIGHTS.subarray(from));
  };
  await install(speech, SMALL);
  await ends(speech, SMALL).toBe('done');
  // Five digits mean that the second request went on from byte 10,000 or later. The third asks for
  // the same range, so the page of text was neither added to the kept part nor a reason to drop
  // it.
  expect(mirror.ranges).toEqual([undefined, expect.stringMatching(/^bytes=\d{5}/), mirror.ranges[1]]);
  await speech.fetch(`/models/${SMALL}`, { method: 'DELETE' });

  // It sends the whole file, but no part of it.
  mirror.ranges = [];
  // Any request for a part is refused with 416, so the download can finish only by starting again
  // without a range.
  mirror.send = (response, range) => {
    if (range) response.writeHead(416).end();
    else if (mirror.ranges.length === 1) cutAt(response, 400_000);
    else response.end(WEIGHTS);
  };
  // What the hub has said once holds, whatever has become of it.
  hub.close();
  await install(speech, SMALL);
  await ends(speech, SMALL).toBe('done');
  expect(mirror.ranges).toEqual([undefined, expect.stringMatching(/^bytes=\d+-$/), undefined]);
  expect(await rowOf(speech, SMALL)).toMatchObject({ installed: true });

  // Without a name, another model is ordered, one the hub was not asked about in this test before
  // it closed. The mirror cannot vouch for its own files, so this has to fail.
  await install(speech);
  await ends(speech).toBe('failed');
  expect(await jobOf(speech)).toMatchObject({
    docs_topic: 'HF_MIRROR_UNREACHABLE',
    error: expect.stringMatching(/Only 127.0.0.1:\d+ itself can say which files are the right ones/),
  });
});

test('a server that sends the same part over and over is asked ever more rarely', async () => {
  const { speech } = await startWithHub();
  const mirror = await startMirror(speech);
  // The range is ignored, so each answer brings the same first 400,000 bytes and then breaks off.
  mirror.send = (response) => void cutAt(response, 400_000);
  await install(speech, SMALL);
  await wait(4000);
  // An answer lasts little more than 30 ms, so trying again at once would make far more than eight
  // requests in 4 s.
  expect(mirror.ranges.length).toBeLessThan(8);
  expect((await jobOf(speech, SMALL))?.bytes_done).toBeLessThan(WEIGHTS.length);
});

test('somebody who has pressed the button knows within half a minute that the hub is silent', async () => {
  const { speech, hub } = await startWithHub();
  hub.faults[SMALL] = { silentAfter: 0 };
  const began = Date.now();
  await install(speech, SMALL);
  await ends(speech, SMALL).toBe('failed');
  // The limit covers everything from the order to the failure, repeated attempts included.
  expect(Date.now() - began).toBeLessThan(30_000);
  expect(await jobOf(speech, SMALL)).toMatchObject({ docs_topic: 'HF_MIRROR_UNREACHABLE' });
});

test('a reviewed install takes no other files than the reviewed ones, and goes with its model', async () => {
  const { speech } = await startWithHub();
  const mirror = await startMirror(speech);
  const review = async (repo_id = SMALL) => {
    // The plan goes back to the server as it came, with the ids of all its documents acknowledged.
    // The caller gets only the status of the commit.
    const plan = await (await speech.post('/models/install/prepare', { repo_id })).json();
    const documents = (plan as { documents: { id: string }[] }).documents.map(({ id }) => id);
    const agreed = { ...(plan as object), acknowledged: true, acknowledged_document_ids: documents };
    return (await speech.post('/models/install/commit', agreed)).status;
  };
  mirror.send = (response) => response.end(Buffer.alloc(WEIGHTS.length, 9));
  expect(await review()).toBe(502);
  // Each obstacle is removed before the next is set up, so each 502 has a single cause: first the
  // wrong bytes, then the full disk.
  mirror.send = undefined;
  await order(speech, { diskFreeGb: 1 });
  expect(await review()).toBe(502);
  await order(speech, {});
  expect(await review()).toBe(200);
  // Mirror and disk are in order by now, so the 409 concerns the model itself and not the
  // transfer.
  expect(await review(UNREVIEWED.repo_id)).toBe(409);
  const kept = join(speech.dataDir, 'reviewed', SMALL);
  expect(await readFile(join(kept, 'weights.bin'))).toEqual(WEIGHTS);
  // The reviewed files lie in a folder of their own and do not make the model count as installed,
  // yet deleting the model takes them along.
  expect(await rowOf(speech, SMALL)).toMatchObject({ installed: false });
  await speech.fetch(`/models/${SMALL}`, { method: 'DELETE' });
  expect(existsSync(kept)).toBe(false);
});

test('a missing folder is told as such and never made anew; damaged files are fetched again', async () => {
  const { speech } = await startWithHub();
  const models = join(speech.dataDir, 'models');
  // The folder is moved and not deleted, so that it can come back later in the test.
  await rename(models, `${models}-away`);
  expect(await rowOf(speech)).toMatchObject({ installed: false });
  await install(speech);
  await ends(speech).toBe('failed');
  expect(await jobOf(speech)).toMatchObject({ docs_topic: 'AUDIO_IO_FAILED', error: expect.stringMatching(/missing/) });
  expect(existsSync(models)).toBe(false);
  await rename(`${models}-away`, models);

  await install(speech);
  await ends(speech).toBe('done');
  const folder = join(models, SHERPA_TINY);
  // The file names of an intact install, kept for the comparison after the restart.
  const names = (await readdir(folder)).toSorted();
  const encoder = join(folder, 'tiny-encoder.int8.onnx');
  const sound = await readFile(encoder);
  // With its first byte gone, the file still has the right name but is one byte short.
  await writeFile(encoder, sound.subarray(1));
  // A half-written file of the kind an interrupted save leaves behind.
  await writeFile(join(folder, 'files.json.0123abcd.new'), '{"fi');
  expect(await rowOf(speech)).toMatchObject({ installed: false, incomplete: true });
  await install(speech);
  await ends(speech).toBe('done');
  expect(sound.equals(await readFile(encoder))).toBe(true);

  await speech.stop();
  await startSpeech({ dataDir: speech.dataDir });
  // The names must be those of the intact install again, so the half-written file has to be gone
  // once the server has restarted.
  expect((await readdir(folder)).toSorted()).toEqual(names);
});

/** Asks in one breath: requests of their own connections can overtake each other. */
async function askInOrder({ url }: Speech, ...requests: [method: string, path: string, body?: object][]) {
  const { host, hostname, port } = new URL(url);
  const socket = connect(Number(port), hostname);
  // All requests go out in one write on one connection. The content-length shows the server where
  // each ends and the next begins; it counts characters, which equals bytes only for plain ASCII
  // bodies.
  const written = requests.map(([method, path, body]) => {
    const sent = body ? JSON.stringify(body) : '';
    const head = [`${method} ${path} HTTP/1.1`, `host: ${host}`, `content-length: ${sent.length}`];
    if (body) head.push('content-type: application/json');
    return `${head.join('\r\n')}\r\n\r\n${sent}`;
  });
  socket.write(written.join(''));
  let answers = '';
  for await (const part of socket.setEncoding('utf8')) {
    answers += part;
    // Splitting gives one piece more than there are matches: two requests need two 200s, hence
    // three pieces. Returning from the loop also destroys the socket.
    if (answers.split('HTTP/1.1 200').length > requests.length) return;
  }
  expect.fail(`Not everything was done: ${answers}`);
}

test('whatever is asked last of a model happens, however quickly it follows', async () => {
  const { speech, hub } = await startWithHub();
  hub.seconds = 0.3;
  const remove = () => speech.fetch(`/models/${SMALL}`, { method: 'DELETE' });
  const cancel = () => speech.post('/models/install/cancel', { repo_id: SMALL });
  // The first round cancels a download that is under way, the second deletes a finished one. Both
  // order it again in the same breath, and that last order must win.
  for (const isThere of [false, true]) {
    await install(speech, SMALL);
    // What is there whole would seem to need no download.
    if (isThere) await ends(speech, SMALL).toBe('done');
    else await wait(100);
    await askInOrder(
      speech,
      isThere ? ['DELETE', `/models/${SMALL}`] : ['POST', '/models/install/cancel', { repo_id: SMALL }],
      ['POST', '/models/install', { repo_id: SMALL }],
    );
    await ends(speech, SMALL).toBe('done');
    expect(await rowOf(speech, SMALL)).toMatchObject({ installed: true });
  }

  hub.seconds = 5;
  for (const other of [WHISPER_TURBO, WHISPER_BASE, SHERPA_PARAKEET, SHERPA_TINY]) await install(speech, other);
  await expect.poll(async () => (await jobOf(speech, SHERPA_PARAKEET))?.state).toBe('downloading');
  // The fourth order still waits while the third is downloading, and until its turn comes it has
  // no total size to show.
  const waiting = await jobOf(speech);
  expect(waiting).toMatchObject({ state: 'queued', bytes_done: 0 });
  expect(waiting).not.toHaveProperty('total_bytes');

  // How a download ended is forgotten with what had arrived.
  await remove();
  await install(speech, SMALL);
  await cancel();
  // The cancelled job has to be seen first; otherwise its absence after the removal would prove
  // nothing.
  await ends(speech, SMALL).toBe('cancelled');
  await remove();
  expect(await jobOf(speech, SMALL)).toBeUndefined();
});
