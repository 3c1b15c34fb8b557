import { tr } from '#page/i18n/index.ts';

/** Quieter than any room. */
const SILENT = 0.003;
/** Somebody may speak, but hardly above the microphone's own noise. */
const FAINT = 0.01;
/** What is louder for less than that part of a clip is no voice, but a knock against the table. */
const BRIEF = 0.1;
/** Of what is as loud as the voice gets; below it is a pause. */
const HEARD = 0.1;
const STEP_S = 0.05;
/** Less than a word. */
const SHORTEST_S = 0.4;

export interface ClipFault {
  reason: string;
  /** Nothing at all is to be heard in it. */
  silent?: true;
}

/** Why no voice can be learnt from a clip, as far as its loudness tells. Whether it is speech, the backend hears. */
export async function findClipFault(clip: Blob): Promise<ClipFault | undefined> {
  const { openRecording } = await import('#page/lib/audio/open-recording.ts');
  try {
    const recording = await openRecording(clip);
    if (!recording) return { reason: tr('tts_errors.no_audio_track') };
    const loudest = await recording.listen(new AbortController().signal, () => undefined);
    if (loudest < SILENT) return { reason: tr('recording.silent'), silent: true };
    const steps: number[] = [];
    for (let at = 0; at < recording.duration; at += STEP_S) steps.push(loudest * recording.loudness(at, at + STEP_S));
    const voice = steps.toSorted((one, other) => other - one)[Math.floor(steps.length * BRIEF)]!;
    const heard = steps.filter((step) => step > Math.max(SILENT, voice * HEARD));
    if (heard.length * STEP_S >= SHORTEST_S) return undefined;
    return { reason: tr(loudest < FAINT ? 'recording.too_quiet' : 'recording.too_short') };
  } catch {
    // It plays, or the backend has read it: that this window can't look into it says nothing against it.
    return undefined;
  }
}
