import { addressOf } from '#shared/wire/request.ts';
import * as audioRoutes from '#shared/wire/routes/audio.ts';
import * as profileRoutes from '#shared/wire/routes/profiles.ts';
import { apiAddress } from './client.ts';
import { apiPath } from './urls.ts';

/** The sound of a take, by the file name that its history entry or answer carries. */
export const audioUrl = (filename: string): string => apiAddress(audioRoutes.sound, { path: { file: filename } });

/** Only takes with a plain id have an MP3 beside the WAV. */
export function audioMp3Url(filename: string): string | undefined {
  const id = /^([0-9a-f]{8})\.wav$/.exec(filename)?.[1];
  return id && audioUrl(`${id}.mp3`);
}

const PROFILES = `${addressOf(profileRoutes.list)}/`;

/** Where the picture or the sample of a voice lies, whether the backend keeps it or it comes from elsewhere. */
export const profileFileUrl = (address: string): string => (address.startsWith(PROFILES) ? apiPath(address) : address);

/** A profile's own address carries a version, so that no player keeps a replaced sample. */
export const profileAudioUrl = (id: string, address?: string | null): string =>
  address?.startsWith(PROFILES) ? apiPath(address) : apiAddress(profileRoutes.audio, { path: { id } });
