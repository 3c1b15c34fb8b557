/*
 * Draws a button for each speech engine that can be used for cloning, and hands the id of the
 * pressed one to the engine choice.
 */
import { Button } from '#page/components/ui/button.tsx';
import { useEngineChoice } from '#page/components/models/use-engine-choice.ts';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';

/** The engines that are ready to clone, each one press away, where the one in use can't. */
export function CloningEngines() {
  const { data } = useEngines();
  const choose = useEngineChoice();
  // An engine that doesn't say whether it clones is kept; only an explicit false drops it. Without
  // engine data this is undefined, and nothing is drawn.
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
