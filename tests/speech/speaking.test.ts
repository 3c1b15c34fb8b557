/*
 * Tests how speech is made and heard, mostly through the HTTP and socket interfaces of a server
 * that such a test starts for itself. Takes are generated, decoded into samples and compared by
 * length, loudness, pitch or course, or they are handed back as reference clips, uploads and
 * dictation. Several tests depend on the server's history: the words of an earlier take can be
 * found again from its sound, and deleting the history makes the same recording one with unknown
 * words.
 */
import { writeMp3Notes } from '#speech/sound/mp3-notes.ts';
import { commonCode, languageOf } from '#speech/speech/languages.ts';
import { courseOf } from '#speech/hearing/likeness.ts';
import { likeness } from '#tests/support/likeness.ts';
import { resample } from '#shared/utils/resample.ts';
import { pitchOf } from '#speech/sound/sound.ts';
import { designVoice } from '#speech/speech/designed-voice.ts';
import { TEXT_NOTE } from '#speech/sound/take-notes.ts';
import { writeVoice } from '#speech/speech/voice.ts';
import { formatOf, readSamples, readWav, wavFrame, writeSamples } from '#speech/sound/wav.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { once } from 'node:events';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';

/**
 * Speaks through /generate and returns the raw file beside its decoded samples. Sending the file
 * back keeps its notes, while the samples alone carry nothing but sound.
 */
async function take(speech: Speech, fields: Record<string, string | Blob>) {
  const answer = await speech.post('/generate', formOf(fields));
  const file = new Uint8Array(await answer.arrayBuffer());
  // The first 300 bytes of the body serve as the message of this check, so a refusal shows its
  // reason in the test output instead of a bare status.
  expect(answer.status, new TextDecoder().decode(file.subarray(0, 300))).toBe(200);
  const wav = readWav(file);
  if (!wav) throw new Error('No WAV file');
  const samples = readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
  return { headers: answer.headers, file, wav, samples, seconds: samples.length / wav.sampleRate };
}

const loudness = (samples: Float32Array) =>
  Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);

/** Pace and pitch move a little with the seed. */
const sameSound = (a: Float32Array, b: Float32Array) =>
  likeness(courseOf(a, 24_000), courseOf(b, 24_000)) > 0.97 &&
  Math.abs(pitchOf(a, 24_000) / pitchOf(b, 24_000) - 1) < 0.03;

/** The same sound as another program would save it: another rate, no notes, silence in front. */
function savedElsewhere(samples: Float32Array, from: number) {
  const other = resample(samples, from, 44_100);
  // The array starts out as zeros, so 30,000 samples at 44,100 Hz put about 0.68 s of silence
  // before the voice.
  const late = new Float32Array(other.length + 30_000);
  late.set(other, 30_000);
  const data = writeSamples(late, 16);
  // No notes are passed to the frame, so whoever reads the file has only the sound to go by.
  const { header, tail } = wavFrame(formatOf(16, 44_100), data.length);
  return new Blob([header, data, tail]);
}

