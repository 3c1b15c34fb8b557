import { execFile } from 'node:child_process';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { describeSpeaker } from '#speech/speech/speaker.ts';
import { readSamples, readWav } from '#speech/sound/wav.ts';
import { makeFilm } from '#tests/support/film.ts';
import { savedAs } from '#tests/support/recording.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';

const run = promisify(execFile);

async function profile(speech: Speech, instruct: string) {
  const form = formOf({ name: instruct, kind: 'design', instruct, seed: '1' });
  return ((await (await speech.post('/profiles', form)).json()) as { id: string }).id;
}

/** The sound of a film, and what kinds of tracks it has. */
async function look(speech: Speech, address: string) {
  const film = join(speech.dataDir, 'seen.mp4');
  await writeFile(film, Buffer.from(await (await speech.fetch(address)).arrayBuffer()));
  const { stdout } = await run('ffprobe', [
    '-v',
    'error',
    '-show_entries',
    'stream=codec_type',
    '-of',
    'csv=p=0',
    film,
  ]);
  await run('ffmpeg', ['-v', 'error', '-i', film, '-ac', '1', '-ar', '24000', `${film}.wav`, '-y']);
  const sound = await readFile(`${film}.wav`);
  const wav = readWav(sound)!;
  return {
    kinds: stdout.trim().split('\n'),
    samples: readSamples(sound.subarray(wav.start, wav.start + wav.length), wav),
  };
}

const hum = (samples: Float32Array, from: number, to: number) => {
  const part = samples.subarray(from * 24_000, to * 24_000);
  return Math.sqrt(part.reduce((sum, sample) => sum + sample * sample, 0) / part.length);
};

test('whoever speaks in a film gets the chosen voice, at the same moments and before the same background', async () => {
  const speech = await startSpeech();
  const { film, said, seconds } = await makeFilm(speech, [
    ['Ada', 'Nobody has ever heard these words before.'],
    ['Ada', 'Not a single one of them, I promise.'],
  ]);
  const id = await profile(speech, 'elderly male, low pitch');
  const audio = new File([film], 'Winter.mp4');
  const answer = await speech.post('/convert', formOf({ audio, profile_id: id, match_duration: '1' }));
  const made = (await answer.json()) as { video_url: string; notes: string[]; id: string };
  expect(made).toMatchObject({ notes: [], video_url: expect.stringMatching(/\.mp4$/) as string });

  const { kinds, samples } = await look(speech, made.video_url);
  expect(kinds).toEqual(['video', 'audio']);
  expect(samples.length / 24_000).toBeCloseTo(seconds, 0);
  const { hertz, longTract } = describeSpeaker(samples, 24_000);
  expect(hertz).toBeGreaterThan(75);
  expect(hertz).toBeLessThan(130);
  expect(longTract).toBe(true);
  for (const { start, end } of said) {
    expect(hum(samples, start + 0.2, end - 0.2)).toBeGreaterThan(0.03);
    expect(hum(samples, end + 0.15, end + 0.35)).toBeCloseTo(0.007, 2);
  }
  const [kept] = (await (await speech.fetch('/history')).json()) as object[];
  expect(kept).toMatchObject({ id: made.id, source_name: 'Winter.mp4', video_path: `${made.id}.mp4` });
  await speech.fetch(`/history/${made.id}`, { method: 'DELETE' });
  expect((await readdir(join(speech.dataDir, 'outputs'))).filter((name) => name.startsWith(made.id))).toEqual([]);
});

test('a dull voice is speech as well', async () => {
  const speech = await startSpeech();
  const text = 'Nobody has ever heard these words before.';
  const take = await speech.post('/generate', formOf({ text, preset_voice: 'Clara', num_step: '1', seed: '1' }));
  const audio = await savedAs('clara.mp3', await take.bytes());
  const fields = { audio, profile_id: 'demo0001', keep_delivery: '1' };
  expect((await speech.post('/convert', formOf(fields))).status).toBe(200);
});

test('says why a recording can’t be converted, and leaves nothing behind', async () => {
  const speech = await startSpeech();
  const id = await profile(speech, 'male');
  const before = await readdir(join(speech.dataDir, 'outputs'));
  const silent = join(speech.dataDir, 'silent.mp4');
  await run('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'testsrc=s=64x64:r=5:d=1', silent]);
  const refusal = async (audio: Blob, fields = {}) => {
    const answer = await speech.post('/convert', formOf({ audio, profile_id: id, ...fields }));
    return { status: answer.status, ...((await answer.json()) as object) };
  };
  expect(await refusal(new Blob([await readFile(silent)]))).toMatchObject({
    status: 422,
    docs_topic: 'NO_AUDIO_TRACK',
  });
  expect(await refusal(new Blob(['no sound']))).toMatchObject({ status: 422, docs_topic: 'INVALID_MEDIA_FILE' });
  const conditions = { routing: { status: 'unavailable', reason: 'No card' } };
  await speech.post('/control', { conditions }, 'PUT');
  expect(await refusal(new Blob([await readFile(silent)]), { keep_delivery: '1' })).toMatchObject({
    status: 409,
    detail: { error: 'voice_conversion_engine_missing' },
  });
  expect(await readdir(join(speech.dataDir, 'outputs'))).toEqual(before);
});
