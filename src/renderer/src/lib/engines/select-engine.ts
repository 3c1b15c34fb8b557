import { tr } from '#page/i18n/index.ts';
import type { EngineFamilies, EngineSelectionResult } from '#shared/wire/engines.ts';
import * as engineRoutes from '#shared/wire/routes/engines.ts';
import { apiJson } from '../api/client.ts';
import { toast } from '../toast.ts';

/** Another engine does a family's work from now on; it decides the time budgets, among others. */
export const ENGINE_SELECTED_EVENT = 'ks:engine-selected';

/** Without a model the engine takes its own choice. */
export async function selectEngine(
  family: keyof EngineFamilies,
  engineId: string,
  modelId?: string,
): Promise<EngineSelectionResult> {
  const json = { family, backend_id: engineId, model_id: modelId };
  const result = await apiJson(engineRoutes.select, { json });
  window.dispatchEvent(new Event(ENGINE_SELECTED_EVENT));
  return result;
}

/** Says that another engine works from now on, and where it runs when that is not what one would hope for. */
export function tellSelection({ active: engine, routing_status, routing_reason }: EngineSelectionResult): void {
  const reason = routing_reason?.trim() ?? '';
  if (routing_status === 'cpu_fallback') toast.warning(tr('engines.selectCpuFallback', { engine, reason }));
  else if (routing_status === 'accelerated' && reason)
    toast.warning(tr('engines.selectWithCaveat', { engine, reason }));
  else toast.success(tr('settings.engine_switched'));
}
