/*
 * Checks what the service finds out about its machine: memory, disk, network, media programs,
 * graphics card, video encoders and the rights on its data folder. Figures that a test cannot
 * change on a real machine are set through conditions, and media programs are small shell scripts
 * in temporary folders. Reports are mostly read before and after a change to the same running
 * service. The last test needs no service and creates a Journal directly.
 */
import { chmod, copyFile, mkdir, mkdtemp, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { Journal } from '#speech/state/journal.ts';
import { startWithHub } from '#tests/support/installs.ts';
import { startSpeech, type Speech } from '#tests/support/speech.ts';

interface Preflight {
  ok: boolean;
  checks: { id: string; status: string; fix?: string }[];
}

/**
 * Turns the list of checks into fields named by their ids, so that a test can name the ones it
 * means. A disk check that failed and has a fix becomes disk: 'fail, told how to mend'; without a
 * fix the status stands alone.
 */
const preflight = async (speech: Speech) => {
  const { ok, checks } = await speech.json<Preflight>('/setup/preflight');
  return {
    ok,
    ...Object.fromEntries(checks.map(({ id, status, fix }) => [id, fix ? `${status}, told how to mend` : status])),
  };
};

async function emptyFolder() {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-tools-'));
  // Registered inside the helper, so the folder goes away even when the test that asked for it
  // fails.
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  return folder;
}

/** Answers like the media program of that name. */
async function placeTool(folder: string, tool: string, version = '9.9-test') {
  const path = join(folder, tool);
  // The script ignores its arguments and prints the same version line whatever it is asked.
  await writeFile(path, `#!/bin/sh\necho "${tool} version ${version} Copyright"\n`);
  // A newly written file may not be executed, so without this the service could not start it.
  await chmod(path, 0o755);
  return path;
}

test('the system check finds what is missing, and says what helps', async () => {
  // PATH leads to an empty folder alone, so programs installed on the machine are not found there
  // and the result does not depend on them.
  const { speech } = await startWithHub({
    conditions: { diskFreeGb: 50, memory: { totalGb: 8, freeGb: 4 } },
    env: { PATH: await emptyFolder(), FFMPEG_PATH: '', FFPROBE_PATH: '' },
  });
  // A warning, as for the media programs, leaves ok at true; in the next check a failure turns it
  // to false.
  expect(await preflight(speech)).toMatchObject({
    ok: true,
    memory: 'pass',
    disk: 'pass',
    gpu: 'pass',
    media: 'warn, told how to mend',
    network: 'pass',
  });

  // The hub still answers, but downloads would not come from there.
  await speech.post('/api/settings/hf-mirror', { mode: 'manual', url: 'http://127.0.0.1:9' }, 'PUT');
  // The room on the disk now fails the check, while scarce memory is no more than a warning.
  await speech.post('/control', { conditions: { diskFreeGb: 0.3, memory: { totalGb: 8, freeGb: 1 } } }, 'PUT');
  expect(await preflight(speech)).toMatchObject({
    ok: false,
    memory: 'warn, told how to mend',
    disk: 'fail, told how to mend',
    network: 'warn, told how to mend',
  });
  const { checks, summary } = await speech.json<{ checks: object[]; summary: object }>(
    '/system/diagnose?network=false',
  );
  // Here the check of the memory is called ram and its advice hint. The place in the list does not
  // matter.
  expect(checks).toContainEqual(expect.objectContaining({ id: 'ram', status: 'warn', hint: expect.any(String) }));
  expect(checks).toContainEqual(expect.objectContaining({ id: 'engines', status: 'ok' }));
  expect(summary).toEqual({ passed: 4, warnings: 2, failures: 1, ok: false });
});

test('media programs are found, chosen by hand and given back; nothing else is taken for one', async () => {
  // The first folder is all that PATH contains; what lies in the second can be found only by
  // choosing it.
  const system = await emptyFolder();
  const own = await emptyFolder();
  const speech = await startSpeech({ env: { PATH: system, FFMPEG_PATH: '', FFPROBE_PATH: '' } });
  const status = () => speech.json('/media-tools/status');
  expect(await status()).toMatchObject({ ready: false, tools: { ffmpeg: { ok: false } } });
  expect((await speech.post('/media-tools/acquire', {})).status).toBe(409);

  // The request carries a token, not a path. The path stands in a file of that name in the data
  // folder, which has to be written first. A second call uses the same token and overwrites the
  // file.
  const choose = async (path: string) => {
    const token = 'ab'.repeat(32);
    const grants = join(speech.dataDir, '.path-authorizations');
    await mkdir(grants, { recursive: true });
    await writeFile(join(grants, `${token}.json`), JSON.stringify({ token, kind: 'ffmpeg', path }));
    return (await speech.post('/media-tools/ffmpeg/custom-path', { authorization: token })).status;
  };
  // The copy can be run but calls itself ffprobe, so it is refused as ffmpeg. The original stays
  // in the folder and is the neighbour found below.
  await copyFile(await placeTool(own, 'ffprobe'), join(own, 'other'));
  expect(await choose(join(own, 'other'))).toBe(422);
  // Who brings ffmpeg has its neighbour, too.
  expect(await choose(await placeTool(own, 'ffmpeg'))).toBe(200);
  const chosen = { ok: true, version: '9.9-test', origin: 'custom' };
  expect(await status()).toMatchObject({ ready: true, tools: { ffmpeg: chosen, ffprobe: chosen } });

  // There is nothing on PATH to use yet and nothing to restore, so both are refused with 409.
  for (const missing of ['use-system', 'restore'])
    expect((await speech.post(`/media-tools/ffmpeg/${missing}`, {})).status, missing).toBe(409);
  // The program appears while the service is running, and is found without a restart.
  await placeTool(system, 'ffmpeg', '5.1');
  await speech.post('/media-tools/ffmpeg/use-system', {});
  expect(await status()).toMatchObject({ tools: { ffmpeg: { version: '5.1', origin: 'system' } } });
});

test('the report on the graphics card gives the true reason; a card is invented for a test only', async () => {
  const speech = await startSpeech();
  const report = () => speech.json<{ state: string; engines: { code: string }[] }>('/api/settings/gpu-report');
  // Several engines may give the same code, and the set keeps it once.
  const codes = async () => new Set((await report()).engines.map(({ code }) => code));
  // No card could be used, so the choice is not what keeps one idle.
  await speech.post('/api/settings/compute-device', { value: 'cpu' }, 'PUT');
  // Which of the two it is depends on the machine: there may be no card, or the search for one may
  // fail.
  expect(['no_gpu', 'probe_failed']).toContain((await report()).state);
  expect(await codes()).toContain('cpu_by_design');
  // Without a usable card, cuda cannot be chosen.
  expect((await speech.post('/api/settings/compute-device', { value: 'cuda' }, 'PUT')).status).toBe(422);

  await speech.post('/api/settings/compute-device', { value: 'auto' }, 'PUT');
  const graphicsCard = { name: 'Trial 1', utilization: 40, usedGb: 2, totalGb: 8 };
  // From here on the report sees the invented card, and with the choice left to the service it
  // says accelerated.
  await speech.post('/control', { conditions: { graphicsCard } }, 'PUT');
  expect(await report()).toMatchObject({ state: 'accelerated', gpus: [{ name: 'Trial 1', vram_gb: 8 }] });
  // The same choice as at the beginning gives another reason now, because there is a card that it
  // keeps idle.
  await speech.post('/api/settings/compute-device', { value: 'cpu' }, 'PUT');
  expect(await report()).toMatchObject({ state: 'pinned_cpu' });
  expect(await codes()).toContain('pinned_cpu');
});

test('only encoders that can write a picture here are offered; a change leaves the other choice', async () => {
  const folder = await emptyFolder();
  const ffmpeg = join(folder, 'ffmpeg');
  // Succeeds only when h264_qsv is among the arguments and fails at any other call, so a trial of
  // another encoder ends with an error and Quick Sync is the one left to offer.
  await writeFile(ffmpeg, '#!/bin/sh\ncase "$*" in *h264_qsv*) exit 0;; *) exit 1;; esac\n');
  await chmod(ffmpeg, 0o755);
  const speech = await startSpeech({ env: { FFMPEG_PATH: ffmpeg } });
  const path = '/api/settings/video-export';
  await speech.post(path, { max_resolution: '720p' }, 'PUT');
  // Sends the encoder alone; the 720p saved before must survive this, and the refused value after
  // it as well.
  await speech.post(path, { encoder: 'hardware' }, 'PUT');
  expect((await speech.post(path, { max_resolution: '17p' }, 'PUT')).status).toBe(422);
  expect(await speech.json(path)).toMatchObject({
    encoder: 'hardware',
    max_resolution: '720p',
    hardware_encoders: ['Quick Sync'],
  });
});

test('the storage report measures what is there, and warns before the disk is full', async () => {
  const speech = await startSpeech();
  await mkdir(join(speech.dataDir, 'scratch/work-left'), { recursive: true });
  // The folders are filled with files of known sizes. These 3000 bytes are all that the temporary
  // files may add up to.
  await writeFile(join(speech.dataDir, 'scratch/work-left/part'), Buffer.alloc(3000));
  await writeFile(join(speech.dataDir, 'outputs/take.wav'), Buffer.alloc(5000));
  await mkdir(join(speech.dataDir, 'dub_jobs/film'), { recursive: true });
  await writeFile(join(speech.dataDir, 'dub_jobs/film/film.mp4'), Buffer.alloc(7000));
  interface Report {
    warnings: { kind: string; severity: string }[];
    volumes: { total_bytes: number; free_bytes: number }[];
    categories: { id: string; bytes: number; complete: boolean; children?: { id: string; bytes: number }[] }[];
  }
  // Asks for a new measurement each time, since files and free space change between the reports.
  const report = () => speech.json<Report>('/api/settings/storage?refresh=1');
  const sizeOf = async (id: string) => (await report()).categories.find((category) => category.id === id)!;
  expect(await sizeOf('temp')).toMatchObject({ bytes: 3000, complete: true });
  const { bytes, children } = await sizeOf('data');
  // At least, not exactly: the folder may hold more than the file placed here.
  expect(children!.find(({ id }) => id === 'outputs')!.bytes).toBeGreaterThanOrEqual(5000);
  expect(children!.find(({ id }) => id === 'dubs')!.bytes).toBeGreaterThanOrEqual(7000);
  // What has a line of its own is not counted twice.
  expect(bytes).toBeLessThan(50_000);
  // The answer names the bytes that were really freed, and the next report has to show none left.
  expect(await (await speech.post('/api/settings/storage/temp/clear', {})).json()).toEqual({
    freed_bytes: 3000,
    errors: [],
  });
  expect((await sizeOf('temp')).bytes).toBe(0);

  for (const [diskFreeGb, severity] of [
    [1, 'critical'],
    [3, 'warning'],
  ]) {
    await speech.post('/control', { conditions: { diskFreeGb } }, 'PUT');
    // Matching a list also compares its length, so there must be exactly one warning: critical
    // with 1 GB free, a milder one with 3.
    expect((await report()).warnings).toMatchObject([{ kind: 'low_disk', severity }]);
  }
});

test('the other accounts of the machine cannot read what the service keeps, nor what it kept before', async () => {
  const folder = await emptyFolder();
  // A folder from mkdtemp is private from the start, so it is opened to others first. Otherwise
  // the check would pass without anything being done.
  await chmod(folder, 0o755);
  // The first folder exists and has to be closed; the second does not exist yet and has to be
  // created closed.
  for (const dataDir of [folder, join(folder, 'new')]) {
    // Creating the journal is enough to set the rights; nothing has to be written to it.
    new Journal(dataDir);
    // The mode also holds the type of the file, which the mask removes: 0o40700 becomes 0o700.
    expect((await stat(dataDir)).mode & 0o777).toBe(0o700);
  }
});
