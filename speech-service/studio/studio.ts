import { setTimeout as wait } from 'node:timers/promises';
import { clamp } from '#shared/utils/clamp.ts';
import type { Engine } from '../engines/catalogue.ts';
import { requireVoiceModel, sayFor, soundOf } from '../engines/voice-model.ts';
import type { Extract } from '../native/ports.ts';
import { withoutRespellings } from '../pronunciation/dictionary.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { deliver } from '../speech/delivery.ts';
import { readOut } from '../speech/reading/read-out.ts';
import { type Hear, type HearTake, perform, type Recital, recite } from '../speech/recital.ts';
import { type Craft, USUAL_CRAFT } from '../speech/refinement.ts';
import { splitScript } from '../speech/script.ts';
import type { Voice } from '../speech/voice.ts';
import type { Bits } from '../sound/wav.ts';
import { spendOn } from '../state/work-times.ts';
import { say } from '../texts.ts';
import { lineSpeaker } from './line-speaker.ts';
import { pauseFillOf } from './pause-fill.ts';
import { requireLanguage } from './require-language.ts';
import { withinTimeLimit } from './time-limits.ts';

export interface Wish {
  text: string;
  /** The same with the taught words as they are said, where that is settled already. */
  said?: string | undefined;
  /** The saved voice that speaks: it has taught words of its own. */
  speaker?: string | undefined;
  /** Another engine than the one in use. */
  engine?: Engine;
  language?: string | undefined;
  /** What the voice speaks as a rule; the text may tell otherwise. */
  usualLanguage?: string | undefined;
  voice: Voice;
  /** A recording of that voice, unless it is a saved one. */
  clip?: Extract | undefined;
  speed?: number | undefined;
  /** Weights of the eight moods. */
  moods?: readonly number[] | undefined;
  bits?: Bits;
  mastered?: boolean;
  seconds?: number | undefined;
  craft?: Partial<Craft>;
  /** False for what began before English had the voices of recorded people. */
  recorded?: boolean | undefined;
  /** Somebody listens while it is being made. */
  isHeard?: boolean;
  /** A part of something long, for which no take waits. */
  isLongWork?: boolean;
}

/** Somebody who listens while it is being made waits for every step. */
export const PREVIEW_STEPS = 8;
const STAGES = ['importing', 'loading_weights', 'compiling'];

/** Speaks a text into a WAV file; gives its length and language. */
export function speak(service: Service, wish: Wish, path: string, signal: AbortSignal, hear?: HearTake) {
  const { recital, language, sayLine } = prepare(service, { ...wish, isHeard: hear !== undefined });
  return service.activity.during('generate', async () => {
    await loadModel(service, signal);
    const seconds = await withinTimeLimit(service.environment, signal, (limited) =>
      recite(sayLine, recital, path, limited, hear),
    );
    return { seconds, language };
  });
}

/** For what a full service brings along ready-made: it has to be there before any model is. */
export function speakInAdvance(service: Service, wish: Wish, path: string, signal: AbortSignal) {
  const { recital, sayLine } = prepare(service, { ...wish, said: wish.text });
  return recite(sayLine, recital, path, signal);
}

/** Speaks a text and hands each stretch over as soon as it is ready, as 16-bit samples. */
export function speakAloud(service: Service, wish: Wish, signal: AbortSignal, hear: Hear) {
  const { recital, sayLine } = prepare(service, { ...wish, isHeard: true, bits: 16, craft: { steps: PREVIEW_STEPS } });
  return service.activity.during('preview', async () => {
    await loadModel(service, signal);
    await perform(sayLine, recital, signal, hear);
  });
}

/** Control characters are orders to the synthesizer, and a zero ends its text. */
const UNSPOKEN = /[^\P{Cc}\s]/gu;

/** What is to be spoken, in stretches, and how. */
export function prepare(service: Service, wish: Wish) {
  const { conditions } = service;
  const { engine = service.activeEngine } = wish;
  const text = withoutRespellings(wish.text.replaceAll(UNSPOKEN, ''));
  const language = requireLanguage(wish.language, text, wish.usualLanguage);
  const { voice, speaker, clip } = wish;
  const task = wish.isLongWork ? 'narrate' : 'speak';
  const { sayLine, isBuiltIn } = lineSpeaker(service, task, {
    engine,
    language: language.name,
    voice,
    speaker,
    clip,
  });
  const taught = wish.said ?? sayFor(service, engine, wish.text, { language: language.code, speaker });
  const written = taught.replaceAll(UNSPOKEN, '');
  const said = isBuiltIn ? readOut(written, language.code) : written;
  const script = splitScript(said, engine.expression_caps?.tags ?? [], wish.isHeard);
  if (!script.some(({ words }) => words)) throw new Refusal(422, say('There is nothing to speak in this text'));
  const { pitch, pace, brightness } = soundOf(service, engine);
  const wanted = { ...USUAL_CRAFT, ...wish.craft };
  const craft = { ...wanted, balance: clamp(wanted.balance + brightness, 0, 10) };
  // Guidance says how much the directions count.
  const moods = (wish.moods ?? []).map((weight) => weight * (1 + (craft.guidance - 2) / 4));
  const recital: Recital = {
    craft,
    text,
    script,
    pauseFill: pauseFillOf(service).mode,
    language: language.code,
    ...deliver(voice, (wish.speed ?? 1) * pace, moods),
    lift: pitch,
    recorded: wish.recorded ?? true,
    bits: wish.bits ?? 16,
    mastered: wish.mastered ?? true,
    seconds: wish.seconds,
    secondsPerCharacter: conditions.secondsPerCharacter,
    // A model speaks one after the other.
    atOnce: isBuiltIn ? service.workshop.speakers : 1,
  };
  return { recital, language: language.name, sayLine };
}

/** Ends with a refusal when the engine in use can't speak. */
export async function loadModel(service: Service, signal: AbortSignal) {
  const { conditions } = service;
  requireVoiceModel(service);
  if (service.loaded) return;
  service.loadFailure = undefined;
  const endLoading = spendOn('loading');
  try {
    if (conditions.loadStageMs > 0)
      for (const [i, stage] of STAGES.entries()) {
        service.loading = { stage, progress: Math.round((i / STAGES.length) * 100) };
        if (i === 0) service.announce('model_status');
        await wait(conditions.loadStageMs, undefined, { signal });
      }
    if (conditions.loadFailure) {
      service.loadFailure = conditions.loadFailure;
      throw new Refusal(500, conditions.loadFailure);
    }
    service.loaded = true;
  } finally {
    endLoading();
    service.loading = undefined;
    service.announce('model_status');
  }
}
