/*
 * Puts the backend's stage and the health of its speech engine into one tone and one short text.
 * Until the stage is ready the backend speaks for itself; from then on health decides both, so
 * mark and words agree.
 */
import type { BackendStage, BackendStatus } from '#shared/wire/backend.ts';
import type { Translate } from '#page/i18n/index.ts';
import type { RuntimeHealth } from './runtime-health.ts';
import type { StateTone } from './state-mark.tsx';

/**
 * Typed over every stage, so a new one fails to compile until it has a tone.
 */
const TONES: Readonly<Record<BackendStage, StateTone>> = {
  ready: 'ready',
  idle: 'neutral',
  setup_required: 'warning',
  installing: 'busy',
  attaching: 'busy',
  starting: 'busy',
  unresponsive: 'busy',
  crashed: 'error',
  port_in_use: 'error',
  failed: 'error',
};

const HEALTH_TONES: Readonly<Record<RuntimeHealth, StateTone>> = {
  ready: 'ready',
  checking: 'busy',
  loading: 'busy',
  unavailable: 'error',
};

/** While the backend is there, its speech engine has the word. */
export const stageTone = (stage: BackendStage, health: RuntimeHealth): StateTone =>
  stage === 'ready' ? HEALTH_TONES[health] : TONES[stage];

/**
 * The busy port comes first, as its text needs the number. After that a known diagnosis beats the
 * plain stage: "starting" with "unhealthy" reads as unhealthy. Once ready, the diagnosis is no
 * longer looked at.
 */
export function stageText(t: Translate, { stage, port, diagnosis }: BackendStatus, health: RuntimeHealth): string {
  if (stage === 'port_in_use') return t('backend.port_in_use_short', { port });
  if (stage !== 'ready') {
    if (diagnosis === 'remote_unreachable') return t('backend.unresponsive_remote');
    if (diagnosis === 'unhealthy') return t('backend.unhealthy');
    return diagnosis === 'auth_required' ? t('backend.auth_required') : t(`backend.${stage}`);
  }
  if (health === 'checking') return t('preferences.loading');
  if (health === 'unavailable') return `${t('engineSidebar.tts')} · ${t('modelSettings.unavailable')}`;
  return t(health === 'loading' ? 'engineRuntime.loading' : 'backend.ready');
}
