import * as systemRoutes from '#shared/wire/routes/system.ts';
import { tr } from '../../i18n/index.ts';
import { describeError } from '../api/api-error.ts';
import { apiJson } from '../api/client.ts';
import { toast } from '../toast.ts';
import { refreshAfterUnload } from './loaded-models.ts';

/** Clears the caches of the backend, and unloads every model if that is wanted, too. Tells how it went. */
export async function freeMemory({ unloadModels }: { unloadModels: boolean }): Promise<void> {
  try {
    const {
      ram_after: ram,
      vram_after: vram,
      unloaded_model,
    } = await apiJson(systemRoutes.flushMemory, { query: { unload_model: unloadModels } });
    await refreshAfterUnload();
    toast.success(
      tr('app.toast_flushed', { ram, vram, unloaded: unloaded_model ? tr('app.toast_model_unloaded') : '' }),
    );
  } catch (error) {
    toast.error(tr('app.toast_flush_failed', { message: describeError(error) }));
  }
}
