/*
 * Runs real speech backends on temporary data folders, ends, damages or moves things between or
 * during runs, and checks over HTTP and on disk what has survived. State passes from one process
 * to the next through `dataDir` alone. Where a test edits files by hand for the next start, it
 * first stops the process, so that nothing still running writes over the edit. Ends are read from
 * `ended`, which gives the exit code, and refusals from the answer or the process output.
 */
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rename, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { FOLDER_SHARED, FOLDER_TAKEN } from '#node/files/folder-holder.ts';
import { SHERPA_TINY } from '#shared/utils/models-and-engines.ts';
import { install, startWithHub } from '#tests/support/installs.ts';
import { formOf, launchSpeech, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

/**
 * Answers and list entries are cast to this without a check, so at run time `name` can hold
 * something else, as the number 7 written below does.
 */
interface Named {
  id: string;
  name?: string;
}

test('everything kept is there after a restart, also after a sudden end', async () => {
  const { speech: before } = await startWithHub();
  const take = await before.post('/generate', formOf({ text: 'Remember me.', profile_id: 'demo0001' }));
  const id = take.headers.get('x-audio-id') ?? '';
  await before.post(`/history/${id}/starred`, { starred: true }, 'PUT');
  const { id: voice } = (await (
    await before.post('/profiles', formOf({ name: 'Nora', ref_audio: await take.blob() }))
  ).json()) as Named;
  const own = await before.post('/generate', formOf({ text: 'Keep me.', profile_id: voice }));
  const kept = own.headers.get('x-audio-id') ?? '';
  await before.post(`/profiles/${voice}/lock`, formOf({ history_id: kept }));
  // Leaves one take in the history for the comparison after the restart, while the voice loses the
  // take it was locked to.
  await before.fetch(`/history/${kept}`, { method: 'DELETE' });
  await install(before);
  await before.post('/engines/diarisation/select', { engine_id: 'built-in' });
  // The process to ask is a parameter, so the same reading serves before the kill and after the
  // restart.
  const installed = async (speech = before) =>
    (await speech.json<{ models: { repo_id: string; installed: boolean }[] }>('/models')).models
      .filter((model) => model.installed)
      .map(({ repo_id }) => repo_id);
  await expect.poll(() => installed()).toContain(SHERPA_TINY);
  // SIGKILL can't be caught, so no handler gets to save anything on the way out: what the next
  // start finds was already on disk. Waiting for `ended` keeps the two processes from overlapping
  // on one folder.
  before.process.kill('SIGKILL');
  await before.ended;

  const after = await startSpeech({ dataDir: before.dataDir });
  // A record exists because the process was killed. After an orderly `stop()` the same route
  // answers with `record: null`, which the next test checks.
  expect(await after.json('/system/last-run-crash')).toMatchObject({ record: { version: expect.any(String) } });
  expect(await after.json('/history')).toEqual([expect.objectContaining({ id, text: 'Remember me.', starred: true })]);
  expect((await after.fetch(`/audio/${id}.wav`)).status).toBe(200);
  const voices = await after.json<Named[]>('/profiles');
  expect(voices.map(({ name }) => name)).toEqual(['Nora', 'Demo voice']);
  expect(await installed(after)).toContain(SHERPA_TINY);
  expect(await after.json('/engines/diarisation')).toMatchObject({ active: 'built-in' });

  // The voice was locked to a take and outlives it.
  expect((await after.fetch(`/profiles/${voice}/audio`)).status).toBe(200);
  await after.fetch(`/history/${id}`, { method: 'DELETE' });
  // Compares names by prefix, so a file of any extension that belongs to the deleted take would
  // show up here.
  expect((await readdir(join(after.dataDir, 'outputs'))).filter((name) => name.startsWith(id))).toEqual([]);
});

test('a file it cannot read is set aside, not overwritten', async () => {
  const before = await startSpeech();
  await before.post('/generate', formOf({ text: 'First.' }));
  await before.stop();
  const folder = join(before.dataDir, 'outputs');
  // Ends in the middle of a string, so the file as a whole can't be parsed and no entry can be
  // saved from it.
  await writeFile(join(folder, 'takes.json'), '[{"id": "half');
  const after = await startSpeech({ dataDir: before.dataDir });
  expect(await after.json('/system/last-run-crash')).toMatchObject({ record: null });
  const list = await after.fetch('/history');
  // The empty list alone would look like a new installation; the header is what tells the caller
  // that something was set aside.
  expect([list.headers.get('x-ondrelle-set-aside'), await list.json()]).toEqual(['1', []]);
  expect((await after.fetch('/profiles')).headers.has('x-ondrelle-set-aside')).toBe(false);
  const aside = (await readdir(folder)).find((name) => name.startsWith('takes.json.unreadable'));
  // The set-aside name is found by its prefix because more may follow it. If there is none,
  // 'missing' makes the read fail instead of passing.
  expect(await readFile(join(folder, aside ?? 'missing'), 'utf8')).toBe('[{"id": "half');
});

test('a damaged entry costs only itself, and whatever was lost is told', async () => {
  const before = await startSpeech();
  const { id } = (await (await before.post('/profiles', formOf({ name: 'Nora', instruct: 'female' }))).json()) as Named;
  await before.stop();
  const voices = join(before.dataDir, 'voices');
  const list = JSON.parse(await readFile(join(voices, 'voices.json'), 'utf8')) as Named[];
  // What nothing depends on doesn't cost even its entry.
  const marked = list.map((voice) => (voice.id === id ? { ...voice, consent_recorded_at: '' } : { ...voice, name: 7 }));
  // Gives three kinds of entry: a null, Nora with an empty consent time, and each other voice with
  // a number for its name. Only Nora is expected back, since the empty time is no reason to drop
  // her.
  const damaged = JSON.stringify([null, ...marked]);
  await writeFile(join(voices, 'voices.json'), damaged);
  // No entry names this clip. It has to stay, because the entry that did name it may be among
  // those that were lost.
  await writeFile(join(voices, '0123abcd-clip-0123abcd.wav'), 'of a voice that was lost');
  // A lone bracket is broken JSON in each of these files. The folders are made first, since a
  // fresh data folder may not have them yet.
  for (const name of ['prefs.json', 'secrets.json', 'calls/calls.json', 'pronunciation/words.json']) {
    await mkdir(dirname(join(before.dataDir, name)), { recursive: true });
    await writeFile(join(before.dataDir, name), '[');
  }
  // The second round starts on what the first one left. It must give the same header and the same
  // notices, so one restart doesn't silence the news of a loss.
  for (const _ of ['the first start', 'the next']) {
    const after = await startSpeech({ dataDir: before.dataDir });
    const answer = await after.fetch('/profiles');
    expect([answer.headers.get('x-ondrelle-set-aside'), await answer.json()]).toMatchObject(['1', [{ name: 'Nora' }]]);
    const { notifications } = await after.json<{ notifications: { id: string; message: string }[] }>(
      '/system/notifications',
    );
    const told = notifications.filter(({ id: note }) => note.startsWith('damaged-')).map(({ message }) => message);
    // Exactly three notices, in this order. The lookaheads let the three names in the first one
    // come in any sequence after the colon, but all within that one message.
    expect(told).toEqual([
      expect.stringMatching(/: (?=.*\bsaved voices\b)(?=.*\bcalls\b)(?=.*\bpronunciations\b)/),
      expect.stringContaining('Chosen engines'),
      expect.stringContaining('Saved keys'),
    ]);
    await after.stop();
  }
  // With nothing found, the empty name makes the path the folder itself, and reading a folder as a
  // file fails the test.
  const aside = (await readdir(voices)).find((name) => name.startsWith('voices.json.unreadable')) ?? '';
  expect(await readFile(join(voices, aside), 'utf8')).toBe(damaged);
  expect(await readdir(voices)).toContain('0123abcd-clip-0123abcd.wav');
});

test('a change that cannot be written has not happened, and the next one can', async () => {
  const speech = await startSpeech();
  const { id } = (await (await speech.post('/profiles', formOf({ name: 'Nora', instruct: 'female' }))).json()) as Named;
  const nameIt = (name: string) => speech.post(`/profiles/${id}`, { name }, 'PUT');
  const folder = join(speech.dataDir, 'voices');
  await rename(folder, `${folder}-away`);
  // A plain file where the folder was makes writes below that path fail, without depending on the
  // permissions of whoever runs the tests.
  await writeFile(folder, '');
  expect((await nameIt('Mara')).status).toBe(500);
  expect((await speech.fetch(`/profiles/${id}`, { method: 'DELETE' })).status).toBe(500);
  // Asked of the same process, so the failed rename and the failed deletion have left no trace in
  // what it serves either.
  expect(await speech.json('/profiles')).toMatchObject([{ name: 'Nora' }, { name: 'Demo voice' }]);
  await rm(folder);
  await rename(`${folder}-away`, folder);
  expect(await (await nameIt('Mara')).json()).toMatchObject({ id, name: 'Mara' });
});

test('a data folder that has gone is not begun anew, and all is well once it is back', async () => {
  const speech = await startSpeech();
  const add = (name: string) => speech.post('/profiles', formOf({ name, instruct: 'female' }));
  // The folder goes while the process is running, so the refusal comes from the save itself and
  // not from a start.
  await rename(speech.dataDir, `${speech.dataDir}-away`);
  expect(await (await add('Nora')).json()).toEqual({ detail: `${speech.dataDir} is not there.` });
  // A folder made anew here would take the place of the real one and hide that the data is
  // elsewhere.
  expect(existsSync(speech.dataDir)).toBe(false);
  await rename(`${speech.dataDir}-away`, speech.dataDir);
  expect((await add('Mara')).status).toBe(200);
  // Nora is missing on purpose: the refused addition isn't kept in memory and written later.
  expect(await speech.json('/profiles')).toMatchObject([{ name: 'Mara' }, { name: 'Demo voice' }]);
});

test('recordings and orders that an older list from a backup doesn’t name stay', async () => {
  const { dataDir, ...before } = await startSpeech();
  await before.stop();
  const newer = ['voices/0a1b2c3d-clip-4e5f6071.wav', 'narration/orders/6ed5a1b4-95a5-4f3b-8d9a-2f1c7a3f9e10.json'];
  await mkdir(join(dataDir, 'narration/orders'), { recursive: true });
  for (const name of newer) await writeFile(join(dataDir, name), '{}');
  // The order file above is named nowhere in this empty list, just as the clip is named by no
  // voice. A cleanup at the start that trusted the lists would delete both.
  await writeFile(join(dataDir, 'narration/unfinished.json'), '[]');
  await (await startSpeech({ dataDir })).stop();
  expect(newer.filter((name) => existsSync(join(dataDir, name)))).toEqual(newer);
});

test('an upload that finds no place on the disk fails alone, and the caller hears of it', async () => {
  const speech = await startSpeech();
  // Without `end` the whole body is sent; with -200 the last 200 bytes are cut off, and with them
  // the closing boundary of the form. `Response` is used only to turn the form into bytes, so its
  // content type, which holds the boundary, has to be sent along.
  const upload = async (end?: number) => {
    const form = new Response(formOf({ name: 'Nora', ref_audio: new Blob([new Uint8Array(20 * 2 ** 20)]) }));
    const type = form.headers.get('content-type') ?? '';
    const body = Buffer.from(await form.arrayBuffer()).subarray(0, end);
    return (await speech.fetch('/profiles', { method: 'POST', body, headers: { 'content-type': type } })).status;
  };
  const scratch = join(speech.dataDir, 'scratch');
  await writeFile(scratch, '');
  // The second upload shows that the first failure didn't take the process down.
  expect([await upload(), await upload()]).toEqual([500, 500]);
  await rm(scratch);
  expect(await upload(-200)).toBe(422);
  // Polled because the partial upload may be removed after the answer is sent. It also needs the
  // folder to exist again, after the plain file in its place was deleted.
  await expect.poll(() => readdir(scratch)).toEqual([]);
});

test('a data folder has one service at a time, and the next one waits for one that is ending', async () => {
  const { dataDir, ...first } = await startSpeech();
  const second = await launchSpeech({ dataDir });
  expect(await second.ended).toBe(FOLDER_SHARED);
  expect(second.output()).toContain("failed during 'opening the data folder': Another speech backend is using it");
  // Without the m flag, the pattern allows one line in the whole file. The refused process has
  // therefore written nothing into the log of the one that holds the folder.
  expect(await readFile(join(dataDir, 'kestrane.log'), 'utf8')).toMatch(/^.*Listening.*\n$/);

  const third = await launchSpeech({ dataDir });
  // The first process may end only after this message; otherwise the third could find the folder
  // free and never have to wait.
  await expect.poll(() => third.output()).toContain('Waiting for another speech backend to end');
  first.process.kill();
  await expect.poll(() => third.output()).toContain('listens on');
});

test('a data folder is used on one computer at a time, until that one has been silent for long', async () => {
  const { dataDir, ...first } = await startSpeech();
  const note = join(dataDir, 'in-use.json');
  // Keeps the other fields of the note and changes only whose it is, so it looks as if another
  // computer had written it just now.
  const elsewhere = async () => {
    const own = JSON.parse(await readFile(note, 'utf8')) as object;
    await writeFile(note, JSON.stringify({ ...own, machine: 'another', computer: 'studio-2' }));
  };
  // Somebody went on there while this one slept.
  await elsewhere();
  expect(await first.ended).toBe(FOLDER_TAKEN);
  const second = await launchSpeech({ dataDir });
  expect(await second.ended).toBe(FOLDER_TAKEN);
  expect(second.output()).toContain('The computer “studio-2” is using it');
  // Sets the file time back to 1970 while the note still names the other computer, so the start
  // that follows succeeds because of the age alone.
  await utimes(note, 0, 0);
  const third = await startSpeech({ dataDir });
  await third.stop();
  // It has ended in good order.
  await elsewhere();
  // The note is fresh and names another computer, so age can't let this start through. What does
  // is the orderly end that `stop()` recorded and `elsewhere` carried over.
  await startSpeech({ dataDir });
});

test('where a start could not write who works in the data folder, the first thing that is saved does', async () => {
  const dataDir = await mkdtemp(join(tmpdir(), 'ondrelle-speech-'));
  const note = join(dataDir, 'in-use.json');
  // A folder at the path of the note makes writing it fail, and the start has to go on regardless.
  await mkdir(note);
  const speech = await startSpeech({ dataDir });
  await rm(note, { recursive: true });
  expect((await speech.post('/profiles', formOf({ name: 'Nora', instruct: 'female' }))).status).toBe(200);
  const own = JSON.parse(await readFile(note, 'utf8')) as object;
  // Read after the first save, which must have written the note that the start could not.
  expect(own).toMatchObject({ ended: false });
  await writeFile(note, JSON.stringify({ ...own, machine: 'another', computer: 'studio-2' }));
  // The note now names another computer, so this save is refused and the process ends, instead of
  // two computers writing into one folder.
  const refused = await speech.post('/profiles', formOf({ name: 'Ida', instruct: 'female' }));
  expect(await refused.json()).toEqual({ detail: 'Your Ondrelle folder holds other data now' });
  expect(await speech.ended).toBe(FOLDER_TAKEN);
});
