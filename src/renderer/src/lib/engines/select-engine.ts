import { apiJson } from '../api/client.ts';

/** Another engine does a family's work from now on; it decides the time budgets, among others. */
export const ENGINE_SELECTED_EVENT = 'ks:engine-selected';

export async function selectEngine(family: string, engineId: string): Promise<void> {
  await apiJson('/engines/select', { method: 'POST', body: JSON.stringify({ family, backend_id: engineId }) });
  window.dispatchEvent(new Event(ENGINE_SELECTED_EVENT));
}
