import { useMutation } from '@tanstack/react-query';
import { Button } from '#page/components/ui/button.tsx';
import { describeError } from '#page/lib/api/api-error.ts';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import { selectEngine, tellSelection } from '#page/lib/engines/select-engine.ts';
import { refreshReadiness } from '#page/lib/engines/tts-readiness.ts';
import { toast } from '#page/lib/toast.ts';

/** The engines that are ready to clone, each one press away, where the one in use can't. */
export function CloningEngines() {
  const { data } = useEngines();
  const choose = useMutation({
    mutationFn: async (engineId: string) => {
      const result = await selectEngine('tts', engineId);
      await refreshReadiness();
      tellSelection(result);
    },
    onError: (error) => void toast.error(describeError(error)),
  });
  const able = engineFamilyState(data, 'tts')?.backends.filter(
    ({ available, routing_status, supports_cloning }) =>
      available && routing_status !== 'unavailable' && supports_cloning !== false,
  );
  return able?.map((engine) => (
    <Button
      key={engine.id}
      variant="outline"
      size="sm"
      disabled={choose.isPending}
      aria-busy={choose.variables === engine.id && choose.isPending}
      onClick={() => choose.mutate(engine.id)}
    >
      {engine.display_name ?? engine.id}
    </Button>
  ));
}