test('without a chosen language the text tells it, and the voice where the text leaves it open', () => {
  // The second argument is the language of the voice, which decides when the text does not.
  const heard = (text: string, usual: string) => languageOf('Auto', text, usual)?.name;
  expect(heard('こんにちは', 'English')).toBe('Japanese');
  expect(heard('Guten Abend und willkommen im Nachtzug', 'English')).toBe('German');
  expect(heard('Kapal itu tidak datang pada malam hari', 'English')).toBe('Indonesian');
  expect(heard('Chuyến phà cuối cùng không chạy vào Chủ nhật', 'English')).toBe('Vietnamese');
  expect(heard('Hôm nay trời đẹp', 'English')).toBe('Vietnamese');
  // One name with a foreign letter does not outweigh the English words around it.
  expect(heard('Łukasz waits outside', 'English')).toBe('English');
  expect(heard('Hallo', 'German')).toBe('German');
  expect(heard('Hola, amigos.', 'English')).toBe('Spanish');
  expect(heard('The harbour lies still.', 'German')).toBe('English');
  // Words such as "no", "do", "am" and "in" exist in other languages too, so short lines made of
  // them are easily mistaken.
  for (const line of ['Neither do I.', 'No.', 'No, no, no!', 'I am in.'])
    expect(heard(line, 'English')).toBe('English');
  expect(heard('Привіт', 'Auto')).toBe('Ukrainian');
  // Several languages share this script, so the voice settles it.
  expect(heard('سلام', 'Urdu')).toBe('Urdu');
  expect(heard('og det er', 'Danish')).toBe('Danish');
  expect(heard('你好，很高兴见到你', 'Russian')).toBe('Chinese');
  expect(heard('Καλημέρα σας', 'Russian')).toBe('Greek');
  // Kana tell Japanese even to a Chinese voice. The characters in 東京都 could be either language,
  // and there the voice decides.
  expect(heard('こんにちは、元気ですか', 'Chinese')).toBe('Japanese');
  // A quotation in another script loses against the sentence that contains it.
  expect(heard('Он сказал «こんにちは» и ушёл', 'Russian')).toBe('Russian');
  expect(heard('東京都', 'Japanese')).toBe('Japanese');
  // The same first word gave Ukrainian when the voice had no language. Kazakh also uses the letter
  // і, so a Kazakh voice keeps its own.
  expect(heard('Привіт, друже', 'Kazakh')).toBe('Kazakh');
  expect(heard('Он купил iPhone 15 Pro Max', 'Russian')).toBe('Russian');
  expect(heard('iPhone 15を買う', 'English')).toBe('Japanese');
  // Digits alone say nothing about a language, which leaves only the voice.
  expect(heard('12:30', 'Russian')).toBe('Russian');
  expect(heard('The α particle leaves the nucleus', 'English')).toBe('English');
  expect(heard('He said 你好 to me and went', 'English')).toBe('English');
  expect(heard('નમસ્તે', 'English')).toBe('Gujarati');
  expect(commonCode('Auto', '你好')).toBe('zh');
});

test('speaks what was written, in the format asked for', async () => {
  const speech = await startSpeech();
  const text = 'The harbour lies still before sunrise.';
  for (const [wav_bits, float] of [
    ['16', false],
    ['24', false],
    ['32', true],
  ] as const) {
    const { wav, headers, samples, seconds } = await take(speech, { text, wav_bits });
    expect(wav).toMatchObject({ sampleRate: 24_000, channels: 1, bits: Number(wav_bits), float });
    expect(loudness(samples)).toBeGreaterThan(0.03);
    // Two digits of precision allow the header to be off by less than 0.005 s from the samples.
    expect(Number(headers.get('x-audio-duration'))).toBeCloseTo(seconds, 2);
  }
  const slow = await take(speech, { text, speed: '0.7', preset_voice: 'Ada' });
  const fast = await take(speech, { text, speed: '1.5', preset_voice: 'Ada' });
  // Speeds of 0.7 and 1.5 would give a ratio of about 2.1 if length followed speed exactly; 1.5
  // leaves a margin.
  expect(slow.seconds).toBeGreaterThan(fast.seconds * 1.5);
  expect((await take(speech, { text, duration: '4.5' })).seconds).toBeCloseTo(4.5, 2);

  const { headers } = slow;
  const mp3 = await speech.fetch(`/audio/${headers.get('x-audio-id')}.mp3`);
  expect(mp3.headers.get('content-type')).toBe('audio/mpeg');
  const { length } = new Uint8Array(await mp3.arrayBuffer());
  // The MP3 is expected to take 16,000 bytes for each second, and the comparison allows half a
  // second either way for its notes and frames.
  expect(length / 16_000).toBeCloseTo(slow.seconds, 0);
  // Three formats, the slow, the fast and the 4.5 s take make six entries. Fetching the MP3 must
  // not add another.
  expect(await speech.json('/history')).toHaveLength(6);
});

