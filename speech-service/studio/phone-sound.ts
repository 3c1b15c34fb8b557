import { whyNot } from '../engines/availability.ts';
import { type Engine, PRESETS, runningEngine } from '../engines/catalogue.ts';
import { Refusal, notFound } from '../refusal.ts';
import type { Service } from '../service.ts';
import { designVoice } from '../speech/designed-voice.ts';
import { LINE_RATE, OUTPUT_RATE } from '../sound/rates.ts';
import { resample } from '#shared/utils/resample.ts';
import { formatOf, readSamples } from '../sound/wav.ts';
import { say, sayPhrase } from '../texts.ts';
import { voiceOfProfile } from './sample.ts';
import { inRank } from '../state/waiting-line.ts';
import { speakAloud } from './studio.ts';

export interface PhoneWish {
  text: string;
  /** Empty: the usual voice. */
  voice_id: string;
  /** Empty: the engine in use. */
  engine?: string;
  /** Unless the text tells it. */
  language?: string;
}

/** The engine that was chosen for the phone, or the one in use. */
export const engineForPhone = (service: Service, id?: string): Engine =>
  id ? runningEngine(service.shelf, id) : service.activeEngine;

/** Speaks a text in the sound of a phone, and hands over each stretch as soon as it is ready. */
export async function speakForPhone(
  service: Service,
  { text, voice_id, engine: id, language }: PhoneWish,
  signal: AbortSignal,
  hear: (sound: Int16Array<ArrayBuffer>) => void,
): Promise<void> {
  const engine = engineForPhone(service, id);
  const reason = whyNot(service, engine);
  if (reason) throw new Refusal(409, sayPhrase(reason));
  const profile = service.voices.find(voice_id);
  if (voice_id && !profile) throw notFound(say('Voice not found'));
  const voice = profile ? voiceOfProfile(profile) : (PRESETS[engine.default_voice ?? ''] ?? designVoice({}, 0));
  const known = { usualLanguage: profile?.language, speaker: profile?.id };
  const wish = { text, language, engine, voice, ...known };
  await inRank('phone', () =>
    speakAloud(service, wish, signal, (samples) => hear(toPhone(readSamples(samples, formatOf(16, OUTPUT_RATE))))),
  );
}

/** What the synthesizer has made, as it is heard over a phone. */
export const toPhone = (samples: Float32Array) =>
  Int16Array.from(resample(samples, OUTPUT_RATE, LINE_RATE), (sample) =>
    Math.round(Math.max(-1, Math.min(1, sample)) * 0x7fff),
  );
