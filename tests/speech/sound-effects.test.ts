/*
 * Checks that a text prompt is split into the right sound layers and that the rendered scenes
 * behave as a listener would expect. Parsing is compared by layer names and fields. Rendered
 * samples are not compared with stored ones but measured by loudness, zero crossings and onsets,
 * so the synthesis may change as long as these rough measures hold. The last test goes through the
 * HTTP interface, from the prompt to the WAV and the history entry.
 */
import { expect, test } from 'vitest';
import { RATE } from '#speech/effects/craft.ts';
import { playScene } from '#speech/effects/make-effect.ts';
import { readPrompt, soundNames } from '#speech/effects/read-prompt.ts';
import { readWav } from '#speech/sound/wav.ts';
import { startSpeech } from '#tests/support/speech.ts';

const heard = (prompt: string) => readPrompt(prompt).layers.map(({ sound }) => sound.name);

const loudness = (samples: Float32Array) =>
  Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);

/** How often it goes through zero in a second: twice the pitch of what is heard most. */
const brightness = (samples: Float32Array) =>
  samples.reduce((count, sample, i) => count + Number(sample > 0 !== (samples[i - 1] ?? 0) > 0), 0) /
  (samples.length / RATE);

/** How many times it becomes loud after a silence. */
function beginnings(samples: Float32Array) {
  // Windows of a fiftieth of a second, 20 ms each, are long enough to average over single waves.
  const step = RATE / 50;
  const loud = Array.from({ length: samples.length / step }, (_, i) =>
    loudness(samples.subarray(i * step, (i + 1) * step)),
  );
  // The window before the first one counts as silent, so a sound that starts at once is a
  // beginning too. Levels of 0.01, 0.2, 0.3, 0.02 and 0.4 give 2: the second and the fifth window.
  return loud.filter((level, i) => level > 0.05 && (loud[i - 1] ?? 0) < 0.05).length;
}

test('a description is heard as it is meant', () => {
  expect(heard('A heavy storm')).toEqual(['rain', 'thunder', 'wind']);
  expect(heard('Fire engine')).toEqual(['a siren']);
  expect(heard('Three knocks on a wooden door')).toEqual(['knocking']);
  // Words count as a whole: neither the rain in "rainbow" nor the wind in "window" may become a
  // layer.
  expect(heard('A rainbow over the window')).toEqual([]);
  expect(readPrompt('Rain on a tin roof, distant thunder').layers).toMatchObject([
    { ground: 'metal', isFar: false },
    { ground: undefined, isFar: true },
  ]);
  for (const once of ['A gunshot', 'Glass breaks', 'A door slams', 'An explosion'])
    expect(readPrompt(once).layers, once).toMatchObject([{ times: 1 }]);
  // Repetition leaves the count open, and the words that ask for it must not be reported as
  // unknown.
  for (const often of ['A machine gun', 'A door slamming again and again', 'Glass breaks, repeatedly', 'Gunfire'])
    expect(readPrompt(often), often).toMatchObject({ layers: [{ times: undefined }], unknown: [] });
  expect(readPrompt('A Dragon roars while rain falls, in a cave.').unknown).toEqual(['A Dragon roars']);
});

test('every sound answers its words, as long and as loud as any other', () => {
  for (const name of soundNames) {
    const sound = playScene(name, 3, 7);
    // Further layers are allowed here; what matters is that a name used as a prompt finds its own
    // sound.
    expect(heard(name), name).toContain(name);
    expect(sound).toHaveLength(3 * RATE);
    expect(
      sound.every((sample) => Math.abs(sample) < 1),
      name,
    ).toBe(true);
    expect(loudness(sound), name).toBeGreaterThan(0.02);
  }
  const [rain, far] = [playScene('rain', 3, 1), playScene('distant thunder', 3, 1)];
  expect(brightness(rain)).toBeGreaterThan(brightness(far) * 10);
  expect(beginnings(playScene('three knocks', 3, 1))).toBe(3);
  expect(beginnings(playScene('two gunshots', 3, 1))).toBe(2);
  // Ten seconds leave room for repeats, so the single shot has to stay single while the plural
  // goes on.
  expect(beginnings(playScene('a gunshot', 10, 1))).toBe(1);
  expect(beginnings(playScene('gunshots', 10, 1))).toBeGreaterThan(3);
  // The two sounds are expected to share the 4 s equally, the beep in the first 2 * RATE samples.
  const turns = playScene('a beep, then a heartbeat', 4, 1);
  expect(brightness(turns.subarray(0, 2 * RATE))).toBeGreaterThan(brightness(turns.subarray(2 * RATE)) * 3);
});

test('makes a sound of its description, or says what it knows', async () => {
  const speech = await startSpeech();
  const make = async (prompt: string, duration = 2) => {
    const answer = await speech.post('/api/sfx/generate', { prompt, duration });
    return (await answer.json()) as { id: string; audio_url: string; detail: { code: string; message: string } };
  };
  const { id, audio_url, ...heard } = await make(' Rain, a choir ');
  expect(heard).toEqual({ sounds: ['rain'], left_out: ['a choir'] });
  const wav = readWav(new Uint8Array(await (await speech.fetch(audio_url)).arrayBuffer()))!;
  // Two bytes make one sample, hence the division by 2 before the rate.
  expect(wav.length / 2 / wav.sampleRate).toBe(2);
  expect(await speech.json('/history')).toMatchObject([{ id, text: 'Rain, a choir', mode: 'effect' }]);
  for (const [prompt, seconds, code] of [
    [' ', 2, 'sfx_prompt_required'],
    ['rain'.repeat(200), 2, 'sfx_prompt_too_long'],
    ['rain', 31, 'sfx_bad_duration'],
  ] as const)
    expect((await make(prompt, seconds)).detail.code).toBe(code);
  expect((await make('banana')).detail.message).toContain('thunder');
});
