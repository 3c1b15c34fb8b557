import { formatOf, readSamples, readWav, wavFrame, writeSamples } from '#speech/sound/wav.ts';
import { savedAs } from './recording.ts';
import { formOf, type Speech } from './speech.ts';

/** What somebody says in a film: a ready-made voice, its words, and when it begins. */
export interface Said {
  who: string;
  text: string;
  start: number;
  end: number;
}

const RATE = 24_000;

/** A film in which voices of the service take turns over a low hum. */
export async function makeFilm(
  speech: Pick<Speech, 'post'>,
  talk: readonly [who: string, text: string][],
  pause = 0.4,
) {
  const said: Said[] = [];
  const pieces: Float32Array[] = [];
  let at = 0.5;
  for (const [who, text] of talk) {
    // How fine it sounds is not what a film is for here.
    const answer = await speech.post('/generate', formOf({ text, preset_voice: who, num_step: '1', seed: '1' }));
    const sound = new Uint8Array(await answer.arrayBuffer());
    const wav = readWav(sound)!;
    const samples = readSamples(sound.subarray(wav.start, wav.start + wav.length), wav);
    pieces.push(samples);
    said.push({ who, text, start: at, end: at + samples.length / RATE });
    at += samples.length / RATE + pause;
  }
  const seconds = at + 0.5;
  const whole = Float32Array.from({ length: Math.ceil(seconds * RATE) }, (_, i) => 0.01 * Math.sin(i * 0.03));
  for (const [i, { start }] of said.entries())
    for (const [j, sample] of pieces[i]!.entries()) whole[Math.round(start * RATE) + j]! += sample * 0.8;
  const data = writeSamples(whole, 16);
  const picture = ['-f', 'lavfi', '-i', `testsrc=s=320x180:r=10:d=${seconds}`, '-shortest'];
  const film = await savedAs(
    'film.mp4',
    Buffer.concat([wavFrame(formatOf(16, RATE), data.length).header, data]),
    ...picture,
  );
  return { film, said, seconds };
}
