import { chmod, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { resample } from '#shared/utils/resample.ts';
import { formatOf, readSamples, readWav, wavFrame, writeSamples } from '#speech/sound/wav.ts';
import { chromiumPath } from './chromium.ts';

const RATE = 48_000;

/** A microphone that plays a file from its beginning whenever it is opened, and then is silent. */
export interface FakeMicrophone {
  /** For the application's environment. */
  env: Record<string, string>;
  /** Takes of the speech service, with a pause of so many seconds before each. Gives the length of it all in seconds. */
  play(takes: readonly Uint8Array[], pause: number): Promise<number>;
}

export async function fakeMicrophone(folder: string): Promise<FakeMicrophone> {
  const [file, browser] = [join(folder, 'microphone.wav'), join(folder, 'browser')];
  const switches = `--use-fake-device-for-media-stream --use-file-for-fake-audio-capture=${file}%noloop`;
  await writeFile(browser, `#!/bin/sh\nexec "${chromiumPath}" ${switches} "$@"\n`);
  await chmod(browser, 0o755);
  return {
    env: { ONDRELLE_BROWSER: browser },
    async play(takes, pause) {
      const silence = Buffer.alloc(pause * RATE * 2);
      const spoken = takes.map((take) => {
        const wav = readWav(take)!;
        const samples = readSamples(Buffer.from(take.subarray(wav.start, wav.start + wav.length)), wav);
        return writeSamples(resample(samples, wav.sampleRate, RATE), 16);
      });
      const sound = Buffer.concat(spoken.flatMap((take) => [silence, take]));
      const { header, tail } = wavFrame(formatOf(16, RATE), sound.length);
      await writeFile(file, Buffer.concat([header, sound, tail]));
      return sound.length / 2 / RATE;
    },
  };
}
