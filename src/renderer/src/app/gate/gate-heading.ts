/*
 * Sorts stages into those that are starting or under way, and picks one translated headline for a
 * status. The first matching test wins, so special conditions stand before the plain stage name.
 */
import type { Translate } from '#page/i18n/index.ts';
import type { BackendStage, BackendStatus } from '#shared/wire/backend.ts';

export const isStarting = (stage: BackendStage): boolean => stage === 'starting' || stage === 'attaching';

/** The backend is on its way, without anybody's help. */
export const isUnderWay = (stage: BackendStage): boolean => isStarting(stage) || stage === 'installing';

/** The screen's headline: what is going on. */
export function gateHeading(t: Translate, status: BackendStatus): string {
  const { stage, setupPhase, runtimeAway, dataAway, runtimeInterrupted, port, diagnosis } = status;
  if (stage === 'installing' && setupPhase) return t(`bootstrap.${setupPhase}`);
  if (status.dataHeldBy) return t('backend.folder_held');
  if (status.dataShared) return t('backend.folder_shared');
  // Has to precede the dataAway test: a replaced folder can carry both, as in the "data from a
  // backup" sample.
  if (status.dataReplaced) return t('backend.folder_replaced');
  if (dataAway || (stage === 'setup_required' && runtimeAway)) return t('backend.folder_away');
  if (stage === 'setup_required' && runtimeInterrupted) return t('modelMaintenance.repairDescription');
  if (stage === 'port_in_use') return t('backend.port_in_use', { port });
  if (diagnosis === 'remote_unreachable') return t('backend.unresponsive_remote');
  if (diagnosis === 'unhealthy' || diagnosis === 'auth_required') return t(`backend.${diagnosis}`);
  // An idle backend reads as starting here, although isStarting is false for it.
  return t(`backend.${stage === 'idle' ? 'starting' : stage}`);
}