test('a take that waits for another one isn’t called slow, and the log tells what each spent its time on', async () => {
  const speech = await startSpeech();
  const half = 'The train is late today, so please wait in the hall until it comes. '.repeat(2);
  const text = `${half}[pause 0.1s] ${half}`;
  // The time of the whole batch is the yardstick for the limits below, which keeps them
  // independent of how fast the machine is.
  const began = performance.now();
  // More than can be spoken at a time.
  const [one] = await Promise.all(Array.from({ length: 8 }, () => speech.post('/generate', formOf({ text }))));
  const all = (performance.now() - began) / 1000;
  const takes = await speech.json<{ generation_time: number }[]>('/history');
  const times = takes.map(({ generation_time }) => generation_time);
  // Were waiting counted, the last take would report nearly the whole batch. If all eight need 10
  // s together, no take may claim 8 s or more, and the log must show a wait of over 2 s.
  expect(Math.max(...times)).toBeLessThan(all * 0.8);
  expect(Math.min(...times)).toBeGreaterThan(0);
  const log = () => readFile(join(speech.dataDir, 'kestrane.log'), 'utf8');
  // The waiting time is the one captured group, so it is the second element of each match. The g
  // flag is needed because matchAll throws without it.
  const line =
    /Take \S+: [\d.]+ s preparing the voice, ([\d.]+) s waiting, [\d.]+ s loading the model, [\d.]+ s speaking/g;
  const waits = [...(await log()).matchAll(line)];
  expect(waits).toHaveLength(takes.length);
  expect(Math.max(...waits.map(([, seconds]) => Number(seconds)))).toBeGreaterThan(all * 0.2);
  // A reference clip gives the server a voice to prepare, so this take has to show time spent on
  // it.
  await speech.post('/generate', formOf({ text: 'Hello.', ref_audio: await one!.blob() }));
  // The lookahead turns down "0.0 " and lets 0.1 pass. The log is read as soon as the answer is
  // there, so the line must have been written by then.
  expect((await log()).trimEnd().split('\n').at(-1)).toMatch(/: (?!0.0 )[\d.]+ s preparing the voice/);
});

test('never calls half a take done', async () => {
  const speech = await startSpeech();
  const text = 'The harbour lies still before sunrise.';
  // Six words do not fit into 0.3 s, and the request has to be refused rather than answered with a
  // take that breaks off.
  expect((await speech.post('/generate', formOf({ text, duration: '0.3' }))).status).toBe(422);
  const plain = await take(speech, { text, seed: '1' });
  // Two control characters go between every two letters. With the same seed the length must match
  // exactly, so they may cost neither time nor words.
  const littered = await take(speech, { text: text.split('').join('\0\x01'), seed: '1' });
  expect(littered.seconds).toBe(plain.seconds);
});

test('a saved voice keeps its sound, and a clone of a take sounds like it', async () => {
  const speech = await startSpeech();
  const profile = async (fields: Record<string, string | Blob>) =>
    (await (await speech.post('/profiles', formOf(fields))).json()) as { id: string };
  const designed = await profile({ name: 'Nora', kind: 'design', instruct: 'female, high pitch', seed: '7' });
  const text = 'Every word counts.';
  const first = await take(speech, { text, profile_id: designed.id, seed: '1' });
  // Another seed for the take must not change who speaks: the voice belongs to the profile, which
  // has a seed of its own.
  const again = await take(speech, { text, profile_id: designed.id, seed: '99' });
  expect(sameSound(again.samples, first.samples)).toBe(true);

  const clone = await profile({ name: 'Nora again', ref_audio: new Blob([first.file]), ref_text: text });
  expect(sameSound((await take(speech, { text, profile_id: clone.id, seed: '1' })).samples, first.samples)).toBe(true);
  // The counter-check: with the same text and seed, another profile has to fail the comparison, or
  // its passing above would prove little.
  const other = await profile({ name: 'Otto', kind: 'design', instruct: 'male, very low pitch', seed: '7' });
  expect(sameSound((await take(speech, { text, profile_id: other.id, seed: '1' })).samples, first.samples)).toBe(false);
});

