import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { TranscriptionAnswer } from '#shared/wire/transcripts.ts';
import { listening } from '../engines/availability.ts';
import { describeDiarisers } from '../engines/diarisers.ts';
import type { Service } from '../service.ts';
import { TURN_PAUSE_S } from '../speech/detector.ts';
import { commonCode } from '../speech/languages.ts';
import { readableSound } from '../speech/readable-sound.ts';
import type { SpokenLine } from '../speech/spread-text.ts';
import { findWords, type Listening, transcribe } from './transcribe.ts';

interface Line extends SpokenLine {
  speaker?: number;
}

type Transcript = TranscriptionAnswer & Required<Pick<TranscriptionAnswer, 'text' | 'duration_s' | 'segments'>>;

/** A conversation of several takes is no take itself: who says what in it is found line by line, as in a film. */
async function hearConversation(service: Service, recording: Listening): Promise<Line[]> {
  // A server that heard nothing need not listen twice.
  if (listening(service).engine === OUTSIDE_ASR_ENGINE) return [];
  const { known } = await findWords(service, recording);
  const { path, signal } = recording;
  const speech = (await service.workshop.run('findPauses', { path, pause: TURN_PAUSE_S }, signal)) ?? [];
  const heard = await service.workshop.run('hearFilm', { path, speech, known }, signal);
  return heard?.lines.some(({ text }) => text) ? heard.lines : [];
}

/**
 * What is said in a recording of any length, and by whom where that is asked for. Words are never guessed, and without
 * an engine that tells speakers apart the transcript is still good. `spoken`: the language, where somebody has told it.
 */
export async function writeTranscript(
  service: Service,
  recording: Listening,
  speakers: boolean,
  spoken?: string,
): Promise<Transcript> {
  const { signal } = recording;
  const path = await readableSound(recording.path, signal);
  const whole = await transcribe(service, { path, signal }, spoken);
  const lines: Line[] =
    whole.text || whole.segments.length === 0 ? [] : await hearConversation(service, { path, signal });
  const text = whole.text || lines.flatMap((line) => line.text || []).join(' ');
  const segments: Line[] = lines.length > 0 ? lines : whole.segments;
  // Somebody speaks, and the words are unknown: that is no silence.
  const silent = !text.trim() && segments.length > 0;
  const transcript: Transcript = {
    ...whole,
    text,
    language: (text && commonCode(whole.language, text)) || whole.language,
    segments: segments.map(({ start, end, text: words }) => ({ start, end, text: words })),
    ...(silent && { model_silent: true, own_takes_only: listening(service).engine !== OUTSIDE_ASR_ENGINE }),
  };
  if (!speakers) return transcript;
  const { active, installed, reason } = describeDiarisers(service);
  if (!active || !installed)
    return { ...transcript, diarization_error: reason || 'No engine that tells speakers apart is chosen' };
  const numbers =
    lines.length > 0
      ? lines.map(({ speaker = 0 }) => speaker)
      : ((await service.workshop.run('tellApart', { path, stretches: segments }, signal)) ?? []);
  const names = numbers.map((number) => `Speaker ${number + 1}`);
  return {
    ...transcript,
    segments: transcript.segments.map((segment, at) => ({ ...segment, speaker: names[at] })),
    speakers: [...new Set(names)],
  };
}
