/*
 * Asks the bridge for the permission states and counts the audio inputs, as one query. It runs
 * again on mount, on window focus and on request.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { listAudioInputs } from '#page/lib/recording/microphone.ts';

/** What the system allows. It tells nobody of changes: whoever comes back from its settings has it asked again. */
export function usePermissions() {
  const permissions = getBridge()?.permissions;
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: queryKeys.permissions,
    queryFn: async () => {
      // Both must succeed: if either rejects, the whole query fails.
      const [state, inputs] = await Promise.all([permissions!.getState(), listAudioInputs()]);
      return { ...state, hasMicrophone: inputs.length > 0 };
    },
    enabled: permissions !== undefined,
    refetchOnMount: 'always',
    retry: false,
  });
  const [refused, setRefused] = useState<unknown>(null);
  const [dismissed, setDismissed] = useState<unknown>(null);
  // A failed attempt to open the settings comes first. A query error is hidden only while it is
  // the very object that was dismissed, so a later check failing with a new error shows again.
  const failure = refused ?? (error === dismissed ? null : error);

  useEffect(() => {
    const onFocus = () => void refetch();
    window.addEventListener('focus', onFocus);
    return () => window.removeEventListener('focus', onFocus);
  }, [refetch]);

  return {
    isKnown: permissions !== undefined,
    state: data,
    failure: failure === null ? '' : describeError(failure),
    busy: isFetching,
    check: refetch,
    openSettings: async (kind: 'microphone' | 'accessibility') => {
      // Clears the earlier refusal, so a message seen afterwards belongs to this attempt.
      setRefused(null);
      await permissions?.openSettings(kind).catch(setRefused);
    },
    dismissFailure: () => {
      setRefused(null);
      setDismissed(error);
    },
  };
}
