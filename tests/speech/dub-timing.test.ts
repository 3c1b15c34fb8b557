/*
 * Checks how dubbed lines, film and subtitles are brought into step, calling the dubbing modules
 * directly without a running service. The first tests are plain arithmetic: a line's length
 * against its slot, film seconds against stretched seconds, and the end of each subtitle. The
 * later ones write real sound to a temporary folder, slow it down along the parts of a
 * `StretchedTime`, and measure length, pitch and loudness in the result. Those folders are removed
 * in `finally`, so a failed expectation leaves nothing behind.
 */
import { execFileSync } from 'node:child_process';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { FitOptions, TimingStrategy } from '#shared/wire/dubbing.ts';
import { speechEnds } from '#speech/dubbing/captions.ts';
import { type Desk, slowSound } from '#speech/dubbing/mix.ts';
import { fitLine, type Fit, type Slot } from '#speech/dubbing/fit-line.ts';
import { StretchedTime } from '#speech/dubbing/stretched-time.ts';
import { pitchOf } from '#speech/sound/sound.ts';
import { type SlowDown, slowDown } from '#speech/sound/slow-down.ts';
import { SoundFile } from '#speech/sound/sound-file.ts';
import { formatOf, readSamples, readWav, wavFrame, writeSamples } from '#speech/sound/wav.ts';
import { expect, test } from 'vitest';

test('each way of timing brings a line and its time together as far as it may', () => {
  // A row holds the strategy, the line, the fields of the fit that matter and sometimes options.
  // With `smart_fit`, 2.9 s fit into slot and gap (2 + 1) untouched, while 3 s in 2 need 1.5,
  // shared as pace 1.25 times stretch 1.2. For 9 s in 2 both stop at 1.5, so the line stays too
  // long.
  const cases: [TimingStrategy, Slot, Partial<Fit>, FitOptions?][] = [
    ['strict_slot', { natural: 3, slot: 2, gap: 5 }, { pace: 1.5, stretch: 1 }],
    ['strict_slot', { natural: 1, slot: 4, gap: 0 }, { pace: 0.8 }],
    ['strict_slot', { natural: 9, slot: 1, gap: 0 }, { pace: 2.4 }],
    ['concise', { natural: 3, slot: 2, gap: 1 }, { pace: 1, stretch: 1 }],
    ['concise', { natural: 6, slot: 2, gap: 1 }, { pace: 1.12 }],
    ['stretch_video', { natural: 3, slot: 2, gap: 5 }, { pace: 1, stretch: 1.5 }],
    ['stretch_video', { natural: 1, slot: 2, gap: 0 }, { pace: 1, stretch: 1 }],
    ['smart_fit', { natural: 2.9, slot: 2, gap: 1 }, { pace: 1, stretch: 1 }],
    ['smart_fit', { natural: 1, slot: 2, gap: 1 }, { pace: 0.85 }],
    ['smart_fit', { natural: 1, slot: 2, gap: 1 }, { pace: 0.5 }, { min_audio_rate: 0.5 }],
    ['smart_fit', { natural: 2.4, slot: 2, gap: 0 }, { pace: 1.2, stretch: 1 }],
    ['smart_fit', { natural: 3, slot: 2, gap: 0 }, { pace: 1.25, stretch: 1.2 }],
    ['smart_fit', { natural: 3, slot: 2, gap: 0 }, { pace: 1.5, stretch: 1 }, { allow_video_retime: false }],
    ['smart_fit', { natural: 9, slot: 2, gap: 0 }, { pace: 1.5, stretch: 1.5 }],
  ];
  for (const [timing, slot, wanted, options] of cases) {
    const fit = fitLine(slot, timing, options);
    for (const [name, value] of Object.entries(wanted))
      expect(fit[name as keyof Fit], `${timing} ${JSON.stringify(slot)} ${name}`).toBeCloseTo(value, 5);
  }
});

