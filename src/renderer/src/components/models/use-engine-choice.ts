/*
 * Provides a mutation that selects a speech engine by its id, and turns a failure into a toast.
 */
import { useMutation } from '@tanstack/react-query';
import { describeError } from '#page/lib/api/api-error.ts';
import { selectEngine, tellSelection } from '#page/lib/engines/select-engine.ts';
import { refreshReadiness } from '#page/lib/engines/tts-readiness.ts';
import { toast } from '#page/lib/toast.ts';

/** Has another engine speak, from wherever one is missed. */
export const useEngineChoice = () =>
  useMutation({
    mutationFn: async (engineId: string) => {
      const result = await selectEngine('tts', engineId);
      // Awaited before the selection is announced, so the mutation stays pending until this
      // resolves, and buttons tied to isPending stay locked.
      await refreshReadiness();
      tellSelection(result);
    },
    onError: (error) => void toast.error(describeError(error)),
  });
