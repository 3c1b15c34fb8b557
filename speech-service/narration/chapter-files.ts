import { createHash } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { soundOf } from '../models/voice-model.ts';
import type { Service } from '../service.ts';
import { requireEngine } from '../speech/studio.ts';
import { OUTPUT_RATE } from '../speech/tasks.ts';
import { HEADER_SIZE } from '../speech/wav.ts';
import type { Order } from './order.ts';

/** Another number where the same order sounds different than before. */
const SOUND_VERSION = 1;

/** What of an order can be heard. */
export type Sound = Omit<Order, 'type' | 'title' | 'binding'>;

/** The name of each chapter's file. It follows from everything that can be heard, so no chapter is spoken twice. */
export function chapterFiles(service: Service, { engine, voices, craft, trimmed, chapters }: Sound): string[] {
  const common = JSON.stringify([SOUND_VERSION, engine, soundOf(service, requireEngine(engine)), craft, trimmed]);
  return chapters.map(({ language, lines }) => {
    const hash = createHash('sha256').update(common).update(language);
    for (const { voice, ...line } of lines) hash.update(JSON.stringify([voices[voice], line]));
    return `${hash.digest('hex').slice(0, 32)}.wav`;
  });
}

/** In samples. */
export const chapterLength = async (path: string): Promise<number> => ((await stat(path)).size - HEADER_SIZE) / 2;

export const milliseconds = (samples: number): number => Math.round((samples / OUTPUT_RATE) * 1000);
