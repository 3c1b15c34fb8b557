import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { courseOf } from '#speech/hearing/likeness.ts';
import { likeness } from '#tests/support/likeness.ts';
import { randomFrom } from '#speech/sound/random.ts';
import { describeSpeaker } from '#speech/speech/speaker.ts';
import { readVoice, type Voice } from '#speech/speech/voice.ts';
import { type Bits, formatOf, readSamples, readWav, wavFrame, writeSamples } from '#speech/sound/wav.ts';
import { processesWith } from '#tests/support/processes.ts';
import { savedAs } from '#tests/support/recording.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

const TEXT = 'We walked along the river until the light was gone, and nobody said a word.';

const say = async (speech: Speech, preset_voice: string) =>
  new Uint8Array(await (await speech.post('/generate', formOf({ text: TEXT, preset_voice, seed: '1' }))).arrayBuffer());
const save = (speech: Speech, ref_audio: Blob) => speech.post('/profiles', formOf({ name: 'Somebody', ref_audio }));

async function heard(speech: Speech, recording: Blob): Promise<Voice | undefined> {
  const answer = await save(speech, recording);
  expect(answer.status, await answer.clone().text()).toBe(200);
  const { id } = (await answer.json()) as { id: string };
  const kept = JSON.parse(await readFile(join(speech.dataDir, 'voices/voices.json'), 'utf8')) as Record<
    string,
    string
  >[];
  return readVoice(kept.find((profile) => profile['id'] === id)?.['voice'] ?? '');
}

test('hears the same voice in every format, and a woman as a woman', async () => {
  const speech = await startSpeech();
  const woman = await say(speech, 'Ada');
  const formats: [string, ...string[]][] = [
    ['plain.wav'],
    ['a.mp3', '-b:a', '64k'],
    ['a.m4a'],
    ['a.webm'],
    ['eight-bits.wav', '-c:a', 'pcm_u8', '-ar', '16000'],
    ['float.wav', '-c:a', 'pcm_f32le', '-ac', '2', '-ar', '96000'],
    ['film.mp4', '-f', 'lavfi', '-i', 'color=s=64x64:d=3', '-shortest'],
  ];
  const voices = await Promise.all(
    formats.map(async ([name, ...options]) => heard(speech, await savedAs(name, woman, ...options))),
  );
  const [first] = voices;
  for (const [i, voice] of voices.entries()) {
    const [name] = formats[i] ?? [];
    expect(voice?.variant, name).toBe('f2');
    expect(Math.abs((voice?.pitch ?? 0) - (first?.pitch ?? 0)), name).toBeLessThanOrEqual(3);
    // Eight bits hum in the quiet ranges.
    const most = name === 'eight-bits.wav' ? 9 : 3;
    for (const [range, level] of (voice?.colour ?? []).entries())
      expect(Math.abs(level - (first?.colour?.[range] ?? 0)), name).toBeLessThanOrEqual(most);
  }
  expect((await heard(speech, await savedAs('man.mp3', await say(speech, 'Bruno'))))?.variant).toBe('m3');
  const whispering = ['cos', 'sin'].map((part) => `hypot(re,im)*${part}(random(0)*6.28)`);
  for (const way of [
    'volume=30dB',
    `afftfilt=real='${whispering[0]}':imag='${whispering[1]}':win_size=128:overlap=0.8`,
  ])
    expect(await heard(speech, await savedAs('a.wav', woman, '-af', way)), way).toBeDefined();
});

test('refuses what only looks like a recording, and keeps nothing of it', async () => {
  const speech = await startSpeech();
  const sound = await say(speech, 'Ada');
  const whole = await (await savedAs('a.m4a', sound)).arrayBuffer();
  const withRate = (rate: number) => {
    const file = Buffer.from(sound);
    file.writeUInt32LE(rate, 24);
    return new File([file], 'rate.wav');
  };
  const behindHeader = (content: Uint8Array<ArrayBuffer>, bits: Bits) =>
    new File([wavFrame(formatOf(bits, 24_000), content.length).header, content], 'sound.wav');
  const made = (source: string) => savedAs('made.mp3', sound, '-f', 'lavfi', '-i', `${source}:d=5`, '-map', '1');
  const noise = await made('anoisesrc=c=pink:a=0.3');
  const list = new Blob([`#EXTM3U\n#EXTINF:1,\n${join(speech.dataDir, 'prefs.json')}\n`]);
  for (const [name, recording, detail] of [
    ['a text', new File(['No sound at all. '.repeat(500)], 'text.wav'), 'cannot be read'],
    // Believing its header would take gigabytes.
    ['a senseless rate', withRate(4_000_000_000), 'cannot be read'],
    // It would last for hours, and so would its conversion.
    ['a rate that makes hours of a moment', withRate(8), 'can be read'],
    ['nothing', new File([], 'empty.mp3'), 'cannot be read'],
    ['half a file', new File([whole.slice(0, whole.byteLength / 2)], 'half.m4a'), 'cannot be read'],
    ['a list of files', new File([list], 'list.m3u8'), 'cannot be read'],
    [
      'no sound track',
      await savedAs('mute.mp4', sound, '-f', 'lavfi', '-i', 'color=s=64x64:d=1', '-map', '1'),
      'no audio track',
    ],
    ['a click', await savedAs('click.wav', sound, '-t', '0.2'), 'too short'],
    [
      'one syllable',
      await savedAs('syllable.wav', sound, '-af', 'atrim=0.5:0.65,asetpts=N/SR/TB,adelay=500,apad=pad_dur=2'),
      'too short',
    ],
    ['silence', await savedAs('silence.flac', sound, '-af', 'volume=0'), 'Nobody speaks'],
    ['noise', noise, 'Nobody speaks'],
    ['hum', await made('aevalsrc=0.2*sin(628*t)+0.1*sin(1257*t)'), 'Nobody speaks'],
    ['a text with the header of a sound', behindHeader(Buffer.from('No sound. '.repeat(20_000)), 16), 'Nobody speaks'],
    ['no numbers', behindHeader(Buffer.from(new Float32Array(1e5).fill(Infinity).buffer), 32), 'Nobody speaks'],
  ] as const) {
    const answer = await save(speech, recording);
    expect([answer.status, await answer.json()], name).toEqual([
      422,
      expect.objectContaining({ detail: expect.stringContaining(detail) }),
    ]);
  }
  const consent = formOf({ consent_audio: noise, consent_text: 'I agree' });
  expect((await speech.post('/profiles/demo0001/consent', consent)).status).toBe(422);
  expect(await speech.json('/profiles')).toMatchObject([{ name: 'Demo voice', verified_own_voice: false }]);
  // The folder of a call goes right after its answer.
  await expect.poll(() => readdir(join(speech.dataDir, 'scratch'))).toEqual([]);
});

