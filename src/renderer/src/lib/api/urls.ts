import { addressOf } from '#shared/wire/request.ts';
import * as audioRoutes from '#shared/wire/routes/audio.ts';
import * as profileRoutes from '#shared/wire/routes/profiles.ts';

const API_BASE = '/api';

/** Some backend paths begin with "/api" themselves: they go out with it twice, and rightly so. */
export const apiPath = (path: string): string => `${API_BASE}${path.startsWith('/') ? '' : '/'}${path}`;

export const absoluteApiBase = (): string =>
  typeof window === 'undefined' ? API_BASE : new URL(API_BASE, location.href).href.replace(/\/+$/, '');

/** The sound of a take, by the file name that its history entry or answer carries. */
export const audioUrl = (filename: string): string =>
  apiPath(addressOf(audioRoutes.sound, { path: { file: filename } }));

/** Only takes with a plain id have an MP3 beside the WAV. */
export function audioMp3Url(filename: string): string | undefined {
  const id = /^([0-9a-f]{8})\.wav$/.exec(filename)?.[1];
  return id && audioUrl(`${id}.mp3`);
}

/** A profile's own address carries a version, so that no player keeps a replaced sample. */
export const profileAudioUrl = (id: string, address?: string | null): string =>
  apiPath(address?.startsWith('/profiles/') ? address : addressOf(profileRoutes.audio, { path: { id } }));
