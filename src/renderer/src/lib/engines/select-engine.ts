import { apiJson } from '../api/client.ts';

/** Another engine does a family's work from now on; it decides the time budgets, among others. */
export const ENGINE_SELECTED_EVENT = 'ks:engine-selected';

/** Which engine is in use now, and where it runs. */
export interface EngineSelectionResult {
  active: string;
  /** "cpu_fallback", "accelerated" or another word. */
  routing_status?: string | null;
  routing_reason?: string | null;
}

/** Without a model the engine takes its own choice. */
export async function selectEngine(family: string, engineId: string, modelId?: string): Promise<EngineSelectionResult> {
  const result = await apiJson<EngineSelectionResult>('/engines/select', {
    method: 'POST',
    body: JSON.stringify({ family, backend_id: engineId, model_id: modelId }),
  });
  window.dispatchEvent(new Event(ENGINE_SELECTED_EVENT));
  return result;
}
