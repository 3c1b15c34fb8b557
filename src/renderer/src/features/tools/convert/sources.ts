import type { VoiceProfile } from '#shared/wire/voices.ts';

const SOUNDS = ['.mp3', '.wav', '.m4a', '.flac', '.ogg', '.aac', '.webm'];
const VIDEO_PATTERN = /\.(?:mp4|mov|m4v|mkv)$/i;

export const SOURCE_ACCEPT = ['audio/*', ...SOUNDS, '.mp4', '.mov', '.m4v', '.mkv'].join(',');

export const isVideoFile = (file: File | null): boolean => file !== null && VIDEO_PATTERN.test(file.name);

/** Systems that don't know a format give its files no type. */
export const canBeConverted = (file: File): boolean =>
  file.size > 0 &&
  (file.type.startsWith('audio/') ||
    isVideoFile(file) ||
    SOUNDS.some((ending) => file.name.toLowerCase().endsWith(ending)));

/** Who a recording can be given to. To keep its delivery, the voice has to have a recording of its own. */
export const voicesFor = (profiles: readonly VoiceProfile[], keepsDelivery: boolean): VoiceProfile[] =>
  profiles.filter(
    ({ kind, ref_audio_path, is_locked, locked_audio_path }) =>
      ref_audio_path || (is_locked && locked_audio_path) || (!keepsDelivery && kind === 'design'),
  );

export function savedName({ id, video_url }: { id: string; video_url?: string | undefined }): string {
  if (!video_url) return `ondrelle-${id}.wav`;
  return `ondrelle-${id}${/\.\w+$/.exec(video_url)?.[0] ?? '.mp4'}`;
}
