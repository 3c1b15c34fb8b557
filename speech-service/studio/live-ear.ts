import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import { dictating, type Listening } from '../engines/availability.ts';
import { MEMORY_GB, readMemory } from '../machine/memory.ts';
import { pronouncer } from '../pronunciation/pronouncer.ts';
import { GrowingSound } from '../native/growing-sound.ts';
import { LiveEar, type News } from '../native/live-ear.ts';
import type { Listener, Sound } from '../native/ports.ts';
import type { Service } from '../service.ts';
import { formatOf, wavFrame, writeSamples } from '../sound/wav.ts';
import { openListener } from './listener.ts';

/** Writes the listed names as they are spelt there: a lexicon whose words stand for themselves. */
const speller = (list: string) =>
  pronouncer(Object.fromEntries(list.split(/[,;\n]/).map((name) => [name, name.trim()])));

interface Wish {
  sampleRate: number;
  signal: AbortSignal;
  tell: (news: News) => void;
}

/** Whoever presses the key of dictation finds the model loaded, unless that would crowd out other programs. */
const isAwaited = ({ preferences, conditions }: Service) =>
  preferences.choices.dictation?.enabled === true && readMemory(conditions).freeGb > MEMORY_GB.comfortable;

const openLive = (service: Service, ears: Listening, signal: AbortSignal) =>
  openListener(service, ears, signal, {
    isAwaited: () => isAwaited(service) && dictating(service).model === ears.model,
  });

/** Understands somebody who is still speaking with whatever writes down dictations, and knows the names that are listed. */
export function openLiveEar(service: Service, { sampleRate, signal, tell }: Wish) {
  let ears = dictating(service);
  const names = service.preferences.choices.dictation?.prompt ?? '';
  const spellNames = speller(names);
  const spell = (text: string) => (ears.engine === OUTSIDE_ASR_ENGINE ? text : spellNames(text));
  async function open(): Promise<Listener> {
    if (ears.engine === OUTSIDE_ASR_ENGINE) return listenOutside(service, names, signal);
    try {
      return await openLive(service, ears, signal);
    } catch (error) {
      signal.throwIfAborted();
      // Damaged files show only now.
      const next = dictating(service);
      if (next.model === ears.model) throw error;
      ears = next;
      return open();
    }
  }
  const ear = new LiveEar({
    listener: open(),
    sampleRate,
    signal,
    tell(news) {
      if ('settled' in news) tell({ settled: { ...news.settled, text: spell(news.settled.text) } });
      else tell('partial' in news ? { partial: spell(news.partial) } : news);
    },
  });
  return { ear, isRough: () => ears.rough };
}

/** Somebody is about to speak, and loading a model takes longer than pressing a key. */
export function prepareLiveEar(service: Service): void {
  const ears = dictating(service);
  if (!ears.weights) return;
  openLive(service, ears, new AbortController().signal).catch(() => {
    if (dictating(service).model === ears.model) return;
    service.announce('model_status');
    prepareLiveEar(service);
  });
}

export function prepareDictation(service: Service): void {
  if (isAwaited(service)) prepareLiveEar(service);
}

/** A server answers whole sentences, and is asked for each of them once. */
function listenOutside({ scratch, transcriptionServer }: Service, names: string, signal: AbortSignal): Listener {
  const listen = ({ samples, sampleRate }: Sound) =>
    scratch.lend(async (folder) => {
      const path = join(folder, 'heard.wav');
      const data = writeSamples(samples, 16);
      const { header, tail } = wavFrame(formatOf(16, sampleRate), data.length);
      await writeFile(path, Buffer.concat([header, data, tail]), { mode: 0o600 });
      const { text, language } = await transcriptionServer.transcribe(path, signal, { names });
      return { language, lines: text ? [{ start: 0, end: samples.length / sampleRate, text }] : [] };
    });
  return {
    listen,
    follow() {
      let sound: GrowingSound | undefined;
      return {
        async hear({ samples, sampleRate }) {
          (sound ??= new GrowingSound(sampleRate)).add(samples);
          return '';
        },
        end: async () => (sound ? listen({ samples: sound.read(0), sampleRate: sound.sampleRate }) : { lines: [] }),
      };
    },
  };
}
