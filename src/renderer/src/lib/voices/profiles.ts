import { useMutation, useQuery } from '@tanstack/react-query';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { cloneSettingsStore, setCloneSetting } from '../clone-settings.ts';
import { confirmDeletion } from './confirm-deletion.ts';
import { forgetProfile } from './forget-profile.ts';
import {
  createCloneProfile,
  createDesignProfile,
  deleteProfile,
  listProfiles,
  replaceProfileAudio,
  type NewCloneProfile,
  type NewProfileAudio,
} from './profile-requests.ts';

const PROFILES_STALE_MS = 30_000;

export function useProfiles() {
  return useQuery({
    queryKey: queryKeys.profiles,
    queryFn: ({ signal }) => listProfiles(signal),
    staleTime: PROFILES_STALE_MS,
    // What stands in the place of a failed list asks for it too: it would begin again for ever, and nobody see why.
    retryOnMount: false,
    enabled: useBackendReachable(),
  });
}

const changeList = (change: (profiles: VoiceProfile[]) => VoiceProfile[]) =>
  queryClient.setQueryData<VoiceProfile[]>(queryKeys.profiles, (profiles) => change(profiles ?? []));

const refreshList = () => queryClient.invalidateQueries({ queryKey: queryKeys.profiles });

/** Puts a changed record in the place of the old one, until the list is read again. */
export const patchListedProfile = (changed: VoiceProfile): void =>
  void changeList((profiles) => profiles.map((profile) => (profile.id === changed.id ? changed : profile)));

/** A voice that the backend has just made of something else. */
export async function findNewProfile(id: string, signal?: AbortSignal): Promise<VoiceProfile> {
  const profiles = await listProfiles(signal);
  queryClient.setQueryData(queryKeys.profiles, profiles);
  const profile = profiles.find((one) => one.id === id);
  if (!profile) throw new Error('Saved profile missing');
  return profile;
}

/** A new voice stands first in the list. */
async function added(saving: Promise<VoiceProfile>): Promise<VoiceProfile> {
  const created = await saving;
  changeList((profiles) => [created, ...profiles.filter(({ id }) => id !== created.id)]);
  await refreshList();
  return created;
}

export const addCloneProfile = (input: NewCloneProfile): Promise<VoiceProfile> => added(createCloneProfile(input));

export const addDesignProfile = (...design: Parameters<typeof createDesignProfile>): Promise<VoiceProfile> =>
  added(createDesignProfile(...design));

/** Says nothing of a failure: whoever asked keeps the recording and shows why. */
export function useReplaceProfileAudio() {
  return useMutation({
    mutationFn: ({ id, ...input }: NewProfileAudio & { id: string }) => replaceProfileAudio(id, input),
    onSuccess: (changed) => {
      patchListedProfile(changed);
      if (cloneSettingsStore.getState().selectedProfileId === changed.id)
        setCloneSetting('refText', changed.ref_text ?? '');
      return refreshList();
    },
  });
}

/** Deletes a voice and takes it out of everything that would speak with it. */
export async function removeProfile(id: string): Promise<void> {
  try {
    await deleteProfile(id);
  } catch (error) {
    confirmDeletion(id);
    throw error;
  }
  forgetProfile(id);
  void refreshList();
}