test('the words of a clip tell how fast its voice speaks, which makes nobody else of it', async () => {
  const speech = await startSpeech();
  const words = 'The ferry leaves at nine tonight, and nobody knows when the next one will come.';
  const slow = await take(speech, { text: words, preset_voice: 'Henry', speed: '0.75' });
  // Saved this way, the clip has lost the notes of the take, so its slow pace has to be worked out
  // from the sound and the words given with it.
  const clip = savedElsewhere(slow.samples, 24_000);
  const text = 'Please bring the blue umbrella, and do not forget the key.';
  const say = (fields: Record<string, string | Blob>) => take(speech, { text, seed: '1', ...fields });
  const usual = await say({ ref_audio: clip });
  const paced = await say({ ref_audio: clip, ref_text: words });
  // If the usual pace needs 3 s, the pace of the clip needs 4 s, and 3 / 4 is 0.75. One digit of
  // precision allows 0.05 either way.
  expect(usual.seconds / paced.seconds).toBeCloseTo(0.75, 1);
  // A single word for so long a clip would mean an absurdly slow speaker, so such words must leave
  // the pace untouched.
  expect((await say({ ref_audio: clip, ref_text: 'Hello.' })).seconds).toBe(usual.seconds);

  // Saved without its words, the profile speaks at the usual pace until they are known.
  const saved = await speech.post('/profiles', formOf({ name: 'Henry', ref_audio: clip }));
  const { id: profile_id } = (await saved.json()) as { id: string };
  expect((await say({ profile_id })).seconds).toBe(usual.seconds);
  // Words sent along with a take count for that take, although the profile has none yet.
  expect((await say({ profile_id, ref_text: words })).seconds).toBe(paced.seconds);
  // From here on the profile holds the words itself, so the next take gets the slow pace without
  // sending them.
  expect((await speech.post(`/profiles/${profile_id}`, { ref_text: words }, 'PUT')).status).toBe(200);
  expect((await say({ profile_id })).seconds).toBe(paced.seconds);

  // The extra 24,000 samples stay zero and form one second of silence between the two takes.
  const both = new Float32Array(usual.samples.length + paced.samples.length + 24_000);
  both.set(usual.samples);
  both.set(paced.samples, usual.samples.length + 24_000);
  const form = formOf({ audio: savedElsewhere(both, 24_000), mode: 'accurate', diarize: 'true' });
  const heard = await (await speech.post('/transcribe', form)).json();
  // Both halves have the same voice at different paces, and a difference in pace must not make a
  // second speaker.
  expect(heard).toMatchObject({ text: `${text} ${text}`, speakers: ['Speaker 1'] });
});

test('an MP3 has the first words for its title, and doesn’t carry the whole script', () => {
  // The script is 191 characters long, so a tag of less than 120 cannot contain it.
  const tags = writeMp3Notes({ [TEXT_NOTE]: `The ferry leaves ${'at nine '.repeat(20)}from the pier.` }).toString();
  // [^]* also runs over line breaks and the binary bytes between the frame name and its text. The
  // ellipsis has to be the very last character, which shows that the title was cut.
  expect(tags).toMatch(/TIT2[^]*The ferry leaves at nine .*…$/);
  expect(tags.length).toBeLessThan(120);
});

