import { useEffect, useRef, useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { checkClip, REF_HARD_MAX_SECONDS, setReferenceFile } from '#page/lib/voices/reference-clip.ts';

const SOUNDS = ['.mp3', '.wav', '.m4a', '.flac', '.ogg', '.aac', '.webm'];
const FILMS = ['.mp4', '.mov', '.mkv', '.m4v'];
export const CLIP_ACCEPT = ['audio/*', 'video/*', ...SOUNDS, ...FILMS].join(',');

/** Systems that don't know a format give its files no type. */
const isOf = (type: string, endings: readonly string[], file: File): boolean =>
  file.type.startsWith(type) || endings.some((ending) => file.name.toLowerCase().endsWith(ending));

/** Told of a clip that would do, when it is not to speak at once. */
export type OnAccept = (file: File, durationSeconds: number | null) => void;

/** A recording or film of which a part has to be chosen. */
interface Long {
  file: File;
  reason?: string | undefined;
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

  async function take(file: File): Promise<void> {
    newest.current = file;
    setProblem(undefined);
    if (file.size === 0) return setProblem(tr('tts_errors.no_audio_track'));
    if (!isOf('audio/', SOUNDS, file)) {
      if (isOf('video/', FILMS, file)) setLong({ file });
      else setProblem(tr('clone.unsupported_audio'));
      return;
    }
    const check = onAccept ? checkClip : setReferenceFile;
    const { ok, durationSeconds, unreadable, playable = file } = await check(file);
    if (newest.current !== file) return;
    // A part that won't do leaves the recording there, to choose another one.
    if (unreadable) return setProblem(unreadable);
    if (ok) {
      setLong(null);
      return onAccept?.(playable, durationSeconds);
    }
    const duration = Math.round(durationSeconds ?? 0);
    setLong({ file: playable, reason: tr('tts_errors.too_long', { duration, max: REF_HARD_MAX_SECONDS }) });
  }
  const forgetLong = () => {
    newest.current = null;
    setProblem(undefined);
    setLong(null);
  };
  return { take: (file: File) => void take(file), long, forgetLong, problem };
}
