import { appendFile, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { Journal } from '#speech/state/journal.ts';
import { startSpeech } from '#tests/support/speech.ts';

const TOKEN = `hf_${'aB3'.repeat(11)}`;

test('a diagnostic bundle tells how the service is and how it ended, and nothing of its owner', async () => {
  const env = {
    USER: 'quill',
    HOME: '/home/quill',
    HTTPS_PROXY: 'http://quill:op3nsesame@127.0.0.1:9',
    HF_TOKEN: TOKEN,
  };
  const first = await startSpeech({ env });
  const log = join(first.dataDir, 'kestrane.log');
  await appendFile(
    log,
    `Lost /home/quill/a.wav on quill-pc of ada@quill.example, ${TOKEN}\nsaved interview_quill.wav\n{"password": "5ecret 5"}\n`,
  );
  first.process.kill('SIGKILL');
  await first.ended;
  await writeFile(join(first.dataDir, 'outputs/takes.json'), '{}');
  const errors = join(first.dataDir, 'errors.json');
  const failure = { at: '2027-01-02', version: '1.0.0', detail: 'Not typed into quill-writer' };
  await writeFile(errors, JSON.stringify([failure]));
  const deliveries = join(first.dataDir, 'deliveries.json');
  await writeFile(deliveries, JSON.stringify([{ at: '2027-01-02', count: 3, way: 'typed', window: 'letter Letter' }]));
  const journals = { ONDRELLE_ERROR_JOURNAL: errors, ONDRELLE_DELIVERY_JOURNAL: deliveries };
  const speech = await startSpeech({ env: { ...env, ...journals }, dataDir: first.dataDir });
  await speech.post('/system/set-env', { key: 'DEEPL_API_KEY', value: '5ecret-5ecret' });
  await appendFile(log, 'translator refused 5ecret-5ecret\n');

  const answer = await speech.post('/system/diagnostic-bundle?network=false', {});
  const { filename, path } = (await answer.json()) as Record<string, string>;
  expect(path).toMatch(new RegExp(`${filename}$`));
  expect((await stat(path!)).mode & 0o077).toBe(0);
  const text = await readFile(path!, 'utf8');
  expect(text).toMatch(/^Ondrelle diagnostics - v[\d.]+ on linux\n\n\[/);
  expect(text).toMatch(/== Last crash ==[^]*Lost ~\/a\.wav[^]*== Log ==[^]*Lost ~\/a\.wav/);
  expect(text).toMatch(/== Failures of the application ==\n2027-01-02 1\.0\.0 Not typed into \S+writer/);
  expect(text).toContain('== Where dictated words went ==\n2027-01-02 3 typed letter Letter\n');
  expect(text).toMatch(/== Engines ==[^]*dictation: off\n/);
  expect(text).toMatch(/== Damaged files that were set aside ==\n\S+ .*takes/);
  expect(text).toContain('HF_TOKEN');
  expect(text).not.toMatch(/quill|hf_a|op3n|5ecret/i);
});

test('the log tells the cause of a failure by its code, and names nobody’s work', async () => {
  const speech = await startSpeech();
  const url = 'http://127.0.0.1:9/Scheidung Meier.mp4';
  await speech.post('/dub/ingest-url', { url, job_id: 'film' });
  const log = () => readFile(join(speech.dataDir, 'kestrane.log'), 'utf8');
  await expect.poll(log).toMatch(/failed after .*: 502 The address cannot be reached: \{\{reason\}\} \(ECONNREFUSED\)/);
  expect(await log()).not.toContain('Meier');

  const journal = new Journal(speech.dataDir);
  journal.write("EXDEV: not permitted, rename '/tmp/books.json' -> '/data/books/The Meiers' divorce.m4b'\n    at x");
  expect(journal.lastLines(2)[0]).toMatch(/rename '\/tmp\/books.json' -> '\/data\/books\/….m4b'\n$/);
});

test('the last lines of a log are whole, however long it and they are', async () => {
  const { dataDir } = await startSpeech();
  const journal = new Journal(dataDir);
  journal.clear();
  expect(journal.lastLines(3)).toEqual([]);
  const lines = Array.from({ length: 300 }, (_, line) => `${line} ${'é'.repeat(line * 3)}\n`);
  await appendFile(journal.path, lines.join(''));
  for (const count of [1, 100, 299, 300, 400]) expect(journal.lastLines(count)).toEqual(lines.slice(-count));
  await appendFile(journal.path, 'torn');
  expect(journal.lastLines(2)).toEqual([lines.at(-1), 'torn']);
});
