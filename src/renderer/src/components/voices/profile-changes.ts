/*
 * Offers the adding and the removing of a voice profile as mutations that report their own outcome
 * in a toast, so that a component using them needs no messages of its own. A failure's message
 * carries the described error.
 */
import { useMutation } from '@tanstack/react-query';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { toast } from '#page/lib/toast.ts';
import { addCloneProfile, removeProfile } from '#page/lib/voices/profiles.ts';

export const useCreateCloneProfile = () =>
  useMutation({
    mutationFn: addCloneProfile,
    onSuccess: () => void toast.success(tr('clone.saved_profile')),
    onError: (error) => void toast.error(tr('clone.save_failed', { message: describeError(error) })),
  });

export const useDeleteProfile = () =>
  useMutation({
    mutationFn: removeProfile,
    onSuccess: () => void toast.success(tr('clone.profile_deleted')),
    onError: (error) => void toast.error(tr('clone.delete_profile_failed', { message: describeError(error) })),
  });