test('writes a take down in whatever format it was saved, and finds speech also where the words are unknown', async () => {
  const speech = await startSpeech();
  const texts = [
    'The ferry leaves at nine tonight.',
    'Please bring the blue umbrella.',
    'Nobody expected so much snow.',
  ];
  const takes = [];
  for (const text of texts) takes.push(await take(speech, { text, preset_voice: 'Henry' }));
  const hear = async (audio: Blob) =>
    (await (await speech.post('/transcribe', formOf({ audio }))).json()) as { text: string; segments: object[] };

  // Each take returns in three forms: the WAV with its notes, the MP3 from the server and a copy
  // saved without notes, which can be told only by its sound.
  for (const [i, { samples, file, headers }] of takes.entries()) {
    expect((await hear(new Blob([file]))).text).toBe(texts[i]);
    const mp3 = await speech.fetch(`/audio/${headers.get('x-audio-id')}.mp3`);
    expect((await hear(await mp3.blob())).text).toBe(texts[i]);
    expect((await hear(savedElsewhere(samples, 24_000))).text).toBe(texts[i]);
  }

  // Other programs leave the notes of the first take on whatever they join.
  const joined = Buffer.concat(takes.flatMap(({ samples }) => [writeSamples(samples, 16), Buffer.alloc(48_000)]));
  // Behind each take lie 48,000 zero bytes, one second at 24,000 samples of two bytes. The notes
  // belong to the first take alone, so an answer taken from them would lack the other two
  // sentences.
  const { header, tail } = wavFrame(formatOf(16, 24_000), joined.length, takes[0]!.wav.notes);
  const form = formOf({ audio: new Blob([header, joined, tail]), mode: 'reference' });
  expect(await (await speech.post('/transcribe', form)).json()).toMatchObject({ text: texts.join(' ') });

  // With the history gone, nothing is left to compare the sound with, and a known take turns into
  // a stranger.
  await speech.fetch('/history', { method: 'DELETE' });
  const stranger = await hear(savedElsewhere(takes[0]?.samples ?? new Float32Array(), 24_000));
  // Speech without known words is still reported as one stretch with empty text, whereas the
  // second of pure silence below gives no stretch at all.
  expect(stranger).toMatchObject({ text: '', segments: [{ text: '' }] });
  expect((await hear(savedElsewhere(new Float32Array(24_000), 24_000))).segments).toEqual([]);
});

test('says a recording again in another voice, as long as it was', async () => {
  const speech = await startSpeech();
  const text = 'Forduljon balra a régi malomnál.';
  const language = 'Hungarian';
  // The speed makes the original longer than usual, so a conversion that ignored its length would
  // hardly match it by chance.
  const { file, seconds } = await take(speech, { text, language, preset_voice: 'Bruno', speed: '0.8' });
  const form = formOf({ audio: new Blob([file]), profile_id: 'demo0001', match_duration: '1' });
  const answer = (await (await speech.post('/convert', form)).json()) as { text: string; audio_url: string };
  expect(answer.text).toBe(text);
  // The newest entry comes first. The form names no language, so the conversion must have taken
  // over that of the recording.
  expect(await speech.json('/history')).toMatchObject([{ mode: 'convert', language }, { mode: 'clone' }]);
  const wav = readWav(new Uint8Array(await (await speech.fetch(answer.audio_url)).arrayBuffer()));
  // One second is 48,000 bytes here: 24,000 samples of two bytes.
  expect((wav?.length ?? 0) / 48_000).toBeCloseTo(seconds, 2);
});

test('gives a recording whose words are unknown another voice, and leaves its delivery alone', async () => {
  const speech = await startSpeech();
  const text = 'Nobody here has ever heard these words. Not one of them.';
  const own = await take(speech, { text, instruct: 'female, moderate pitch', seed: '5' });
  // The recording comes from this server, so its words would be found if the history stayed.
  await speech.fetch('/history', { method: 'DELETE' });
  const audio = savedElsewhere(own.samples, 24_000);
  const say = formOf({ name: 'Otto', kind: 'design', instruct: 'male, low pitch', seed: '1' });
  const { id } = (await (await speech.post('/profiles', say)).json()) as { id: string };
  const answer = await speech.post('/convert', formOf({ audio, profile_id: id, match_duration: '0' }));
  const { audio_url, notes } = (await answer.json()) as { audio_url: string; notes: string[] };
  expect(notes).toEqual(['not_understood']);
  const file = Buffer.from(await (await speech.fetch(audio_url)).arrayBuffer());
  const wav = readWav(file)!;
  const samples = readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
  // The silence that savedElsewhere puts in front is part of the recording and has to survive:
  // 30,000 / 44,100, about 0.68 s.
  expect(samples.length / 24_000).toBeCloseTo(own.seconds + 30_000 / 44_100, 2);
  // The original is a woman's voice, so a pitch between 75 and 115 Hz can only come from the low
  // male profile.
  expect(pitchOf(samples, 24_000)).toBeGreaterThan(75);
  expect(pitchOf(samples, 24_000)).toBeLessThan(115);
  // Loud and quiet moments stand where they stood.
  expect(likeness(courseOf(own.samples, 24_000), courseOf(samples, 24_000))).toBeGreaterThan(0.6);
});

