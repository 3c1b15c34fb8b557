/*
 * Runs the application as it is laid out for an installation, instead of from its sources. The
 * tests check that the environment cannot turn it into a development build, that it keeps working
 * while its files are replaced, and that it can speak, transcribe and name its licences from its
 * own folder. Two of them lay it out in a temporary folder, wait for the speech service and remove
 * the folder at the end.
 */
import { execFileSync } from 'node:child_process';
import { openAsBlob } from 'node:fs';
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { layOutInstalled } from '../../scripts/build.mjs';

/**
 * Comes with pocketsphinx on the machine. Without it the transcription below has nothing to read.
 */
const RECORDING = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb-0880.wav';

test('an installed application brings its own page and no developer tools, whatever the environment says', async () => {
  const script = join(import.meta.dirname, '../../scripts/installed.mjs');
  const env = { ONDRELLE_DEV_SERVER: 'http://127.0.0.1:9', ONDRELLE_SKIP_BACKEND: '1' };
  const app = await startApp({ script, env });
  const page = await app.page();
  expect(await page.evaluate(() => window.ondrelle.app.isDev)).toBe(false);
  // A further start hands over to the running one and ends with 0.
  expect(await app.launch()).toBe(0);
  await app.quit();
});

test('another version installed over the running application takes nothing from it, and waits for a restart', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-installed-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const place = join(folder, 'resources/app');
  (layOutInstalled as (folder: string) => void)(place);
  const app = await startApp({ script: join(place, 'main/index.js') });
  const page = await app.page();
  await until('speech', () => app.output().includes('stage=ready'));
  const parts = await readdir(join(place, 'page/assets'));
  // Each file the host holds open is an entry in /proc, which exists on Linux. More entries than
  // page files is the sign that it has opened them; from then on they stay readable though their
  // names are deleted. Removing them earlier would take them from the running application.
  await until('the files to be kept', async () => (await readdir(`/proc/${app.host.pid}/fd`)).length > parts.length);

  // The names of most files change with every version.
  for (const old of ['main/chunks', 'page/assets']) await rm(join(place, old), { recursive: true });
  // The running application learns of the new version from this file; 9.9.9 is what its button has
  // to name below.
  await writeFile(join(place, 'build.json'), JSON.stringify({ version: '9.9.9', commit: '' }));
  // This view is opened only now, when the folder with the page's files is already gone.
  await page.evaluate(() => void (location.hash = '#/settings/logs'));
  await page.getByRole('heading', { name: 'Logs' }).waitFor();
  await app.answerDialogs(join(folder, 'saved'));
  const saved = page.evaluate(() =>
    window.ondrelle.files.saveData({ data: new Uint8Array([1]).buffer, suggestedName: 'saved' }),
  );
  expect(await saved).toMatchObject({ canceled: false });
  await page.getByRole('button', { name: 'Version 9.9.9 is available' }).waitFor();
});

test('an installed application speaks and listens without the packages of its sources', async () => {
  // Far from the sources, where Node.js would find them all the same.
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-installed-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const place = join(folder, 'resources/app');
  (layOutInstalled as (folder: string) => void)(place);
  const app = await startApp({ script: join(place, 'main/index.js') });
  await until('speech', () => app.output().includes('stage=ready'));

  const ask = async (path: string, fields: Record<string, string | Blob>) => {
    // Given a FormData, fetch sets the content type with its boundary itself, so no header may be
    // set by hand.
    const body = new FormData();
    for (const [name, value] of Object.entries(fields)) body.set(name, value);
    const answer = await fetch(`http://127.0.0.1:${app.port}/${path}`, { method: 'POST', body });
    expect(answer.status).toBe(200);
    return answer;
  };
  // The size only tells real sound from an empty or very short answer. What is said is not
  // checked.
  expect((await (await ask('generate', { text: 'Good morning.' })).arrayBuffer()).byteLength).toBeGreaterThan(20_000);
  const japanese = await ask('generate', { text: '今日は良い天気です。', language: 'Japanese' });
  expect((await japanese.arrayBuffer()).byteLength).toBeGreaterThan(20_000);
  const { text } = (await (await ask('transcribe', { audio: await openAsBlob(RECORDING) })).json()) as { text: string };
  // Three words in a row are enough, since the exact wording depends on the recognition.
  expect(text).toMatch(/\w+ \w+ \w+/);
  // With -e, require searches from the working folder, so the package has to be found from the
  // installed speech folder. A failed load ends Node.js with an error, and execFileSync throws.
  execFileSync(process.execPath, ['-e', 'require("sherpa-onnx-node").OfflineRecognizer.createAsync'], {
    cwd: join(place, 'speech'),
  });
  await app.quit();

  const licences = await readFile(join(place, 'licences.txt'), 'utf8');
  // Each name has to begin a line and be followed by a space and a digit, so react is not
  // satisfied by an entry for react-dom.
  for (const name of [
    'react',
    'espeak-ng',
    'koffi',
    'sherpa-onnx-node',
    'lindera-wasm-nodejs-ipadic',
    '@fontsource-variable/inter',
    // What others are made with or hold inside.
    'tailwindcss',
    'imsc',
    '@svta/cml-utils',
    'lit',
  ])
    expect(licences).toMatch(new RegExp(`^${name} \\d`, 'm'));
  expect(licences).toMatch(/^IPADIC \(NAIST-2003\)\n\nCopyright/m);
  expect(licences).toMatch(/^onnxruntime \(MIT\)\n\nCopyright/m);
  // Without the m flag this has to be the very start of the file, while the two above may stand at
  // the start of any line.
  expect(licences).toMatch(/^Ondrelle .* \(AGPL-3\.0-only\)\n\nGNU AFFERO GENERAL PUBLIC LICENSE/);
  // What has to be passed on with its sources tells where they are.
  for (const program of ['espeak-ng', 'LAME'])
    expect(licences).toMatch(new RegExp(`^${program} \\d.*\n(?:.+\n)?Built from the sources of .+, https:`, 'm'));
});
