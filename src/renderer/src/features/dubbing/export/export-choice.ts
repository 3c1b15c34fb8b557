import { clampBedLevel, type DubExportFormat, ORIGINAL } from '#page/lib/dubbing/export-preferences.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';

export const isSubtitles = (format: DubExportFormat): boolean =>
  format === 'srt' || format === 'vtt' || format === 'ass';

type ExportedSession = Pick<
  DubSession,
  'jobId' | 'inputType' | 'target' | 'tracks' | 'generatedTiming' | 'timingByLang' | 'exportOptions'
>;

/** What an export would be made of now: what was chosen, as far as the dub has it, and what is usual for the rest. */
export function exportChoice(session: ExportedSession, hasLines: boolean) {
  const { jobId, inputType, target, tracks, exportOptions: chosen } = session;
  const isFilm = inputType === 'video';
  const format = chosen.format && (isFilm || chosen.format !== 'mp4') ? chosen.format : isFilm ? 'mp4' : 'wav';
  const undubbed = tracks.length === 0;
  const all = [ORIGINAL, ...tracks];
  const selected = all.filter((track) => !chosen.excluded?.includes(track));
  const choices = format === 'mp4' ? selected : undubbed ? [ORIGINAL] : tracks;
  const shown = translationTargetCode(target);
  const track =
    choices.find((choice) => choice === chosen.track) ??
    choices.find((choice) => choice === shown) ??
    choices.find((choice) => choice !== ORIGINAL) ??
    choices[0] ??
    '';
  // A stretched film has other times than its lines. The picture goes by the speech that plays first.
  const timing = track === ORIGINAL ? undefined : (session.timingByLang[track] ?? session.generatedTiming);
  const burnPossible = timing !== 'stretch_video';
  const fromTranscript = isSubtitles(format) || (format === 'mp4' && undubbed);
  const burn = (chosen.burn ?? false) && burnPossible;
  return {
    format,
    all,
    selected,
    choices,
    track,
    /** The languages whose speech is in it. */
    spoken: (format === 'mp4' ? selected : [track]).filter((code) => code !== ORIGINAL && !isSubtitles(format)),
    undubbed,
    burnPossible,
    /** The words of the lines are in it. */
    saysLines: fromTranscript || (format === 'mp4' && burn),
    preserveBg: chosen.preserveBg ?? true,
    bedLevel: clampBedLevel(chosen.bedLevel ?? 100),
    burn,
    dual: chosen.dual ?? false,
    karaoke: chosen.karaoke ?? false,
    bitrate: chosen.bitrate ?? '192',
    ready: Boolean(jobId && track) && (fromTranscript ? hasLines : !undubbed),
  };
}
export type ExportChoice = ReturnType<typeof exportChoice>;