test('speaks through a socket while it is still at work, and takes dictation through another', async () => {
  const speech = await startSpeech();
  const open = async (path: string) => {
    const socket = new WebSocket(speech.url.replace('http', 'ws') + path);
    const messages: { type: string; text?: string }[] = [];
    const sound: Buffer[] = [];
    // The listener is attached before the connection opens, so that not even the first message is
    // missed. Binary messages are sound, the others are JSON.
    socket.on('message', (data: Buffer, isBinary) => {
      if (isBinary) sound.push(data);
      else messages.push(JSON.parse(data.toString()) as { type: string });
    });
    await once(socket, 'open');
    return { socket, messages, sound };
  };
  const preview = await open('/ws/tts');
  preview.socket.send(JSON.stringify({ text: 'Hello from the socket.', speed: 1, voice: 'demo0001' }));
  await expect.poll(() => preview.messages.at(-1)?.type).toBe('done');
  expect(preview.messages[0]).toEqual({ type: 'start', sample_rate: 24_000 });
  // More than 0.8 s of sound, at 48,000 bytes a second.
  expect(Buffer.concat(preview.sound).length / 48_000).toBeGreaterThan(0.8);

  // A speaker of one film has nothing to do with that of another.
  const heard = new Map<string, Buffer>();
  for (const [job_id, manner] of [
    ['low', { Gender: 'male', Pitch: 'low pitch' }],
    ['high', { Gender: 'female', Pitch: 'high pitch' }],
  ] as const) {
    // The casts are written straight to disk. Both use the key auto:one for different voices, so
    // the key alone does not tell which voice is meant.
    const folder = join(speech.dataDir, 'dub_jobs', job_id);
    await mkdir(folder, { recursive: true });
    await writeFile(join(folder, 'dub.json'), '{}');
    await writeFile(join(folder, 'cast.json'), JSON.stringify({ 'auto:one': writeVoice(designVoice(manner, 0)) }));
  }
  // The low job comes round again after the high one, which would expose a voice remembered by its
  // name without its job.
  for (const job_id of ['low', 'high', 'low']) {
    const line = await open('/ws/tts');
    line.socket.send(JSON.stringify({ text: 'Who is there?', voice: 'auto:one', job_id }));
    await expect.poll(() => line.messages.at(-1)?.type).toBe('done');
    const sound = Buffer.concat(line.sound);
    // The first time a job speaks, the map is empty and the sound is compared with itself. The
    // second "low" has to repeat the first byte for byte.
    expect(sound.equals(heard.get(job_id) ?? sound)).toBe(true);
    heard.set(job_id, sound);
  }
  expect(heard.get('low')!.equals(heard.get('high')!)).toBe(false);

  const text = 'Meet me under the clock.';
  const { samples } = await take(speech, { text });
  const dictation = await open('/ws/transcribe?pcm=1&sr=16000&aec=1');
  const sound = writeSamples(resample(samples, 24_000, 16_000), 16);
  // Steps of 640 bytes are 320 samples, or 20 ms at 16,000 Hz. The last piece may be shorter, as
  // subarray stops at the end.
  for (let at = 0; at < sound.length; at += 640) {
    // The leading byte tells two streams apart: 0 marks the dictated speech, 1 a block of constant
    // bytes that must leave no trace in the text.
    dictation.socket.send(Buffer.concat([Buffer.of(0), sound.subarray(at, at + 640)]));
    dictation.socket.send(Buffer.concat([Buffer.of(1), Buffer.alloc(640, 99)]));
  }
  // This message closes the dictation, and the summary with the whole text is awaited after it.
  dictation.socket.send('EOF');
  await expect.poll(() => dictation.messages.at(-1)).toMatchObject({ type: 'final', final_kind: 'summary', text });
  for (const { socket } of [preview, dictation]) socket.close();
});