test('a recorder that died before it wrote the length has lost nothing', () => {
  const samples = Buffer.alloc(32_000, 9);
  const { header, tail } = wavFrame(formatOf(16, 16_000), 0, { ISFT: 'a recorder' });
  expect(readWav(Buffer.concat([header, samples]))?.length).toBe(32_000);
  expect(readWav(Buffer.concat([header, tail]))).toMatchObject({ length: 0, notes: { ISFT: 'a recorder' } });
});

test('cuts the silence around speech away and evens its level', async () => {
  const speech = await startSpeech();
  const sound = await say(speech, 'Ada');
  const audio = await savedAs('late.mp3', sound, '-af', 'volume=0.2,adelay=3000,apad=pad_dur=3');
  const answer = await speech.post('/clean-audio', formOf({ audio }));
  expect(answer.headers.get('x-clean-filename')).toBe('late-clean.wav');
  const file = new Uint8Array(await answer.arrayBuffer());
  const wav = readWav(file)!;
  const samples = readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
  const before = readWav(sound)!.length / 48_000;
  expect(Math.abs(samples.length / wav.sampleRate - before)).toBeLessThan(0.7);
  expect(samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0)).toBeCloseTo(0.7, 1);
});

test('takes noise away from a recording and leaves the speech', async () => {
  const speech = await startSpeech();
  const samplesOf = (file: Uint8Array) => {
    const wav = readWav(file)!;
    return readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
  };
  const spoken = samplesOf(await say(speech, 'Ada'));
  const random = randomFrom(1);
  const noisy = spoken.map(
    (sample, at) => sample + 0.02 * (random() - 0.5) + 0.02 * Math.sin((at * 100 * Math.PI) / 24_000),
  );
  const data = writeSamples(noisy, 16);
  const audio = new File([wavFrame(formatOf(16, 24_000), data.length).header, data], 'room.wav');
  const answer = await speech.post('/clean-audio', formOf({ audio }));
  const cleaned = samplesOf(new Uint8Array(await answer.arrayBuffer()));
  const [before, after] = [noisy, cleaned].map((samples) => describeSpeaker(samples, 24_000).noise);
  expect(after).toBeLessThan(before! - 10);
  expect(likeness(courseOf(spoken, 24_000), courseOf(cleaned, 24_000))).toBeGreaterThan(0.9);
});

test('without ffmpeg WAV recordings work, and for others it says what is missing', async () => {
  const speech = await startSpeech({ env: { PATH: '' } });
  const sound = await say(speech, 'Ada');
  expect((await save(speech, await savedAs('a.wav', sound))).status).toBe(200);
  const refused = await save(speech, await savedAs('a.mp3', sound));
  expect(await refused.json()).toEqual({
    detail: expect.stringMatching(/ffprobe, which is missing\. Install the package “ffmpeg”/),
    docs_topic: 'MEDIA_TOOL_MISSING',
  });
});

test('a conversion ends with the call, and with the service', async () => {
  const speech = await startSpeech();
  const sound = await say(speech, 'Ada');
  // Hours of it, in a small file.
  const hours = await savedAs('hours.flac', sound, '-af', 'volume=0,apad', '-t', '20000', '-ar', '8000');
  const working = () => processesWith(`${speech.dataDir}/scratch`).length;
  const hangUp = new AbortController();
  for (const end of [() => hangUp.abort(), () => speech.process.kill('SIGKILL')]) {
    const call = speech
      .fetch('/transcribe', {
        method: 'POST',
        body: formOf({ audio: hours }),
        signal: hangUp.signal.aborted ? null : hangUp.signal,
      })
      .catch(() => 'cut');
    await expect.poll(working, { interval: 20 }).toBeGreaterThan(0);
    end();
    expect(await call).toBe('cut');
    await expect.poll(working).toBe(0);
  }
});
