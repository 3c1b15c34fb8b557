import type { BackendStatus, CrashContext, HostSnapshot } from '#shared/wire/backend.ts';
import type { LastRunRecord } from '#shared/wire/system-info.ts';
import { contactAge } from '../backend/contact.ts';

/**
 * Facts for a report, as English lines. What is unknown leaves its line out.
 */

const line = (label: string, value: string | number | null | undefined) => (value ? [`${label}: ${value}`] : []);
/** Whatever number a backend gives: one that is no time mustn't cost the report. */
export const isoTime = (ms: number): string => {
  const time = new Date(ms);
  return Number.isNaN(time.getTime()) ? 'unknown' : time.toISOString();
};
const presence = (present: boolean | null) => (present === null ? 'unknown' : present ? 'present' : 'MISSING');

/** `machine`: with what the backend would have told of it. */
export function formatHostSnapshot(snapshot: HostSnapshot | null, { machine }: { machine: boolean }): string[] {
  if (!snapshot) return [];
  const { os, arch, cpu, ramGb, gpu, diskFreeGb, runtime } = snapshot;
  return [
    ...(machine
      ? [
          ...line('os (app)', os),
          ...line('arch (app)', arch),
          ...line('cpu_model (app)', cpu),
          ...line('ram_total_gb (app)', ramGb),
          ...line('gpu (app)', gpu),
        ]
      : []),
    ...(diskFreeGb === null ? [] : [`runtime disk free gb: ${diskFreeGb}`]),
    `runtime python: ${presence(runtime.pythonPresent)}`,
    `runtime uv: ${presence(runtime.uvPresent)}`,
    `runtime path flags: ${runtime.pathFlags.join(', ') || 'none'}`,
  ];
}

function memoryThen({ ram_free_gb, ram_total_gb, swap_free_gb, swap_total_gb }: CrashContext): string[] {
  if (ram_free_gb === undefined || ram_total_gb === undefined) return [];
  const memory = `Free memory then: ${ram_free_gb} of ${ram_total_gb} GB RAM`;
  if (swap_free_gb === undefined || swap_total_gb === undefined) return [memory];
  return [`${memory}, ${swap_total_gb > 0 ? `${swap_free_gb} of ${swap_total_gb} GB swap` : 'no swap'}`];
}

/** What the backend was about to do when it crashed. */
export function formatCrashContext(context: CrashContext | null | undefined): string[] {
  if (!context) return [];
  const { kind, detail, engine, device, seconds_before_exit: seconds } = context;
  const when = seconds === undefined ? '' : ` (${seconds} s before exit)`;
  return [
    `Last activity: ${kind}${detail ? ` ${detail}` : ''}${when}`,
    ...line('Engine', engine),
    ...line('Device', device),
    ...memoryThen(context),
  ];
}

export function lastRunCrashFacts({ last_activity: activity }: Pick<LastRunRecord, 'last_activity'>): string[] {
  if (!activity?.kind) return [];
  const known = Object.entries(activity).filter(([name, value]) => name !== 'seconds_before_exit' && value !== null);
  return formatCrashContext(Object.fromEntries(known) as unknown as CrashContext);
}

const connectionKind = (backend: Pick<BackendStatus, 'remote' | 'managed'> | null) =>
  !backend ? 'browser' : backend.remote ? 'remote' : backend.managed ? 'managed local' : 'attached local';

const TRANSPORT_CHARS = 200;

function requestFacts(error: unknown): string[] {
  const { status, payload } = Object(error) as { status?: unknown; payload?: { detail?: unknown } | null };
  if (typeof status !== 'number') return [];
  const first = `**HTTP status:** ${status === 0 ? 'transport failure' : status}`;
  const detail = payload?.detail;
  if (typeof detail !== 'object' || detail === null || Array.isArray(detail)) return [first];
  const { firstFailureTs, attempts, mode, transport } = detail as Record<string, unknown>;
  return [
    first,
    ...(typeof firstFailureTs === 'number' && firstFailureTs > 0
      ? [`**First failure:** ${isoTime(firstFailureTs)}`]
      : []),
    ...(typeof attempts === 'number' ? [`**Attempts before giving up:** ${attempts}`] : []),
    ...(typeof mode === 'string' && mode ? [`**Mode at failure time:** \`${mode}\``] : []),
    ...(typeof transport === 'string' && transport
      ? [`**Transport error:** \`${transport.slice(0, TRANSPORT_CHARS)}\``]
      : []),
  ];
}

/** Whether the backend could be reached; `lastContact` is when it last answered. */
export const reachabilitySection = (
  error: unknown,
  backend: Pick<BackendStatus, 'remote' | 'managed'> | null,
  lastContact: number | null,
): string[] => [
  '## Backend reachability',
  '',
  `**Connection:** \`${connectionKind(backend)}\``,
  `**Last backend response:** ${
    lastContact === null ? 'none this session' : `${contactAge(lastContact, Date.now())} before this report`
  }`,
  ...requestFacts(error),
  '',
];
