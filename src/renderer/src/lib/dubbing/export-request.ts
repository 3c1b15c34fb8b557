import type { DubSegment } from '#shared/wire/dub-line.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import { cueSourceId } from './cue-sources.ts';
import type { DubExportFormat, DubExportOptions } from './dub-session.ts';

/** What the backend calls each kind of file, in the order in which people choose among them. */
const ENDPOINTS: Record<DubExportFormat, { endpoint: string; extension: string }> = {
  mp4: { endpoint: 'download', extension: 'mp4' },
  wav: { endpoint: 'download-audio', extension: 'wav' },
  mp3: { endpoint: 'download-mp3', extension: 'mp3' },
  srt: { endpoint: 'srt', extension: 'srt' },
  vtt: { endpoint: 'vtt', extension: 'vtt' },
  ass: { endpoint: 'ass', extension: 'ass' },
  stems: { endpoint: 'export-stems', extension: 'zip' },
  clips: { endpoint: 'export-segments', extension: 'zip' },
};
export const DUB_EXPORT_FORMATS = Object.keys(ENDPOINTS) as DubExportFormat[];
export const DUB_EXPORT_BITRATES = ['128', '192', '256', '320'] as const;

const MAX_BED_LEVEL = 400;
const PLAIN_BED_LEVEL = 100;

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

/** The backend takes a factor, and 1 when nothing is said. */
export function setBedLevel(query: URLSearchParams, preserveBg: boolean, bedLevel?: number): void {
  const level = clampBedLevel(bedLevel ?? PLAIN_BED_LEVEL);
  if (preserveBg && level !== PLAIN_BED_LEVEL) query.set('bed_level', String(level / 100));
}

interface DubExport extends Required<Pick<DubExportOptions, 'preserveBg' | 'burn' | 'dual' | 'karaoke'>> {
  jobId: string | null;
  format: DubExportFormat;
  /** A language, or "original"; in a film the one that plays first. */
  track: string;
  /** Those that a film gets. */
  tracks: readonly string[];
  bedLevel?: number | undefined;
  bitrate?: string | undefined;
}

export interface DubExportRequest {
  path: string;
  name: string;
}

function exportQuery({ format, track, tracks, preserveBg, bedLevel, burn, dual, karaoke, bitrate }: DubExport) {
  const query = new URLSearchParams();
  const set = (name: string, value: string | boolean) => query.set(name, String(value));
  if (format === 'mp4') {
    set('include_tracks', tracks.join(','));
    set('default_track', track);
  } else set('lang', track);
  if (format === 'mp4' || format === 'wav' || format === 'mp3') {
    set('preserve_bg', preserveBg);
    setBedLevel(query, preserveBg, bedLevel);
  }
  if (format === 'mp4') {
    set('burn_subs', burn);
    set('dual', burn && dual);
    set('karaoke', burn && karaoke && !dual);
  }
  if (format === 'mp3') set('bitrate', `${DUB_EXPORT_BITRATES.find((known) => known === bitrate) ?? '192'}k`);
  if (format === 'srt' || format === 'vtt') set('dual', dual);
  return query;
}

const inFileName = (text: string) => text.replace(/[^A-Za-z0-9_-]/g, '_');

/** Where the backend makes the file, and the name to offer for it. */
export function dubExportRequest(options: DubExport): DubExportRequest {
  const { jobId, format, track, tracks } = options;
  if (!jobId || !track || (format === 'mp4' && !tracks.includes(track))) throw new Error('No export track selected');
  const { endpoint, extension } = ENDPOINTS[format];
  return {
    path: `/dub/${endpoint}/${encodeURIComponent(jobId)}?${exportQuery(options).toString()}`,
    name: `ondrelle-${inFileName(jobId)}-${inFileName(track)}-${format}.${extension}`,
  };
}

/** The lines as the backend keeps them for subtitles: of a dub's language, or of a film that has none yet. */
export const transcriptSyncBody = (segments: readonly DubSegment[], language?: string) => ({
  ...(language && { language_code: language }),
  segments: segments.map((line) => {
    const cue = cueSourceId(line);
    return {
      id: line.id,
      start: Math.max(0, line.start),
      end: Math.max(0, line.end),
      text: line.text,
      ...(line.text_original && { text_original: line.text_original }),
      ...(cue && { cue_source_id: cue }),
    };
  }),
});
