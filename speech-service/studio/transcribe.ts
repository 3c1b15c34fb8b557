import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import { listening } from '../engines/availability.ts';
import { LISTENER, type Model } from '../models/catalogue.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Known } from '../speech/find-takes.ts';
import type { KnownVoice } from '../speech/hear-film.ts';
import { commonCode } from '../speech/languages.ts';
import { readableSound, unreadable } from '../speech/readable-sound.ts';
import { spreadText, type SpokenLine } from '../speech/spread-text.ts';
import { demoTakes } from './demo-scene.ts';

/** Looking further back would take longer than speaking. */
const REMEMBERED = 200;

/** A recording that lies on disk, and who waits for what is heard in it. */
export interface Listening {
  path: string;
  signal: AbortSignal;
}

export async function listen(service: Service, { path, signal }: Listening, known: readonly Known[] = []) {
  const readable = await readableSound(path, signal);
  const heard = await service.workshop.run('listen', { path: readable, known }, signal);
  if (!heard) throw unreadable();
  return heard;
}

export const canListen = (service: Service): boolean => {
  const { engine, model } = listening(service);
  return engine === OUTSIDE_ASR_ENGINE ? service.transcriptionServer.configured : model !== undefined;
};

/** The takes that a recording may be, for as far back as the model in use remembers. */
function knownTakes(service: Service, model: Model | undefined): KnownVoice[] {
  const { takes } = service;
  if (!model) {
    const { repo_id, label, megabytes } = LISTENER;
    throw new Refusal(409, {
      error: 'asr_model_missing',
      recommended: { repo_id, label, size_gb: megabytes / 1024 },
      message: 'No model that recognises speech is installed',
    });
  }
  const spoken = takes.list.filter(({ mode }) => mode !== 'effect');
  const remembered = spoken.slice(0, model.remembers ?? REMEMBERED);
  return [
    ...remembered.map(({ audio_path, text, duration_seconds, voice, language }) => ({
      path: takes.pathOf(audio_path),
      text,
      seconds: duration_seconds,
      voice,
      language,
    })),
    ...demoTakes(service),
    ...service.familiar,
  ];
}

/** Where the words of a film come from: a server has written them down, or they are those of known takes. */
export async function findWords(service: Service, { path, signal }: Listening, { engine, model } = listening(service)) {
  if (engine !== OUTSIDE_ASR_ENGINE) return { known: knownTakes(service, model) };
  const { segments, language } = await service.transcriptionServer.transcribe(path, signal);
  return { known: [], words: segments, language };
}

type HeardWords = Required<Pick<TranscriptionResult, 'text' | 'duration_s'>> &
  Pick<TranscriptionResult, 'language'> & { segments: SpokenLine[] };

/**
 * What is said in a recording, if it is a take that is known. Neither its words nor their language are guessed.
 * `spoken`: the language, where somebody has told it.
 */
export async function transcribe(service: Service, recording: Listening, spoken?: string): Promise<HeardWords> {
  const { engine, model } = listening(service);
  if (engine === OUTSIDE_ASR_ENGINE)
    return await service.transcriptionServer.transcribe(
      await readableSound(recording.path, recording.signal),
      recording.signal,
      { language: spoken && commonCode(spoken) },
    );
  const known = knownTakes(service, model);
  const { text = '', stretches, seconds } = await listen(service, recording, known);
  service.listens = true;
  const whole = { start: stretches[0]?.start ?? 0, end: stretches.at(-1)?.end ?? seconds };
  return {
    text,
    language: text && known.find((take) => take.text === text)?.language,
    duration_s: seconds,
    // Where somebody speaks is known also when the words are not.
    segments: text ? spreadText(text, whole, stretches) : stretches.map((stretch) => ({ ...stretch, text: '' })),
  };
}
