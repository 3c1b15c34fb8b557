/*
 * Reads a recording into an `AudioBuffer` for a component, or tells why that failed. Inside the
 * effect each failure is thrown, and the second handler of `then` turns it into text through
 * `reasonOf`. The state remembers its source, so a result is shown only for the source that is
 * asked for now.
 */
import { useEffect, useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { ApiError, describeError } from '#page/lib/api/api-error.ts';
import { apiFetch } from '#page/lib/api/client.ts';
import { probeAudioDuration } from '#page/lib/audio/probe-duration.ts';
import { decodeToMonoLowRate, MIN_TRIM_SECONDS } from '#page/lib/audio/trim.ts';

interface Sound {
  sound: AudioBuffer | null;
  /** Why there is none. */
  error: string | null;
}

const NONE: Sound = { sound: null, error: null };

/** A recording's sound, from the backend or from a file that was picked here. */
export function useSound(src: string | Blob): Sound {
  const [read, setRead] = useState<Sound & { of: string | Blob }>({ ...NONE, of: src });
  useEffect(() => {
    const left = new AbortController();
    const { signal } = left;
    const load = async () => {
      const file = typeof src === 'string' ? await (await apiFetch(src, { signal })).blob() : src;
      // The length is probed only after decoding has failed: null means that the file can't be
      // read, a number that it plays but has no sound.
      const sound = await decodeToMonoLowRate(file).catch(async () => {
        // A film that plays, but says nothing.
        throw new Error(
          tr((await probeAudioDuration(file)) === null ? 'trimmer.audio_load_failed' : 'tts_errors.no_audio_track'),
        );
      });
      if (sound.duration < MIN_TRIM_SECONDS) throw new Error(tr('recording.too_short'));
      return sound;
    };
    load().then(
      (sound) => !signal.aborted && setRead({ of: src, sound, error: null }),
      (error: unknown) => !signal.aborted && setRead({ of: src, sound: null, error: reasonOf(error) }),
    );
    return () => left.abort();
  }, [src]);
  return read.of === src ? read : NONE;
}

/**
 * Errors thrown in `load` already carry translated text, so only a backend's error gets the
 * general sentence before its detail.
 */
const reasonOf = (error: unknown) =>
  error instanceof ApiError ? `${tr('trimmer.audio_load_failed')} ${error.detail}` : describeError(error);
