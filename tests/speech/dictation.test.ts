import { once } from 'node:events';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { findModel } from '#speech/models/catalogue.ts';
import { writePunctuation } from '#speech/studio/refine-words.ts';
import { SHERPA_TINY, WHISPER_BASE } from '#shared/utils/models-and-engines.ts';
import { resample } from '#shared/utils/resample.ts';
import { readSamples, readWav, writeSamples } from '#speech/sound/wav.ts';
import { formOf, startSpeech, type Speech } from '#tests/support/speech.ts';
import { layToyModel, sayTones } from '#tests/support/toy-listeners.ts';
import { startWayStation } from '#tests/support/way-station.ts';

const RATE = 16_000;

interface Message {
  type: string;
  text?: string;
  final_kind?: string;
  model_silent?: boolean;
  start?: number;
  end?: number;
}

/** What a microphone would send of a new take. */
async function say(speech: Speech, text: string) {
  const answer = await speech.post('/generate', formOf({ text }));
  const file = new Uint8Array(await answer.arrayBuffer());
  const wav = readWav(file)!;
  const samples = readSamples(Buffer.from(file.subarray(wav.start, wav.start + wav.length)), wav);
  return writeSamples(resample(samples, wav.sampleRate, RATE), 16);
}
const silence = (seconds: number) => Buffer.alloc(Math.round(seconds * RATE) * 2);

async function dial(speech: Speech) {
  const socket = new WebSocket(`${speech.url.replace('http', 'ws')}/ws/transcribe?pcm=1&sr=${RATE}`);
  const heard: Message[] = [];
  socket.on('message', (data: Buffer) => heard.push(JSON.parse(data.toString()) as Message));
  await once(socket, 'open');
  return { socket, heard };
}

/** Speaks as fast as a person does, so that words come while one speaks. */
async function dictate(speech: Speech, sound: Buffer, speed = 1) {
  const { socket, heard } = await dial(speech);
  const frame = 640;
  const began = performance.now();
  for (let at = 0; at < sound.length; at += frame) {
    socket.send(sound.subarray(at, at + frame));
    const early = at / (2 * RATE) / speed - (performance.now() - began) / 1000;
    if (early > 0.02) await sleep(early * 1000);
  }
  socket.send('EOF');
  await expect.poll(() => heard.at(-1)?.final_kind).toBe('summary');
  socket.close();
  return heard;
}

test('words come while one speaks, settle after a pause, and the end has all of them', async () => {
  const speech = await startSpeech();
  const sentences = ['Dear Ines, the proofs arrived this morning.', 'ستقرر اللجنة الميزانية يوم الثلاثاء القادم.'];
  const takes = [];
  for (const sentence of sentences) takes.push(await say(speech, sentence));
  const heard = await dictate(speech, Buffer.concat([silence(1), takes[0]!, silence(1.5), takes[1]!]));
  const utterances = heard.filter(({ final_kind }) => final_kind === 'utterance').map(({ text }) => text);
  expect(utterances).toEqual(sentences);
  expect(heard.at(-1)).toMatchObject({ text: sentences.join(' ') });
  expect(heard.at(-1)).not.toHaveProperty('model_silent');
  const partials = heard.filter(({ type, text }) => type === 'partial' && text).map(({ text }) => text!);
  // How many depends on how busy the machine is.
  expect(partials).not.toEqual([]);
  for (const partial of partials) expect(sentences.some((sentence) => sentence.startsWith(partial))).toBe(true);
});

test('unknown words are never made up, and silence is no speech', async () => {
  const speech = await startSpeech();
  const unknown = await say(speech, 'Nobody here has ever heard these words before.');
  await speech.fetch('/history', { method: 'DELETE' });
  const known = await say(speech, 'Something else is known.');
  const nothing = { text: '', model_silent: true };
  expect((await dictate(speech, unknown, 4)).at(-1)).toMatchObject(nothing);
  const partly = await dictate(speech, Buffer.concat([silence(1), unknown, silence(1.5), known]));
  expect(partly.at(-1)).toMatchObject({ text: 'Something else is known.' });
  expect(partly.at(-1)).not.toHaveProperty('model_silent');
  const missed = partly.find(({ type }) => type === 'missed')!;
  expect(missed.start).toBeCloseTo(1, 0);
  expect(missed.end).toBeLessThan(1.5 + unknown.length / 2 / RATE);
  const quiet = (await dictate(speech, silence(2), 4)).at(-1);
  expect(quiet).toMatchObject({ text: '' });
  expect(quiet).not.toHaveProperty('model_silent');
  const log = async () => await (await speech.fetch('/system/logs')).text();
  await expect.poll(log).toMatch(/0 of 1 sentences[^]*1 of 2 sentences[^]*2\.0 s heard, 0 of 0 sentences/);
});

