import { PassThrough, type Readable } from 'node:stream';
import * as v from 'valibot';
import { replaceWhole } from '#node/files/replace-whole.ts';
import type { Finished, OutputStream } from '#node/programs/run.ts';
import { ifSound, readSound, soundEntries, usually } from '#shared/utils/stored.ts';
import type { MediaDescription } from '#shared/wire/tools.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { type Run, runTool, ToolFailure } from './run.ts';

/** What people record and film in. Lists and scripts are left out: they could name other files to read. */
const FORMATS = 'aac,ac3,aiff,amr,ape,asf,au,avi,caf,dts,eac3,flac,flv,matroska,mov,mp3,mpeg,mpegts,ogg,tta,w64,wav,wv';
const FROM_FILE = ['-protocol_whitelist', 'file', '-format_whitelist', FORMATS];

export interface Track {
  kind: 'audio' | 'video' | 'subtitle';
  codec: string;
  language?: string | undefined;
  channels?: number | undefined;
  sampleRate?: number | undefined;
  /** In seconds after the file does. */
  begins: number;
  width?: number | undefined;
  height?: number | undefined;
}

export interface MediaFacts {
  /** As the file says. */
  seconds: number;
  /** By the name that ffmpeg has for it. */
  format: string;
  tracks: Track[];
  /** The words that the file brings along. */
  lyrics?: string | undefined;
}

const text = ifSound(v.string());
const number = ifSound(v.number());
const listed = v.object({
  format: usually(
    v.object({ duration: text, start_time: text, format_name: text, tags: ifSound(v.object({ lyrics: text })) }),
    {},
  ),
  streams: soundEntries(
    v.object({
      codec_type: text,
      codec_name: text,
      channels: number,
      sample_rate: text,
      start_time: text,
      width: number,
      height: number,
      tags: usually(v.object({ language: text }), {}),
      disposition: usually(v.object({ attached_pic: number }), {}),
    }),
  ),
});

/** All that ffprobe tells of a file, in its own words. */
export async function probeMedia(path: string, signal: AbortSignal): Promise<MediaDescription> {
  const args = ['-v', 'error', ...FROM_FILE, '-show_format', '-show_streams', '-of', 'json', path];
  const { output } = await explained(runTool('ffprobe', args, { signal, seconds: 60 }));
  return JSON.parse(output) as MediaDescription;
}

const secondsOf = (told: string | undefined) => Number(told) || 0;

/** What a recording or film consists of. */
export async function examineMedia(path: string, signal: AbortSignal): Promise<MediaFacts> {
  const { format, streams } = readSound(listed, await probeMedia(path, signal));
  const tracks = streams.flatMap((stream): Track[] => {
    const { codec_type: kind, codec_name: codec = '', channels, width, height, sample_rate, start_time, tags } = stream;
    // The picture on an album's cover is no film.
    if (stream.disposition.attached_pic === 1) return [];
    if (kind !== 'audio' && kind !== 'video' && kind !== 'subtitle') return [];
    const sampleRate = sample_rate ? Number(sample_rate) : undefined;
    const begins = secondsOf(start_time) - secondsOf(format.start_time);
    return [{ kind, codec, channels, width, height, sampleRate, begins, language: tags.language }];
  });
  const { duration, format_name: name = '', tags } = format;
  return { seconds: secondsOf(duration), format: name, tracks, lyrics: tags?.lyrics };
}

/**
 * When the last part of a film's picture or sound ends that is really there: a file that broke off still claims the length of the
 * whole.
 */
export async function lastSeconds(path: string, track: 'picture' | 'sound', signal: AbortSignal): Promise<number> {
  let [last, start, rest] = [0, 0, ''];
  const onOutput = (text: string, stream: OutputStream) => {
    if (stream === 'stderr') return;
    const lines = (rest + text).split('\n');
    rest = lines.pop()!;
    for (const line of lines) {
      const [kind, ...times] = line.split(',');
      // Some formats tell only when a picture is decoded, not when it shows.
      const [shown = 0, decoded = 0, length = 0] = times.map((time) => Number(time) || 0);
      if (kind === 'format') start = shown;
      else last = Math.max(last, (shown || decoded) + length);
    }
  };
  const times = 'packet=pts_time,dts_time,duration_time:format=start_time';
  const wanted = ['-select_streams', track === 'picture' ? 'V:0' : 'a:0', '-show_entries', times];
  const args = ['-v', 'error', ...FROM_FILE, ...wanted, '-of', 'csv', path];
  await explained(runTool('ffprobe', args, { signal, onOutput }));
  return last - start;
}

