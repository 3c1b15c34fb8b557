/*
 * Turns the choices for an export into the backend address that makes the file and a name to offer
 * with it, and shapes lines into the transcript for subtitles. A request is checked first, then
 * its format picks an address builder from a table; film, wav and mp3 state the background sound
 * in the same way. The transcript is independent of that path.
 */
import { addressOf } from '#shared/wire/request.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as exportRoutes from '#shared/wire/routes/dub/exports.ts';
import type { DubExportFormat, DubExportOptions } from './export-preferences.ts';
import { clampBedLevel, DUB_EXPORT_BITRATES, PLAIN_BED_LEVEL } from './export-preferences.ts';
import { cueIn, type DubLine, textIn } from './line.ts';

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

/** The backend takes a factor, and 1 when nothing is said. */
function backgroundOf({ preserveBg, bedLevel }: DubExport) {
  // Clamped again here, since a caller may pass any number. A level of 150 becomes the factor 1.5
  // and 0 stays 0, while 100, or a background that isn't kept, leaves the factor out.
  const level = clampBedLevel(bedLevel ?? PLAIN_BED_LEVEL);
  return {
    preserve_bg: preserveBg,
    bed_level: preserveBg && level !== PLAIN_BED_LEVEL ? level / 100 : undefined,
  };
}

const ADDRESSES: Record<DubExportFormat, (path: { id: string }, wish: DubExport) => string> = {
  // Dual and karaoke count only when subtitles are burnt in, and dual wins when both are chosen.
  mp4: (path, wish) =>
    addressOf(exportRoutes.film, {
      path,
      query: {
        include_tracks: wish.tracks.join(','),
        default_track: wish.track,
        ...backgroundOf(wish),
        burn_subs: wish.burn,
        dual: wish.burn && wish.dual,
        karaoke: wish.burn && wish.karaoke && !wish.dual,
      },
    }),
  wav: (path, wish) => addressOf(exportRoutes.sound, { path, query: { lang: wish.track, ...backgroundOf(wish) } }),
  mp3(path, wish) {
    // Only a listed bitrate gets through: '256' gives '256k', while a missing or unlisted one
    // gives '192k'.
    const bitrate = `${DUB_EXPORT_BITRATES.find((known) => known === wish.bitrate) ?? '192'}k`;
    return addressOf(exportRoutes.mp3, { path, query: { lang: wish.track, ...backgroundOf(wish), bitrate } });
  },
  srt: (path, { track, dual }) => addressOf(exportRoutes.srt, { path, query: { lang: track, dual } }),
  vtt: (path, { track, dual }) => addressOf(exportRoutes.vtt, { path, query: { lang: track, dual } }),
  ass: (path, { track }) => addressOf(exportRoutes.ass, { path, query: { lang: track } }),
  stems: (path, { track }) => addressOf(exportRoutes.stems, { path, query: { lang: track } }),
  clips: (path, { track }) => addressOf(exportRoutes.clips, { path, query: { lang: track } }),
};

export interface DubExportRequest {
  path: string;
  name: string;
}

/**
 * Each other character becomes one underscore, so 'a b/c' gives 'a_b_c'. Letters outside ASCII are
 * replaced too, so different names can end up alike.
 */
const inFileName = (text: string) => text.replace(/[^A-Za-z0-9_-]/g, '_');

/** Where the backend makes the file, and the name to offer for it. */
export function dubExportRequest(options: DubExport): DubExportRequest {
  const { jobId, format, track, tracks } = options;
  // Only a film needs its first track to be among `tracks`; the other formats never look at that
  // list. Callers must expect the throw.
  if (!jobId || !track || (format === 'mp4' && !tracks.includes(track))) throw new Error('No export track selected');
  const extension = format === 'stems' || format === 'clips' ? 'zip' : format;
  return {
    path: ADDRESSES[format]({ id: jobId }, options),
    name: `ondrelle-${inFileName(jobId)}-${inFileName(track)}-${format}.${extension}`,
  };
}

type Transcript = AskedOf<typeof exportRoutes.keepLines>['json'];

/** What the lines say in a language, as the backend keeps it for subtitles. A film without a dub has none to name. */
export const transcriptSyncBody = (
  lines: readonly DubLine[],
  code: string | undefined,
  dubbed: boolean,
): Transcript => ({
  language_code: dubbed ? code : undefined,
  segments: lines.map((line): Transcript['segments'][number] => ({
    id: line.id,
    start: Math.max(0, line.start),
    end: Math.max(0, line.end),
    text: textIn(line, code),
    text_original: line.source || undefined,
    cue_source_id: cueIn(line, code),
  })),
});
