/*
 * Opens a recording for trimming and hands a component either the opened recording or a translated
 * reason why there is none. `open` turns whatever fails on the way into such a reason, so its
 * caller has one kind of result to handle. The hook stores each result with the source it belongs
 * to.
 */
import { useEffect, useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { fetchAddress } from '#page/lib/api/client.ts';
import type { OpenRecording } from '#page/lib/audio/open-recording.ts';
import { MIN_TRIM_SECONDS } from '#page/lib/audio/trim.ts';

interface Opened {
  recording: OpenRecording | null;
  /** Why there is none. */
  error: string | null;
}

const NONE: Opened = { recording: null, error: null };

async function open(src: string | Blob, signal: AbortSignal): Promise<Opened> {
  const failed = (error: string) => ({ recording: null, error });
  try {
    const file = typeof src === 'string' ? await (await fetchAddress(src, { signal })).blob() : src;
    const { openRecording } = await import('#page/lib/audio/open-recording.ts');
    const recording = await openRecording(file);
    if (!recording) return failed(tr('tts_errors.no_audio_track'));
    return recording.duration < MIN_TRIM_SECONDS ? failed(tr('recording.too_short')) : { recording, error: null };
  } catch (error) {
    // What a decoder says of a file that it can't read helps nobody.
    const detail = error instanceof ApiError ? ` ${error.detail}` : '';
    return failed(tr('trimmer.audio_load_failed') + detail);
  }
}

/** A recording of the backend, or a file that was picked here. */
export function useRecordingFile(src: string | Blob): Opened {
  const [opened, setOpened] = useState<Opened & { of: string | Blob }>({ ...NONE, of: src });
  useEffect(() => {
    const left = new AbortController();
    // The signal is aborted when the source changes or the component goes, so a slow, older result
    // can't replace a newer one.
    void open(src, left.signal).then((result) => !left.signal.aborted && setOpened({ ...result, of: src }));
    return () => left.abort();
  }, [src]);
  // Just after `src` changes the state still holds the former source's result, so neither a
  // recording nor an error is given out.
  return opened.of === src ? opened : NONE;
}
