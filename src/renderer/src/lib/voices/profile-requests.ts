import { apiFetch, apiJson } from '../api/client.ts';
import { readStoredList } from '../api/stored-list.ts';
import type { DesignDraft } from './design-draft.ts';
import { hasTexts, notJson, unusableAnswer } from '../api/usable-answer.ts';
import { buildDesignInstruct } from '#shared/utils/voice-attributes.ts';
import type { VoiceProfile, ConsentBasis } from '#shared/wire/voices.ts';

export interface NewCloneProfile {
  name: string;
  refAudio: Blob;
  refAudioName?: string | undefined;
  refText?: string | null | undefined;
  instruct?: string | null | undefined;
  language?: string | null | undefined;
  seed?: number | null | undefined;
  image?: File | null | undefined;
}

export interface NewProfileAudio {
  refAudio: Blob;
  refAudioName?: string | undefined;
  refText?: string | null | undefined;
  /** Further fields of the record to change with the recording. */
  fields?: Record<string, unknown> | undefined;
}

const pathOf = (id: string, part = '') => `/profiles/${encodeURIComponent(id)}${part}`;

const fileName = (audio: Blob, given: string | undefined, otherwise: string) =>
  given || (audio instanceof File && audio.name) || otherwise;

export const PROFILES_PATH = '/profiles';

export const listProfiles = (signal?: AbortSignal): Promise<VoiceProfile[]> =>
  readStoredList(PROFILES_PATH, ['id', 'name'], signal);

/** Only with its record is a voice known to be saved. */
async function savedProfile(path: string, init: RequestInit): Promise<VoiceProfile> {
  const saved = await apiJson<VoiceProfile>(path, init).catch(notJson);
  if (!hasTexts(saved, 'id', 'name')) throw unusableAnswer();
  return saved;
}

export function createCloneProfile(input: NewCloneProfile): Promise<VoiceProfile> {
  const { name, refAudio, refAudioName, refText, instruct, language, seed, image } = input;
  const body = new FormData();
  body.append('name', name);
  if (image) body.append('image', image);
  body.append('ref_audio', refAudio, fileName(refAudio, refAudioName, 'profile.wav'));
  body.append('ref_text', refText ?? '');
  body.append('instruct', instruct ?? '');
  body.append('language', language || 'Auto');
  body.append('kind', 'clone');
  if (typeof seed === 'number') body.append('seed', String(seed));
  return savedProfile(PROFILES_PATH, { method: 'POST', body });
}

/** The backend speaks its sample when that is first asked for. */
export function createDesignProfile(
  { attrs, seed }: Pick<DesignDraft, 'attrs' | 'seed'>,
  name: string,
  language: string,
) {
  const body = new FormData();
  body.append('name', name);
  body.append('kind', 'design');
  body.append('seed', String(seed));
  body.append('vd_states', JSON.stringify(attrs));
  body.append('instruct', buildDesignInstruct(attrs).instruct);
  body.append('language', language);
  return savedProfile(PROFILES_PATH, { method: 'POST', body });
}

/** The voice keeps its id; its locked take and its recorded consent belong to the old recording and go. */
export function replaceProfileAudio(id: string, input: NewProfileAudio): Promise<VoiceProfile> {
  const { refAudio, refAudioName, refText, fields = {} } = input;
  const body = new FormData();
  body.append('ref_audio', refAudio, fileName(refAudio, refAudioName, 'reference.wav'));
  body.append('ref_text', refText ?? '');
  for (const [key, value] of Object.entries(fields)) if (typeof value === 'string') body.append(key, value);
  return savedProfile(pathOf(id, '/audio'), { method: 'PUT', body });
}

export function updateProfileImage(id: string, image: File): Promise<VoiceProfile> {
  const body = new FormData();
  body.append('image', image);
  return savedProfile(pathOf(id, '/image'), { method: 'PUT', body });
}

export type ProfileDetails = Pick<VoiceProfile, 'name' | 'language' | 'ref_text' | 'instruct'>;

/** What `details` leaves out stays as it is. */
export const updateProfile = (id: string, details: Partial<ProfileDetails>): Promise<VoiceProfile> =>
  savedProfile(pathOf(id), { method: 'PUT', body: JSON.stringify(details) });

/** From then on the voice sounds as it did in that take. */
export async function lockProfile(id: string, take: { id: string; seed?: number | null | undefined }): Promise<void> {
  const body = new FormData();
  body.append('history_id', take.id);
  if (typeof take.seed === 'number') body.append('seed', String(take.seed));
  await apiFetch(pathOf(id, '/lock'), { method: 'POST', body });
}

export async function unlockProfile(id: string): Promise<void> {
  await apiFetch(pathOf(id, '/unlock'), { method: 'POST' });
}

export const attestProfile = (id: string, basis: ConsentBasis): Promise<unknown> =>
  apiJson(pathOf(id, '/attestation'), { method: 'POST', body: JSON.stringify({ basis }) });

export async function clearAttestation(id: string): Promise<void> {
  await apiFetch(pathOf(id, '/attestation'), { method: 'DELETE' });
}

/** The voice's owner reads `statement`. */
export async function recordConsent(id: string, recording: File, statement: string) {
  const body = new FormData();
  body.append('consent_audio', recording, recording.name);
  body.append('consent_text', statement);
  await apiFetch(pathOf(id, '/consent'), { method: 'POST', body });
}

export async function revokeConsent(id: string): Promise<void> {
  await apiFetch(pathOf(id, '/consent'), { method: 'DELETE' });
}

export async function deleteProfile(id: string): Promise<void> {
  await apiFetch(pathOf(id), { method: 'DELETE' });
}
