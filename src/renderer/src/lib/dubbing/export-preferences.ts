import { isRecord } from '#shared/utils/parse-record.ts';
import type { DubExportFormat, DubExportOptions } from './dub-session.ts';

/** In the order in which people choose among them. */
export const DUB_EXPORT_FORMATS = [
  'mp4',
  'wav',
  'mp3',
  'srt',
  'vtt',
  'ass',
  'stems',
  'clips',
] as const satisfies DubExportFormat[];
export const DUB_EXPORT_BITRATES = ['128', '192', '256', '320'] as const;

const MAX_BED_LEVEL = 400;
export const PLAIN_BED_LEVEL = 100;

/** How loud the film's own background stays, in percent. */
export function clampBedLevel(value: unknown): number {
  const level = Number(value);
  return Number.isFinite(level) ? Math.round(Math.min(Math.max(level, 0), MAX_BED_LEVEL)) : PLAIN_BED_LEVEL;
}

/** Of stored choices, those that still mean something. */
export function restoreExportPreferences(raw: unknown): DubExportOptions {
  if (!isRecord(raw)) return {};
  const { format, track, excluded, bedLevel, bitrate } = raw;
  const restored: DubExportOptions = {};
  const knownFormat = DUB_EXPORT_FORMATS.find((known) => known === String(format));
  if (knownFormat) restored.format = knownFormat;
  if (typeof track === 'string') restored.track = track;
  if (Array.isArray(excluded)) restored.excluded = excluded.filter((entry) => typeof entry === 'string');
  for (const flag of ['preserveBg', 'burn', 'dual', 'karaoke'] as const) {
    const value = raw[flag];
    if (typeof value === 'boolean') restored[flag] = value;
  }
  if (Number.isFinite(bedLevel)) restored.bedLevel = clampBedLevel(bedLevel);
  const knownBitrate = DUB_EXPORT_BITRATES.find((known) => known === String(bitrate));
  if (knownBitrate) restored.bitrate = knownBitrate;
  return restored;
}
