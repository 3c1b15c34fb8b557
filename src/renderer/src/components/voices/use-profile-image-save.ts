import { useMutation } from '@tanstack/react-query';
import { toast } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { updateProfileImage } from '#page/lib/voices/profile-requests.ts';
import { patchListedProfile } from '#page/lib/voices/profiles.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

/** Gives a saved voice its picture at once. One at a time: what comes while one is being saved is ignored. */
export function useProfileImageSave({ id }: VoiceProfile): { busy: boolean; save: (file: File) => void } {
  const { isPending, mutate } = useMutation({
    mutationFn: (file: File) => updateProfileImage(id, file),
    onSuccess: patchListedProfile,
    onError: (error) => void toast.error(tr('clone.save_failed', { message: describeError(error) })),
  });
  const save = (file: File) => {
    if (!isPending) mutate(file);
  };
  return { busy: isPending, save };
}
