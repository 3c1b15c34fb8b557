/*
 * Sends the requests that read, make, change and delete voice profiles, and checks the records
 * that come back. Calls that promise a single `VoiceProfile` pass through `saved`, so a caller
 * gets a usable record or a rejection. Most of the others wait for the answer and drop it. Nothing
 * here touches the cached list, the selected voice or the drafts: callers such as `removeProfile`
 * do that once the promise settles.
 */
import { apiFetch, apiJson } from '../api/client.ts';
import { readStoredList } from '../api/stored-list.ts';
import { namedFile } from '../files/named-file.ts';
import type { DesignDraft } from './design-draft.ts';
import { hasTexts, notJson, unusableAnswer } from '../api/usable-answer.ts';
import { buildDesignInstruct } from '#shared/utils/voice-attributes.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as profileRoutes from '#shared/wire/routes/profiles.ts';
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
  fields?: Partial<Pick<VoiceProfile, 'name' | 'language' | 'instruct'>> | undefined;
}

/**
 * The signal must be handed on: `confirmDeletion` ends a hanging read by cancelling the query,
 * which aborts it.
 */
export const listProfiles = (signal?: AbortSignal): Promise<VoiceProfile[]> =>
  readStoredList(profileRoutes.list, ['id', 'name'], signal);

/** Only with its record is a voice known to be saved. */
async function saved(answer: Promise<VoiceProfile>): Promise<VoiceProfile> {
  // The catch stands before the check, so anything `notJson` returns instead of throwing is still
  // tested for an id and a name.
  const profile = await answer.catch(notJson);
  if (!hasTexts(profile, 'id', 'name')) throw unusableAnswer();
  return profile;
}

export function createCloneProfile(input: NewCloneProfile): Promise<VoiceProfile> {
  const { name, refAudio, refAudioName, refText, instruct, language, seed, image } = input;
  // `??` replaces only null and undefined, so a seed of 0 is sent as 0, while a null seed becomes
  // undefined. `||` for the language also turns an empty string into "Auto".
  const form: AskedOf<typeof profileRoutes.create>['form'] = {
    name,
    image: image ?? undefined,
    ref_audio: namedFile(refAudio, refAudioName, 'profile.wav'),
    ref_text: refText ?? '',
    instruct: instruct ?? '',
    language: language || 'Auto',
    kind: 'clone',
    seed: seed ?? undefined,
  };
  return saved(apiJson(profileRoutes.create, { form }));
}

/** The backend speaks its sample when that is first asked for. */
export function createDesignProfile(
  { attrs, seed }: Pick<DesignDraft, 'attrs' | 'seed'>,
  name: string,
  language: string,
) {
  // Both forms of the voice must come from the same `attrs`: `restoreDesignProfile` reads the
  // details out of `instruct` and lays those of `vd_states` over them.
  const vd_states = JSON.stringify(attrs);
  const { instruct } = buildDesignInstruct(attrs);
  return saved(apiJson(profileRoutes.create, { form: { name, kind: 'design', seed, vd_states, instruct, language } }));
}

/** The voice keeps its id; its locked take and its recorded consent belong to the old recording and go. */
export function replaceProfileAudio(id: string, input: NewProfileAudio): Promise<VoiceProfile> {
  // Without a `refText` an empty one is sent, not the words of the earlier recording. `fields` is
  // spread last, but its type has no key that could replace the audio or its text.
  const { refAudio, refAudioName, refText, fields } = input;
  const form = { ref_audio: namedFile(refAudio, refAudioName, 'reference.wav'), ref_text: refText ?? '', ...fields };
  return saved(apiJson(profileRoutes.replaceAudio, { path: { id }, form }));
}

export const updateProfileImage = (id: string, image: File): Promise<VoiceProfile> =>
  saved(apiJson(profileRoutes.changeImage, { path: { id }, form: { image } }));

export type ProfileDetails = Pick<VoiceProfile, 'name' | 'language' | 'ref_text' | 'instruct'>;

export const updateProfile = (id: string, details: ProfileDetails): Promise<VoiceProfile> =>
  saved(apiJson(profileRoutes.change, { path: { id }, json: details }));

/** From then on the voice sounds as it did in that take. */
export async function lockProfile(id: string, take: { id: string; seed?: number | null | undefined }): Promise<void> {
  // Only null and undefined drop the seed; a take with seed 0 sends 0.
  await apiFetch(profileRoutes.lock, { path: { id }, form: { history_id: take.id, seed: take.seed ?? undefined } });
}

export async function unlockProfile(id: string): Promise<void> {
  await apiFetch(profileRoutes.unlock, { path: { id } });
}

/**
 * The answer isn't checked as a record, hence `unknown`: don't put it into the list of profiles.
 */
export const attestProfile = (id: string, basis: ConsentBasis): Promise<unknown> =>
  apiJson(profileRoutes.attest, { path: { id }, json: { basis } });

export async function clearAttestation(id: string): Promise<void> {
  await apiFetch(profileRoutes.clearAttestation, { path: { id } });
}

/** The voice's owner reads `statement`. */
export async function recordConsent(id: string, recording: File, statement: string) {
  await apiFetch(profileRoutes.recordConsent, {
    path: { id },
    form: { consent_audio: recording, consent_text: statement },
  });
}

export async function revokeConsent(id: string): Promise<void> {
  await apiFetch(profileRoutes.revokeConsent, { path: { id } });
}

export async function deleteProfile(id: string): Promise<void> {
  // A failure has to reach the caller: `removeProfile` then asks for the list again to learn
  // whether the voice is gone.
  await apiFetch(profileRoutes.remove, { path: { id } });
}
