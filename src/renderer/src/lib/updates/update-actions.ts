import { tr } from '#page/i18n/index.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { getBridge } from '../bridge.ts';
import { toast } from '../toast.ts';
import { openWebLink } from '../web-link.ts';
import { releasePage } from './release-page.ts';

const NETWORK_ERROR =
  /\b5\d\d\b|<\s*(?:!doctype|html|head|body)|ETIMEDOUT|ENOTFOUND|ECONNRESET|ECONNREFUSED|EAI_AGAIN|ESOCKETTIMEDOUT|ENETUNREACH|net::ERR_|timed? ?out|bad gateway|service unavailable|gateway time-?out/i;

const DISK_FULL = /\b(?:ENOSPC|EDQUOT)\b/;

const FAILED_STEPS = {
  download: 'update.error_download',
  verify: 'update.error_verify',
  install: 'update.error_install',
  'not-applied': 'update.error_not_applied',
  'taken-back': 'update.error_taken_back',
} as const;

/** What failed, in words; the raw error is for whoever looks closer. */
export function updateErrorTitleKey({ errorKind, error }: UpdateState) {
  if (error && DISK_FULL.test(error)) return 'update.error_disk_full';
  if (errorKind && errorKind !== 'check') return FAILED_STEPS[errorKind];
  if (error && NETWORK_ERROR.test(error)) return 'update.error_network';
  return errorKind ? 'update.error_check' : 'update.error_generic';
}

export type UpdateAction = 'download' | 'install' | 'retry' | 'check' | 'later' | 'manual';

/** The one step that brings the update further; null while it goes on by itself. */
export function primaryUpdateAction({
  status,
  errorKind,
}: UpdateState): Exclude<UpdateAction, 'later' | 'manual'> | null {
  if (status === 'available') return 'download';
  if (status === 'downloaded') return 'install';
  if (status !== 'error') return null;
  // The same version would fail again; there may be a newer one.
  return errorKind === 'taken-back' ? 'check' : 'retry';
}

type Updates = NonNullable<ReturnType<typeof getBridge>>['updates'];

async function retry(updates: Updates, { availableVersion }: UpdateState): Promise<void> {
  const { status } = await updates.check();
  if (availableVersion && status === 'available') await updates.download();
}

const steps: Record<UpdateAction, (updates: Updates, state: UpdateState) => Promise<unknown>> = {
  download: (updates) => updates.download(),
  // It has to know all that may be running, which the first screen does without.
  install: async () => (await import('./restart.ts')).requestUpdateRestart(),
  retry,
  check: (updates) => updates.check(),
  later: (updates, { status }) => (status === 'error' ? updates.dismiss() : updates.later()),
  manual: (_, state) => openWebLink(releasePage(state, state.availableVersion)),
};

/** Never fails: what doesn't work is told in a notice. */
export async function runUpdateAction(action: UpdateAction, state: UpdateState): Promise<void> {
  const updates = getBridge()?.updates;
  if (!updates) return;
  try {
    await steps[action](updates, state);
  } catch {
    toast.error(tr('update.failed'));
  }
}
