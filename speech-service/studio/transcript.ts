import type { TranscriptionAnswer } from '#shared/wire/transcripts.ts';
import { listening } from '../engines/availability.ts';
import type { Service } from '../service.ts';
import { readableSound } from '../sound/readable-sound.ts';
import type { Notes } from './hear-words.ts';
import { saySpeaker } from './say-speaker.ts';
import { tellApart } from './tell-apart.ts';
import { plain, type Recording, transcribe } from './transcribe.ts';

type Transcript = TranscriptionAnswer & Required<Pick<TranscriptionAnswer, 'text' | 'duration_s' | 'segments'>>;

interface Wish {
  /** Who says what is wanted, too. */
  speakers?: boolean;
  /** The language, where somebody has told it. */
  spoken?: string | undefined;
  /** Who listens, if not who does it for recordings. */
  ears?: ReturnType<typeof listening> | undefined;
  /** By it others can ask how far it is. */
  name?: string | undefined;
}

/** How much of the work is to write the words down, where who says them is wanted, too. */
const WORDS = 0.8;

/** What is said in a recording of any length, and by whom where that is asked for. */
export const writeTranscript = (service: Service, recording: Recording, wish: Wish): Promise<Transcript> =>
  service.halfHeard.during(recording, wish.name, (notes) => write(service, recording, wish, notes));

async function write(
  service: Service,
  { path: recording, signal }: Recording,
  { speakers = false, spoken, ears }: Wish,
  notes: Notes,
): Promise<Transcript> {
  const path = await readableSound(recording, signal);
  const tell = (share: number) => notes.tell(speakers ? share * WORDS : share);
  const heard = await transcribe(service, { path, signal, notes: { ...notes, tell } }, spoken, ears);
  const transcript: Transcript = {
    ...plain(heard),
    // Somebody speaks, and the words are unknown: that is no silence.
    ...(!heard.text.trim() && heard.lines.length > 0 && { model_silent: true }),
  };
  if (!speakers) return transcript;
  const toldApart = await tellApart(service, path, { signal });
  const told = await service.workshop.run('hearFilm', { path, words: heard.lines, toldApart }, signal);
  const segments = (told?.lines ?? []).map(({ speaker, ...line }) => ({ ...line, speaker: saySpeaker(speaker) }));
  return { ...transcript, segments, speakers: [...new Set(segments.map(({ speaker }) => speaker))] };
}