/** A file that comes from the service itself, or was looked at: it is read in this format only. */
export interface KnownInput {
  path: string;
  format: 'concat' | 'ffmetadata' | 'png_pipe' | 'jpeg_pipe' | 'webp_pipe';
}

export function fromKnown({ path, format }: KnownInput) {
  const list = format === 'concat' ? ['-safe', '0'] : [];
  return ['-protocol_whitelist', 'file', '-format_whitelist', `${format},wav`, '-f', format, ...list, '-i', path];
}

export interface Conversion extends Omit<Run, 'onOutput'> {
  inputs: readonly (string | KnownInput)[];
  /** What ffmpeg is told about the output, its format included. */
  output: readonly string[];
  /** The output may not grow larger. */
  bytes?: number;
  /** Told how many seconds of the output are written. */
  progress?: (seconds: number) => void;
}

/** What begins so much later than the sound does is a later part of it. */
const LATER_S = 0.5;

/**
 * For ffmpeg, which otherwise joins what sounds: silence where a call has dropped sound, and before what `begins` so many seconds
 * after the picture. Where the sound changes its kind, as on television between stereo and surround, ffmpeg starts its filters
 * anew, which would put silence in for all that was heard before.
 */
export const inTime = (begins?: number) =>
  begins === undefined
    ? 'aresample=async=1'
    : `asetpts='PTS-if(gt(STARTT,${begins + LATER_S}),STARTPTS,0)',aresample=async=1:first_pts=0`;

/** Writes a sound or film made from others. It stands under its name once it is whole, or not at all. */
export async function convertMedia(
  path: string,
  { inputs, output, bytes, progress, ...run }: Conversion,
): Promise<void> {
  const limit = bytes ? ['-fs', String(bytes)] : [];
  const args = ['-v', 'error', '-nostdin', '-nostats', '-progress', 'pipe:1', '-y'];
  for (const input of inputs)
    args.push(...(typeof input === 'string' ? [...FROM_FILE, '-i', input] : fromKnown(input)));
  const onOutput = (text: string) => {
    const written = /out_time_us=(\d+)(?![\s\S]*out_time_us=)/.exec(text)?.[1];
    if (written) progress?.(Number(written) / 1e6);
  };
  await replaceWhole(path, (draft) =>
    explained(runTool('ffmpeg', [...args, ...output, ...limit, draft], { ...run, onOutput })),
  );
}

/** Converts one channel of sound while it is still being made, in samples of 16 bits. */
export function convertComing(
  samples: Readable,
  { sampleRate, output, signal }: { sampleRate: number; output: readonly string[]; signal: AbortSignal },
): Readable {
  const converted = new PassThrough();
  const input = ['-f', 's16le', '-ar', String(sampleRate), '-ac', '1', '-i', 'pipe:0'];
  const onBytes = (piece: Uint8Array) => void converted.write(piece);
  const run = { signal, seconds: Infinity, input: samples, onBytes };
  explained(runTool('ffmpeg', ['-v', 'error', ...input, ...output, 'pipe:1'], run)).then(
    () => converted.end(),
    (error: Error) => converted.destroy(samples.errored ?? error),
  );
  return converted;
}

export const noSound = () =>
  new Refusal(422, say('This file has no audio track'), { code: 'no_audio_track', docs_topic: 'NO_AUDIO_TRACK' });

/** Puts a program's complaint into the words the application knows. */
async function explained(work: Promise<Finished>): Promise<Finished> {
  try {
    return await work;
  } catch (error) {
    if (!(error instanceof ToolFailure)) throw error;
    if (error.message.includes('No space left'))
      throw Object.assign(new Error(say('The disk is full')), { code: 'ENOSPC' });
    if (error.message.includes('matches no streams')) throw noSound();
    throw new Refusal(422, say('This file cannot be read: it is damaged, or no recording or video at all'), {
      code: 'invalid_media_file',
      docs_topic: 'INVALID_MEDIA_FILE',
    });
  }
}
