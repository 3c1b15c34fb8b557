import type { ReactNode } from 'react';
import {
  describeInstall,
  TERMINAL_MODEL_INSTALL_STATES,
  type InstallView,
  type ModelInstallJob,
} from '#page/lib/models/install-view.ts';
import type { CatalogueModel, LoadedModel, ModelAccessStatus } from '#shared/wire/models.ts';

/** What can be done with models, one thing at a time. A page has one of these for all its rows. */
export interface ModelOps {
  jobs: readonly ModelInstallJob[];
  /** The model that is being worked on. */
  pending: string | null;
  /** Whether the last operation failed. */
  failed: boolean;
  /** Does one thing with a model, tells of its failure, and answers whether it worked. */
  run: (repoId: string, task: () => Promise<unknown>) => Promise<boolean>;
  /** Reads again whatever a model can change. */
  refresh: () => Promise<void>;
  /** Starts a download, goes on with a broken one or tries a failed one again. */
  install: (repoId: string) => Promise<boolean>;
  cancel: (repoId: string) => Promise<boolean>;
  /** Whether the user has put away the notice of its failed download. */
  isDismissed: (repoId: string) => boolean;
  dismiss: (repoId: string) => void;
  checkingAccess: string | null;
  accessStatus: Readonly<Record<string, ModelAccessStatus>>;
  checkAccess: (model: CatalogueModel) => Promise<void>;
  residentFor: (model: CatalogueModel) => LoadedModel | undefined;
  unload: (model: CatalogueModel) => Promise<void>;
  /** Both ask first. */
  requestDelete: (model: CatalogueModel) => void;
  requestReinstall: (model: CatalogueModel) => void;
  /** To be rendered once by the page. */
  confirmDialog: ReactNode;
}

/** What a row tells of its model's download. */
export interface ModelJobInfo {
  job: ModelInstallJob | undefined;
  view: InstallView | null;
  downloading: boolean;
  cancelling: boolean;
  failed: boolean;
  /** It failed for want of access. */
  gatedFailure: boolean;
  retryAt: number;
  recovery: InstallView['recovery'];
  pct: number | null;
}

export function describeJob({ repo_id }: CatalogueModel, ops: Pick<ModelOps, 'jobs' | 'isDismissed'>): ModelJobInfo {
  const job = ops.jobs.find((one) => one.repo_id === repo_id);
  const view = job ? describeInstall(job) : null;
  const failed = job?.state === 'failed' && !ops.isDismissed(repo_id);
  return {
    job,
    view,
    downloading: job !== undefined && !TERMINAL_MODEL_INSTALL_STATES.has(job.state),
    cancelling: view?.stage === 'cancelling',
    failed,
    gatedFailure: failed && view?.problem === 'gated',
    retryAt: view?.retryAt ?? 0,
    recovery: view?.recovery ?? null,
    pct: view?.pct ?? null,
  };
}
