import type { TranscriptionAnswer } from '#shared/wire/transcripts.ts';
import { describeDiarisers } from '../engines/diarisers.ts';
import { listening } from '../engines/availability.ts';
import type { Service } from '../service.ts';
import { readableSound } from '../speech/readable-sound.ts';
import { type Recording, transcribe } from './transcribe.ts';

type Transcript = TranscriptionAnswer & Required<Pick<TranscriptionAnswer, 'text' | 'duration_s' | 'segments'>>;

interface Wish {
  /** Who says what is wanted, too. */
  speakers?: boolean;
  /** The language, where somebody has told it. */
  spoken?: string | undefined;
  /** Who listens, if not who does it for recordings. */
  ears?: ReturnType<typeof listening>;
}

/**
 * What is said in a recording of any length, and by whom where that is asked for. Without an engine that tells speakers
 * apart the transcript is still good.
 */
export async function writeTranscript(
  service: Service,
  { path: recording, signal }: Recording,
  { speakers = false, spoken, ears }: Wish,
): Promise<Transcript> {
  const path = await readableSound(recording, signal);
  const { segments, ...heard } = await transcribe(service, { path, signal }, spoken, ears);
  const lines = segments.map(({ start, end, text }) => ({ start, end, text }));
  const transcript: Transcript = {
    ...heard,
    segments: lines,
    // Somebody speaks, and the words are unknown: that is no silence.
    ...(!heard.text.trim() && lines.length > 0 && { model_silent: true }),
  };
  if (!speakers) return transcript;
  const { active, installed, reason } = describeDiarisers(service);
  if (!active || !installed)
    return { ...transcript, diarization_error: reason || 'No engine that tells speakers apart is chosen' };
  const numbers = (await service.workshop.run('tellApart', { path, stretches: lines }, signal)) ?? [];
  const names = numbers.map((number) => `Speaker ${number + 1}`);
  return {
    ...transcript,
    segments: lines.map((segment, at) => ({ ...segment, speaker: names[at] })),
    speakers: [...new Set(names)],
  };
}
