import type { LucideIcon } from 'lucide-react';
import type { PlainKey } from '#page/i18n/index.ts';
import type { PerformanceProfileState } from '#shared/wire/performance.ts';
import type { ModelFamily } from '#shared/wire/models.ts';
import type { StateTone } from './state-mark.tsx';

export type EngineState =
  | 'engineRuntime.loading'
  | 'engineRuntime.working'
  /** In memory. */
  | 'engineRuntime.ready'
  /** Could work, but isn't in memory. */
  | 'engineRuntime.idle'
  | 'modelSettings.unavailable'
  | 'engineSidebar.inactive'
  | 'common.saving'
  /** A tier has been applied, and what that changed is being read. */
  | 'network.switching';

/** How the engines of one family do. */
export interface EngineStatusRow {
  family: ModelFamily;
  Icon: LucideIcon;
  /** The model, or what stands for it. */
  detail: string;
  /** The model's name for people, where the catalogue has one. */
  model?: string | undefined;
  /** The engine's name. */
  title?: string | undefined;
  /** The device that it runs on, as the backend writes it. */
  runtime?: string | undefined;
  /** Why it isn't at its best. */
  problem?: string | undefined;
  state: EngineState;
}

const TONES: Partial<Record<EngineState, StateTone>> = {
  'engineRuntime.loading': 'busy',
  'engineRuntime.working': 'busy',
  'engineRuntime.ready': 'ready',
  'engineRuntime.idle': 'idle',
  'modelSettings.unavailable': 'error',
};

export const engineStateTone = (state: EngineState): StateTone => TONES[state] ?? 'neutral';

export function sidebarToolState(state: EngineState, online: boolean): PlainKey {
  if (!online) return 'modelMaintenance.offline';
  if (state === 'engineRuntime.idle') return 'modelSettings.available';
  return state === 'modelSettings.unavailable' ? 'sidebarTools.checkSetup' : state;
}

interface PresetFeedback {
  /** What the tier applied last has come to, until everything has been read again. */
  applied: PerformanceProfileState | undefined;
  refreshing: boolean;
  saving: boolean;
  applicable: readonly ModelFamily[];
}

/** Tells of a change of tier until the row's own state is known again. */
export function presetEngineFeedback(
  row: EngineStatusRow,
  { applied, refreshing, saving, applicable }: PresetFeedback,
): EngineStatusRow {
  if (!applicable.includes(row.family)) return row;
  if (saving) return { ...row, state: 'common.saving' };
  const selection = applied?.selections?.[row.family];
  if (!refreshing || !selection) return row;
  return {
    ...row,
    title: selection.label ?? selection.model ?? selection.engine,
    detail: selection.model ?? selection.engine ?? row.detail,
    runtime: undefined,
    problem: undefined,
    state: 'network.switching',
  };
}

/** Without the note in brackets at its end. */
export const compactEngineName = (name: string): string => name.replace(/\s*\([^()]*\)\s*$/, '').trim() || name;

/** A repository that nobody has named goes by the end of its address. */
export const modelLabel = ({ detail, model, title }: Pick<EngineStatusRow, 'detail' | 'model' | 'title'>): string =>
  model ?? (detail.includes('/') ? detail.slice(detail.lastIndexOf('/') + 1) : compactEngineName(title ?? detail));
