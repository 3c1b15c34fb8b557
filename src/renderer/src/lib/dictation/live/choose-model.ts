import { apiJson } from '../../api/client.ts';
import * as dictationRoutes from '#shared/wire/routes/dictation.ts';
import { backendReachable } from './connect.ts';
import { Failure } from './failure.ts';

/** The model that is to write down what is said, once the backend may be asked. */
export async function chooseModel(signal: AbortSignal): Promise<string> {
  await backendReachable(signal);
  const [prefs, { engine_available, models }] = await Promise.all([
    apiJson(dictationRoutes.prefs, { signal }),
    apiJson(dictationRoutes.models, { signal }),
  ]);
  const isInstalled = models.some(({ id, installed }) => id === prefs.model_id && installed);
  if (!engine_available || !isInstalled) throw new Failure('model');
  if (!prefs.enabled) throw new Failure('off');
  return prefs.model_id;
}
