import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import { dictating } from '../engines/availability.ts';
import { MEMORY_GB, readMemory } from '../machine/memory.ts';
import { pronouncer } from '../pronunciation/pronouncer.ts';
import { GrowingSound } from '../native/growing-sound.ts';
import { LiveEar, type News } from '../native/live-ear.ts';
import type { Listener, Sound } from '../native/ports.ts';
import type { Service } from '../service.ts';
import { formatOf, wavFrame, writeSamples } from '../speech/wav.ts';
import { openListener } from './listener.ts';

/** Writes the listed names as they are spelt there: a lexicon whose words stand for themselves. */
const speller = (list: string) =>
  pronouncer(Object.fromEntries(list.split(/[,;\n]/).map((name) => [name, name.trim()])));

interface Wish {
  sampleRate: number;
  signal: AbortSignal;
  tell: (news: News) => void;
}

/** Understands somebody who is still speaking with whatever writes down dictations, and knows the names that are listed. */
export function openLiveEar(service: Service, { sampleRate, signal, tell }: Wish) {
  let ears = dictating(service);
  const names = service.preferences.choices.dictation?.prompt ?? '';
  const spellNames = speller(names);
  const spell = (text: string) => (ears.engine === OUTSIDE_ASR_ENGINE ? text : spellNames(text));
  async function open(): Promise<Listener> {
    if (ears.engine === OUTSIDE_ASR_ENGINE) return listenOutside(service, names, signal);
    try {
      return await openListener(service, ears, signal, { live: true });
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
  openListener(service, ears, new AbortController().signal, { live: true }).catch(() => {
    if (dictating(service).model === ears.model) return;
    service.announce('model_status');
    prepareLiveEar(service);
  });
}

/** Whoever presses the key of dictation for the first time finds the model loaded, unless that would crowd out other programs. */
export function prepareDictation(service: Service): void {
  const isOn = service.preferences.choices.dictation?.enabled;
  if (isOn && readMemory(service.conditions).freeGb > MEMORY_GB.comfortable) prepareLiveEar(service);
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