test('spoken punctuation is written where it was asked for, in English alone', async () => {
  expect(writePunctuation('Dear Ines comma new line how are you question mark I am well period')).toBe(
    'Dear Ines,\nHow are you? I am well.',
  );
  expect(writePunctuation('Das Komma und der Punkt stehen hier')).toBe('Das Komma und der Punkt stehen hier');
  const speech = await startSpeech();
  const path = '/api/settings/dictation-refinement';
  expect(await speech.json(path)).toMatchObject({ auto: false, spoken_punctuation: false, llm_ready: false });
  await speech.post(path, { spoken_punctuation: true, auto: true }, 'PUT');
  const said = 'We meet at noon comma not at one period';
  const heard = await dictate(speech, await say(speech, said), 4);
  expect(heard.at(-1)?.text).toBe('We meet at noon, not at one.');
  expect(await speech.json(path)).toMatchObject({ auto: true, spoken_punctuation: true, smart_cleanup: true });
});

test('names are written as they were listed, and the model chosen for dictation writes it down once it is there', async () => {
  const speech = await startSpeech();
  const said = 'We thank ines and the kobold of san marco';
  const sound = await say(speech, said);
  const heard = async () => (await dictate(speech, sound, 4)).at(-1)?.text;
  await speech.post('/dictation/prefs', { prompt: 'Ines, San Marco\nBold' });
  expect(await heard()).toBe('We thank Ines and the kobold of San Marco');

  await speech.post('/dictation/prefs', { model_id: 'whisper-tiny', prompt: '' });
  expect(await speech.json('/dictation/readiness')).toEqual({ ready: false });
  expect(await heard()).toBe(said);
  await layToyModel(speech.dataDir, SHERPA_TINY);
  expect(await speech.json('/dictation/readiness')).toEqual({ ready: true });
  const tones = writeSamples(sayTones(['one', 'three', undefined, 'two']).samples, 16);
  expect((await dictate(speech, tones, 4)).at(-1)?.text).toBe('one three two');

  const { files } = findModel(SHERPA_TINY)!.listener!;
  await writeFile(join(speech.dataDir, 'models', SHERPA_TINY, files['encoder']!), 'Nothing but text');
  const damaged_model = expect.stringContaining('Whisper');
  expect((await dictate(speech, sound, 4)).at(-1)).toMatchObject({ text: said, damaged_model });
  expect(await speech.json('/dictation/readiness')).toEqual({ ready: true, damaged_model });
});

test('one model that serves dictation and recordings stands in the list once, as the chosen one', async () => {
  const speech = await startSpeech();
  await layToyModel(speech.dataDir, SHERPA_TINY);
  const { models } = (await speech.json('/dictation/models')) as { models: { id: string; label: string }[] };
  expect(models.filter(({ label }) => label === 'Whisper Tiny')).toMatchObject([{ id: 'whisper-tiny' }]);
  const read = () => speech.json('/dictation/prefs');
  expect(await read()).toMatchObject({ model_id: 'whisper-tiny' });
  // Nobody has chosen it: the first one for recordings takes over.
  const changes = [{ enabled: true }, { mode: 'hold' }, { prompt: 'Ines' }];
  await Promise.all(changes.map((change) => speech.post('/dictation/prefs', change)));
  await layToyModel(speech.dataDir, WHISPER_BASE);
  expect(await read()).toEqual({ model_id: 'built-in-listener', enabled: true, mode: 'hold', prompt: 'Ines' });
});

test('a language model that doesn’t answer keeps no word of a dictation back for long', async () => {
  const speech = await startSpeech();
  let silent = false;
  const model = await startWayStation(() =>
    silent ? new Promise(() => {}) : { json: { choices: [{ message: { content: 'ready' } }] } },
  );
  const provider = '/api/settings/llm-providers/local-server';
  await speech.post(provider, { base_url: `${model.url}/v1`, model: 'small' }, 'PUT');
  await speech.post(`${provider}/connect`, {});
  await speech.post('/api/settings/dictation-refinement', { auto: true }, 'PUT');
  const sentences = ['The ferry leaves at six.', 'Bring the blue crates.', 'Nobody waits on the pier.'];
  const takes = [];
  for (const sentence of sentences) takes.push(await say(speech, sentence), silence(1.5));
  silent = true;
  const asked = model.passed.length;
  const began = performance.now();
  const heard = await dictate(speech, Buffer.concat(takes), 4);
  expect(heard.at(-1)?.text).toBe(sentences.join(' '));
  // One try, of which the page waits for the end.
  expect(model.passed).toHaveLength(asked + 1);
  expect(performance.now() - began).toBeLessThan(15_000);

  // Whoever leaves meanwhile takes nobody else along.
  const { socket } = await dial(speech);
  socket.send(Buffer.concat(takes.slice(0, 2)));
  await expect.poll(() => model.passed.length).toBe(asked + 2);
  socket.close();
  await once(socket, 'close');
  await sleep(200);
  expect(await speech.json('/health')).toMatchObject({ status: 'ok' });
});

test('where nothing understands speech, a dictation says so, and the rest goes on', async () => {
  const speech = await startSpeech({ conditions: { listener: null } });
  const { heard } = await dial(speech);
  await expect.poll(() => heard.at(-1)).toMatchObject({ type: 'error', detail: { error: 'asr_model_missing' } });
  expect(await speech.json('/health')).toMatchObject({ status: 'ok' });
});