test('in a film that is slowed down in places every moment comes once and in order', () => {
  // The ranges come unsorted and overlapping on purpose. Where 4–6 and 5–7 meet, the earlier one
  // holds: 4–6 takes 3 s and only 6–7 is doubled, so second 6 lands at 8 and second 7 at 10.
  const time = new StretchedTime([
    { start: 4, end: 6, stretch: 1.5 },
    { start: 1, end: 2, stretch: 2 },
    { start: 5, end: 7, stretch: 2 },
    { start: 8, end: 9, stretch: 1 },
  ]);
  expect([0, 1, 1.5, 2, 4, 6, 7, 10].map((second) => time.at(second))).toEqual([0, 1, 2, 3, 5, 8, 10, 13]);
  const parts = time.parts(10);
  expect(parts[0]).toEqual({ start: 0, end: 1, stretch: 1, at: 0 });
  // Each part must begin where the one before ended, and its stretched length must lead exactly to
  // where `at` puts its end. A gap or an overlap would lose or repeat film.
  for (const [i, part] of parts.entries()) {
    expect(part.at + (part.end - part.start) * part.stretch).toBeCloseTo(time.at(part.end));
    expect(part.start).toBe(parts[i - 1]?.end ?? 0);
  }
  expect(parts.at(-1)!.end).toBe(10);
});

test('a subtitle stays for as long as its line is heard, or until the next one comes', () => {
  const lines = [0, 3, 5].map((start, at) => ({ id: `${at}`, start, end: start + 1 }));
  // The words last 2, 3 and 0.5 s. The first ends at 2, without the 0.1 s before its words; the
  // second would end at 6 but gives way to the line at 5; the third keeps its own end, 6.
  const spoken = [2, 3, 0.5].map((seconds, at) => ({ id: `${at}`, words: { start: 0.1, end: 0.1 + seconds } }));
  expect(speechEnds(lines, spoken, new StretchedTime([]))).toEqual([2, 5, 6]);
});

test('sound that is slowed down keeps its pitch and its loudness, and the rest stays as it was', async () => {
  const rate = 16_000;
  const tone = Float32Array.from({ length: rate * 4 }, (_, i) => 0.5 * Math.sin((2 * Math.PI * 150 * i) / rate));
  const data = writeSamples(tone, 16);
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-slow-'));
  try {
    const [from, to] = [join(folder, 'from.wav'), join(folder, 'to.wav')];
    await writeFile(from, Buffer.concat([wavFrame(formatOf(16, rate), data.length).header, data]));
    await slowDown({ from: [from], to: [to], parts: new StretchedTime([{ start: 1, end: 2, stretch: 1.7 }]).parts(4) });
    const file = await readFile(to);
    const wav = readWav(file)!;
    const slow = readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
    // One second of four becomes 1.7, hence 4.7 s.
    expect(slow.length / rate).toBeCloseTo(4.7, 3);
    expect(Math.max(...slow.subarray(0, rate).map((sample, i) => Math.abs(sample - tone[i]!)))).toBeLessThan(0.001);
    // The slowed second lies at 1 to 2.7 s; the cut stays 0.1 s away from both seams.
    const slowed = slow.subarray(rate * 1.1, rate * 2.6);
    // A precision of -0.5 allows about 1.6 Hz either way.
    expect(pitchOf(slowed, rate)).toBeCloseTo(150, -0.5);
    // 400 samples are 25 ms, more than three waves of 150 Hz, so each window holds a crest near
    // 0.5 unless joined pieces cancel each other out.
    for (let at = 0; at < slowed.length - 400; at += 400)
      expect(Math.max(...slowed.subarray(at, at + 400))).toBeGreaterThan(0.4);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
});

test('the film’s own sound stays with a picture that is slowed down, also where it begins later', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-slow-'));
  try {
    const source = join(folder, 'film.mkv');
    // `-itsoffset` counts for the input after it, so the picture starts at 0 and the tone at 2 s.
    const inputs = '-f lavfi -i testsrc=s=32x32:r=5:d=4 -itsoffset 2 -f lavfi -i sine=d=2';
    execFileSync('ffmpeg', `-v error ${inputs} -c:v ffv1 -c:a pcm_s16le`.split(' ').concat(source));
    const workshop = { run: (_: 'slowDown', wish: SlowDown) => slowDown(wish) };
    const desk = {
      service: { workshop },
      dub: { facts: { seconds: 4 } },
      folder,
      signal: new AbortController().signal,
    };
    // The first second takes two, which moves the tone from 2 s to 3 s: silence at 2.8, sound at
    // 3.2.
    const time = new StretchedTime([{ start: 0, end: 1, stretch: 2 }]);
    const sound = await slowSound(desk as unknown as Desk, source, time, 2);
    const isHeard = await SoundFile.open(sound, (file) =>
      [2.8, 3.2].map((second) => Math.max(...file.read(second, second + 0.1)) > 0.01),
    );
    expect(isHeard).toEqual([false, true]);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
});
