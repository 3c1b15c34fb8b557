import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import { dictating } from '../engines/availability.ts';
import { pronouncer } from '../lexicon/pronouncer.ts';
import type { Service } from '../service.ts';
import type { LiveAnswer } from '../speech/hear-live.ts';
import { formatOf, wavFrame } from '../speech/wav.ts';
import { findWords } from './transcribe.ts';

/** A server answers whole sentences: it is asked after a pause, or when somebody speaks for very long. */
const PAUSE_S = 0.7;
const LONGEST_S = 25;

/** Writes the listed names as they are spelt there: a lexicon whose words stand for themselves. */
const speller = (list: string) =>
  pronouncer(Object.fromEntries(list.split(/[,;\n]/).map((name) => [name, name.trim()])));

export interface LiveSound {
  /** Of 16 bits, in one channel. */
  samples: Buffer;
  sampleRate: number;
  /** Nobody speaks on after it. */
  ended: boolean;
  signal: AbortSignal;
}

/** What has been understood so far of a sound that is still growing. Words are never guessed. */
export const listenLive = (service: Service, { samples, sampleRate, ended, signal }: LiveSound): Promise<LiveAnswer> =>
  service.scratch.lend(async (folder) => {
    const path = join(folder, 'heard.wav');
    const { header, tail } = wavFrame(formatOf(16, sampleRate), samples.length);
    await writeFile(path, Buffer.concat([header, samples, tail]), { mode: 0o600 });
    service.listens = true;
    const seconds = samples.length / 2 / sampleRate;
    const nothing = { settled: [], partial: '', upTo: 0, missed: [] };
    const names = service.preferences.choices.dictation?.prompt ?? '';
    const writer = dictating(service);
    if (writer.engine !== OUTSIDE_ASR_ENGINE) {
      const { known } = await findWords(service, { path, signal }, writer);
      const answer = (await service.workshop.run('hearLive', { path, known, ended }, signal)) ?? nothing;
      // The small models made for dictation know no names.
      if (writer.model?.dictation_id) return answer;
      const spell = speller(names);
      const settled = answer.settled.map((line) => ({ ...line, text: spell(line.text) }));
      return { ...answer, settled, partial: spell(answer.partial) };
    }
    const speech = (await service.workshop.run('findPauses', { path, pause: PAUSE_S }, signal)) ?? [];
    const [first, last] = [speech[0], speech.at(-1)];
    if (!first || !last) return { ...nothing, upTo: Math.max(0, seconds - PAUSE_S) };
    const speaksOn = !ended && seconds - last.end < PAUSE_S && last.end - first.start < LONGEST_S;
    if (speaksOn) return { ...nothing, upTo: Math.max(0, first.start - PAUSE_S) };
    const { text } = await service.transcriptionServer.transcribe(path, signal, { names });
    const whole = { start: first.start, end: last.end };
    const heard = text.trim()
      ? { settled: [{ ...whole, text: text.trim() }], missed: [] }
      : { settled: [], missed: [whole] };
    return { ...heard, partial: '', upTo: seconds };
  });
