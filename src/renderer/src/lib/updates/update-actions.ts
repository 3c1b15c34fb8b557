import { tr } from '#page/i18n/index.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { getBridge } from '../bridge.ts';
import { toast } from '../toast.ts';

const NETWORK_ERROR =
  /\b5\d\d\b|<\s*(?:!doctype|html|head|body)|ETIMEDOUT|ENOTFOUND|ECONNRESET|ECONNREFUSED|EAI_AGAIN|ESOCKETTIMEDOUT|ENETUNREACH|net::ERR_|timed? ?out|bad gateway|service unavailable|gateway time-?out/i;

const FAILED_STEPS = {
  download: 'update.error_download',
  verify: 'update.error_verify',
  install: 'update.error_install',
  'not-applied': 'update.error_not_applied',
} as const;

/** What failed, in words; the raw error is for whoever looks closer. */
export function updateErrorTitleKey({ errorKind, error }: UpdateState) {
  if (errorKind && errorKind !== 'check') return FAILED_STEPS[errorKind];
  if (error && NETWORK_ERROR.test(error)) return 'update.error_network';
  return errorKind ? 'update.error_check' : 'update.error_generic';
}

export type UpdateAction = 'download' | 'install' | 'retry';

/** The one step that brings the update further; null while it goes on by itself. */
export function primaryUpdateAction({ status }: UpdateState): UpdateAction | null {
  if (status === 'available') return 'download';
  if (status === 'downloaded') return 'install';
  return status === 'error' ? 'retry' : null;
}

/** Never fails: what doesn't work is told in a notice. */
export async function runUpdateAction(action: UpdateAction, state: UpdateState): Promise<void> {
  const updates = getBridge()?.updates;
  if (!updates) return;
  try {
    if (action === 'install') await updates.install();
    else if (action === 'download') await updates.download();
    else {
      const { status } = await updates.check();
      if (state.availableVersion && status === 'available') await updates.download();
    }
  } catch {
    toast.error(tr('update.failed'));
  }
}
