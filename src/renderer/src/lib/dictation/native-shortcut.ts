import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import type { ShortcutState } from '#shared/wire/desktop.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { getBridge } from '../bridge.ts';
import { dictationPrefsQuery } from './dictation-selection.ts';

const REFETCH_MS = 10_000;

/** How dictation is set, also when another window or device changes it. */
export const useDictationPreferences = (enabled = true) =>
  useQuery({ ...dictationPrefsQuery, refetchInterval: REFETCH_MS, enabled });

/** The dictation key, as the host has it. */
export const useNativeShortcut = (enabled = true) =>
  useQuery({
    queryKey: queryKeys.nativeShortcut,
    queryFn: () => getBridge()!.capture.getShortcut(),
    // It goes on trying to get keys that another program has.
    refetchInterval: ({ state }) => (state.data?.error ? REFETCH_MS : false),
    enabled: enabled && Boolean(getBridge()?.capture),
  });

export const keepShortcut = (state: ShortcutState): void => {
  queryClient.setQueryData(queryKeys.nativeShortcut, state);
};

/** Mounted once: the host grabs the dictation key while dictation is on, and learns that from here. */
export function NativeDictationSync(): null {
  const capture = getBridge()?.capture;
  const reachable = useBackendReachable();
  const { data } = useDictationPreferences(Boolean(capture) && reachable);
  const { enabled, mode } = data ?? {};
  useEffect(() => {
    if (enabled === undefined || mode === undefined) return;
    // What failed is tried again with the next change.
    getBridge()
      ?.capture.syncPreferences({ enabled, mode })
      .then(keepShortcut, () => {});
  }, [enabled, mode]);
  return null;
}
