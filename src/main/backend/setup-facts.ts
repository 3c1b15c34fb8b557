import type { BackendStage, BackendStatus } from '#shared/wire/backend.ts';

const ALWAYS = ['runtimePath', 'runtimeCustom', 'runtimeRegion', 'runtimeStorage', 'cpuSetupAvailable'] as const;
const BEFORE_INSTALL = [
  'setupIssue',
  'setupRequiredGib',
  'runtimeFreeGib',
  'setupHardware',
  'runtimeAway',
  'runtimeInterrupted',
  'runtimeRepairFailed',
  'smartAppControlWarning',
] as const;
const DURING_INSTALL = ['setupPhase', 'setupProgress'] as const;

/** All that is known of the runtime and its installation, in whatever stage the backend is. */
export type SetupFacts = Pick<
  BackendStatus,
  (typeof ALWAYS)[number] | (typeof BEFORE_INSTALL)[number] | (typeof DURING_INSTALL)[number]
>;

/** Those that mean something in this stage. */
export function setupFactsOf(stage: BackendStage, facts: SetupFacts): SetupFacts {
  const now = { setup_required: BEFORE_INSTALL, installing: DURING_INSTALL }[stage as string] ?? [];
  const known = [...ALWAYS, ...now].filter((name) => facts[name] !== undefined);
  return Object.fromEntries(known.map((name) => [name, facts[name]]));
}
