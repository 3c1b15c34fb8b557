/*
 * Holds what surrounds the deletion in a reinstall: a check that a new download would not be
 * refused, and the request that starts it. Both tell of trouble by throwing, which `run` in
 * `use-model-ops.tsx` turns into a failure. The access query also serves the access check of a
 * single row.
 */
import { tr } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { announceModelLicenceRequired } from '#page/lib/models/model-licence.ts';
import { fetchModelCatalogue } from '#page/lib/models/catalogue.ts';
import { fetchInstallJobs, requestModelInstall } from '#page/lib/models/install-jobs.ts';
import { modelDiskShortfall } from '#page/lib/models/packs.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import * as modelRoutes from '#shared/wire/routes/models.ts';
import { GIB } from '#shared/utils/sizes.ts';
import { openTerms } from '../terms/acceptable-model.ts';

export const fetchAccessStatus = (repo_id: string) => apiJson(modelRoutes.access, { query: { repo_id } });

/** Fails for what would refuse a new download, while the copy that works is still there. */
export async function requireInstallable({ repo_id }: CatalogueModel): Promise<void> {
  const { models, disk_free_gb, disk_headroom_gb } = await fetchModelCatalogue();
  const model = models.find((one) => one.repo_id === repo_id);
  // A model that the catalogue doesn't list is let through, as there are no terms or sizes to
  // judge it by.
  if (!model) return;
  const terms = openTerms(model);
  if (terms.length > 0) {
    const payload = { code: 'model_licence_required', models: terms };
    announceModelLicenceRequired(payload);
    // The payload goes along so that `run` can find the terms in it and leave out its toast.
    throw new ApiError(0, tr('modelLicense.requiredError'), payload);
  }
  // The old copy is deleted before the download, so its size counts as free: 10 free and 5 GiB on
  // disk make 15. An unknown free space stays unknown.
  const free = disk_free_gb === undefined ? undefined : disk_free_gb + (model.size_on_disk_bytes ?? 0) / GIB;
  if (modelDiskShortfall(model.size_gb ?? 0, free, disk_headroom_gb)) throw new Error(tr('modelInstall.nextDisk'));
  if (model.gated && !(await fetchAccessStatus(repo_id)).ready)
    throw new Error(tr('modelMaintenance.gatedAccessRequired'));
}

/** Done once the download runs: the backend may take it on and give it up at once. */
export async function startInstall(repoId: string): Promise<void> {
  await requestModelInstall(repoId);
  // The request may succeed and the job still fail, so the list is read afterwards. No job in it
  // counts as started.
  const job = (await fetchInstallJobs()).find(({ repo_id }) => repo_id === repoId);
  if (job?.state === 'failed') throw new Error(job.error || tr('modelInstall.failed'));
}
