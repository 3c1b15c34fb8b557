import { useEffect, useRef, useState } from 'react';
import { acceptEndings, endsAs, FILM_ENDINGS, SOUND_ENDINGS } from '#shared/utils/media-endings.ts';
import { tr } from '#page/i18n/index.ts';
import { forgetUnfinished, type RecordingPlace } from '#page/lib/recording/kept-sound.ts';
import type { Reception } from '#page/lib/recording/recording.ts';
import { checkClip, REF_HARD_MAX_SECONDS, referenceStore, setReferenceFile } from '#page/lib/voices/reference-clip.ts';

/** Recorders in browsers make it, mostly without a picture. */
const SOUNDS = [...SOUND_ENDINGS, 'webm'];
export const CLIP_ACCEPT = `audio/*,video/*,${acceptEndings([...SOUNDS, ...FILM_ENDINGS])}`;

/** Systems that don't know a format give its files no type. */
const isOf = (type: string, endings: readonly string[], file: File): boolean =>
  file.type.startsWith(type) || endsAs(file.name, endings);

/** Told of a clip that would do, when it is not to speak at once. */
export type OnAccept = (file: File, durationSeconds: number | null) => void;

/** A recording or film of which a part has to be chosen. */
interface Long {
  file: File;
  reason?: string | undefined;
  /** It was recorded here, and waits there until a part of it is safe. */
  place?: RecordingPlace | undefined;
}

/**
 * Takes recordings as clips, or says why one can't be: only the newest counts, however it came. `refusal` is what the
 * backend says of the last one.
 */
export function useClipPick(onAccept?: OnAccept, refusal?: string) {
  const newest = useRef<File>(null);
  const [long, setLong] = useState<Long | null>(null);
  const [problem, setProblem] = useState(refusal);
  // What is still being measured when the place for clips goes is nobody's.
  useEffect(() => () => void (newest.current = null), []);

  function refuse(reason: string, reception: Reception = 'told'): Reception {
    setProblem(reason);
    return reception;
  }

  /** `place`: where it was recorded. */
  async function take(file: File, place?: RecordingPlace): Promise<Reception | undefined> {
    newest.current = file;
    setProblem(undefined);
    if (file.size === 0) return refuse(tr('tts_errors.no_audio_track'));
    if (!isOf('audio/', SOUNDS, file)) {
      if (!isOf('video/', FILM_ENDINGS, file)) return refuse(tr('clone.unsupported_audio'));
      setLong({ file });
      return 'undecided';
    }
    const about = { recorded: place !== undefined, part: long !== null };
    const checking = onAccept ? checkClip(file) : setReferenceFile(file, about);
    const { ok, durationSeconds, unreadable, silent, playable = file } = await checking;
    const speaks = referenceStore.getState().file === playable;
    // The unsaved clip is kept also when the place for clips has gone meanwhile, and not when another voice was chosen.
    if (newest.current !== file || (ok && !onAccept && !speaks)) return speaks ? undefined : 'undecided';
    // The measure may be wrong, and what was recorded is nowhere else.
    if (unreadable) return refuse(unreadable, place && !silent ? 'failed' : 'told');
    if (ok) {
      setLong(null);
      onAccept?.(playable, durationSeconds);
      return undefined;
    }
    const duration = Math.round(durationSeconds ?? 0);
    setLong({ file: playable, reason: tr('tts_errors.too_long', { duration, max: REF_HARD_MAX_SECONDS }), place });
    return 'undecided';
  }

  /** A part that won't do leaves the recording there, to choose another one. */
  async function takePart(part: File): Promise<void> {
    const reception = await take(part, long?.place);
    if (!reception && long?.place) forgetUnfinished(long.place);
  }
  const forgetLong = () => {
    newest.current = null;
    setProblem(undefined);
    setLong(null);
  };
  return { take, takePart, long, forgetLong, problem };
}
