import * as v from 'valibot';
import { ifSound, soundList } from '#shared/utils/stored.ts';

/** In the order in which people choose among them. */
export const DUB_EXPORT_FORMATS = ['mp4', 'wav', 'mp3', 'srt', 'vtt', 'ass', 'stems', 'clips'] as const;
export const DUB_EXPORT_BITRATES = ['128', '192', '256', '320'] as const;

/** Stands for the film's own sound among the tracks; a dub is named by its language. */
export const ORIGINAL = 'original';

const MAX_BED_LEVEL = 400;
export const PLAIN_BED_LEVEL = 100;

/** How loud the film's own background stays, in percent. */
export function clampBedLevel(value: unknown): number {
  const level = Number(value);
  return Number.isFinite(level) ? Math.round(Math.min(Math.max(level, 0), MAX_BED_LEVEL)) : PLAIN_BED_LEVEL;
}

const flag = ifSound(v.boolean());

/** Only what somebody has chosen. */
export const exportPreferences = v.object({
  format: ifSound(v.picklist(DUB_EXPORT_FORMATS)),
  track: ifSound(v.string()),
  excluded: ifSound(soundList(v.string())),
  preserveBg: flag,
  /** In percent. */
  bedLevel: ifSound(
    v.pipe(
      v.number(),
      v.finite(),
      v.transform((level) => clampBedLevel(level)),
    ),
  ),
  burn: flag,
  dual: flag,
  karaoke: flag,
  /** Earlier versions had a number. */
  bitrate: ifSound(v.pipe(v.union([v.string(), v.number()]), v.transform(String), v.picklist(DUB_EXPORT_BITRATES))),
});
export type DubExportOptions = v.InferOutput<typeof exportPreferences>;
export type DubExportFormat = (typeof DUB_EXPORT_FORMATS)[number];
