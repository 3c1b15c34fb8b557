import { tr } from '#page/i18n/index.ts';

/** Quieter than any room. */
const SILENT = 0.003;
/** Of the loudest moment; below it is a pause. */
const HEARD = 0.1;
const STEP_S = 0.05;
/** Less than a word. */
const SHORTEST_S = 0.4;

/** Why no voice can be learnt from a clip, as far as its loudness tells. Whether it is speech, the backend hears. */
export async function findClipFault(clip: Blob): Promise<string | undefined> {
  const { openRecording } = await import('#page/lib/audio/open-recording.ts');
  try {
    const recording = await openRecording(clip);
    if (!recording) return tr('tts_errors.no_audio_track');
    const loudest = await recording.listen(new AbortController().signal, () => undefined);
    if (loudest < SILENT) return tr('recording.silent');
    let heard = 0;
    for (let at = 0; at < recording.duration; at += STEP_S)
      if (recording.loudness(at, at + STEP_S) > HEARD) heard += STEP_S;
    return heard < SHORTEST_S ? tr('recording.too_short') : undefined;
  } catch {
    // It plays, or the backend has read it: that this window can't look into it says nothing against it.
    return undefined;
  }
}
