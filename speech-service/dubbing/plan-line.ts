import type { DubSegment } from '#shared/wire/dub-line.ts';
import { toThousandths } from '#shared/utils/to-thousandths.ts';
import { speakerFor } from '../engines/voice-model.ts';
import type { Service } from '../service.ts';
import { weightsOf } from '../speech/delivery.ts';
import { type Voice, writeVoice } from '../speech/voice.ts';
import { digest } from '../state/digest.ts';
import type { Wish } from '../studio/studio.ts';
import type { Manner } from './manner.ts';

export interface Speaking {
  line: DubSegment;
  /** Its text with the taught words as they are said. */
  said: string;
  voice: Voice;
  /** The pause behind it. */
  gap: number;
  /** How often it was asked for again. */
  turn: number;
}

/** What a line is spoken from. All of that is in the name of its clip. */
export async function planLine(
  service: Service,
  { line, said, voice, gap, turn }: Speaking,
  order: Manner & { language: string },
) {
  const slot = toThousandths(line.end - line.start);
  const usesGap = order.timing === 'concise' || order.timing === 'smart_fit';
  const room = usesGap ? toThousandths(Math.min(gap, 3)) : 0;
  const steps = order.steps ? { steps: order.steps } : {};
  const wish = {
    text: line.text,
    language: line.target_lang || order.language,
    voice,
    moods: await weightsOf(line.direction ?? ''),
    speed: line.speed || order.speed,
    mastered: line.effect_preset !== 'raw',
    craft: { ...steps, guidance: order.guidance, seed: turn },
  } satisfies Wish;
  const model = speakerFor(service, service.activeEngine, wish.language);
  // The clip of a line without such words keeps its name, and so does one that the built-in voice speaks.
  const clipOf = (recorded: boolean) =>
    digest([
      said === line.text ? wish : { ...wish, said },
      writeVoice(voice),
      slot,
      room,
      order.timing,
      order.fit,
      ...(model ? [model.id] : recorded ? ['recorded'] : []),
    ]);
  return { wish, slot, room, clipOf };
}
