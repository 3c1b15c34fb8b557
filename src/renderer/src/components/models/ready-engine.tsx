/*
 * Finds an engine that could take over speech and offers to switch to it. It matches the list of
 * engines against the installed models of the catalogue, and a press goes through useEngineChoice,
 * whose pending state locks the button.
 */
import { FIRST_ENGINE } from '#shared/utils/models-and-engines.ts';
import { Button } from '#page/components/ui/button.tsx';
import { useEngineChoice } from '#page/components/models/use-engine-choice.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import { modelsForEngine, useModelCatalogue } from '#page/lib/models/catalogue.ts';

/** Another engine that could speak at once, while the chosen one still lacks its model. */
export function ReadyEngine() {
  const { t } = useTranslation();
  const tts = engineFamilyState(useEngines().data, 'tts');
  // A model that is only partly there doesn't count, so it can't make an engine look ready. Until
  // the catalogue has loaded the list is empty.
  const installed = useModelCatalogue().data?.models.filter((model) => model.installed && !model.incomplete) ?? [];
  const choice = useEngineChoice();
  const ready = tts?.backends.filter(
    ({ id, available, routing_status, curated_models }) =>
      id !== tts.active &&
      available &&
      routing_status !== 'unavailable' &&
      modelsForEngine(id, installed, curated_models).length > 0,
  );
  // FIRST_ENGINE wins if it passed the filter; otherwise the first in the order of the backends
  // does.
  const engine = ready?.find(({ id }) => id === FIRST_ENGINE) ?? ready?.[0];
  if (!engine) return null;
  return (
    <Button
      variant="outline"
      size="sm"
      disabled={choice.isPending}
      aria-busy={choice.isPending}
      onClick={() => choice.mutate(engine.id)}
    >
      {t('engines.use_ready', { engine: engine.display_name ?? engine.id })}
    </Button>
  );
}
