/*
 * Turns the gathered facts of a report into Markdown lines: the environment, the records of
 * crashes and the backend log. The functions share no state: they take a ReportFacts and give back
 * an array of lines, and a crash or log with nothing to tell gives an empty one, without a
 * heading. Log text is cleaned first, then shortened and quoted; the environment lines are cleaned
 * one by one once they are all built.
 */
import { tr } from '#page/i18n/index.ts';
import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { collapseRepeatedLines } from '#shared/utils/install-failure.ts';
import { describeExitCode, isNativeFaultExit, type ProcessDeath } from '#shared/utils/native-exit.ts';
import type { SystemInfo } from '#shared/wire/system-info.ts';
import { isBackendFailed } from '../backend/stage.ts';
import { appVersion, buildCommit, getBridge } from '../bridge.ts';
import { clampCrashTail } from './excerpt.ts';
import { formatCrashContext, formatHostSnapshot, isoTime, lastRunCrashFacts } from './facts.ts';
import type { ReportFacts } from './gather-facts.ts';
import { verbatim } from './issue-address.ts';

/**
 * Printed in this order. `satisfies` ties each name to SystemInfo, so a renamed field fails the
 * type check instead of vanishing from the report.
 */
const SYSTEM_FACTS = [
  'platform',
  'build_commit',
  'arch',
  'os_version',
  'python',
  'device',
  'gpu_name',
  'cpu_model',
  'ram_total_gb',
  'vram_total_gb',
  'disk_free_gb',
] as const satisfies readonly (keyof SystemInfo)[];
const LOG_CHARS = 1000;

/**
 * Cleans before it shortens: a secret cut in half would no longer be found.
 */
const excerpt = ({ clean }: ReportFacts, lines: readonly string[]) => verbatim(clampCrashTail(clean(lines.join('\n'))));

function shellName(): string {
  const browser = /Chrom(?:e|ium)\/[\d.]+/.exec(navigator.userAgent)?.[0] ?? 'unknown';
  return `${getBridge() ? 'window of an installed browser' : 'browser'} (${browser})`;
}

/**
 * A `setup` of null falls back to the log tail of the status, an empty text doesn't. The excerpt
 * is cleaned here and again in environmentLines, so `clean` has to bear its own output.
 */
function setupLines(facts: ReportFacts): string[] {
  const { status, setup } = facts;
  return [
    '## Runtime setup',
    `Stage: ${status?.stage ?? 'unknown'}`,
    `Progress: ${JSON.stringify(status?.setupProgress ?? {})}`,
    'Attach the downloaded ondrelle-setup.log for the full setup history.',
    ...excerpt(facts, setup === null ? (status?.logTail ?? []) : [setup]),
  ];
}

interface Circumstances {
  summary: string;
  /** The report is about the installation of the runtime. */
  setup: boolean;
  /** A newer version that somebody reports without. */
  newerVersion?: string | undefined;
}

export function environmentLines(facts: ReportFacts, { summary, setup, newerVersion }: Circumstances): string[] {
  const { system, engines, host, clean } = facts;
  const commit = buildCommit();
  return [
    `**Summary:** ${summary}`,
    `**App:** ${PRODUCT_NAME} ${appVersion()}${commit && ` (build ${commit})`}`,
    `**Shell:** ${shellName()}`,
    ...(setup ? setupLines(facts) : []),
    ...(newerVersion
      ? [`**Build status:** OUTDATED — v${newerVersion} was already available when this was filed`]
      : []),
    ...SYSTEM_FACTS.flatMap((name) => {
      // A number of 0 is printed, as in `vram_total_gb: 0`; null, a missing field or a missing
      // `system` gives no line.
      const value = system?.[name];
      return typeof value === 'string' || typeof value === 'number' ? [`${name}: ${value}`] : [];
    }),
    ...formatHostSnapshot(host, { machine: !system }),
    ...(engines?.tts?.active ? [`TTS: ${engines.tts.active}`] : []),
    ...(engines?.asr?.active ? [`ASR: ${engines.asr.active}`] : []),
  ].map((line) => clean(line));
}

const nativeFault = (death: ProcessDeath) => (isNativeFaultExit(death) ? [tr('reportBug.native_fault_cause')] : []);

/**
 * The exit code is tested by its type, so that 0 is still printed.
 */
function currentFailure(facts: ReportFacts): string[] {
  const { status, clean } = facts;
  if (!status || !isBackendFailed(status.stage)) return [];
  const { stage, managed, exitCode, exitSignal: signal, message, logTail } = status;
  return [
    '## Current backend failure',
    '',
    `Stage: ${stage}`,
    `Managed: ${managed}`,
    ...(typeof exitCode === 'number' ? [`Exit code: ${describeExitCode(exitCode, undefined, logTail)}`] : []),
    ...(signal ? [`Signal: ${signal}`] : []),
    ...nativeFault({ exitCode, signal }),
    clean(message),
    '',
    ...excerpt(facts, collapseRepeatedLines(logTail)),
  ];
}

/**
 * Uptime comes in milliseconds: 90400 is printed as 90. A missing signal shows as a dash here,
 * where currentFailure leaves the line out.
 */
function lastExit(facts: ReportFacts): string[] {
  const crash = facts.status?.lastCrash;
  if (!crash) return [];
  const { timestamp, version, exitCode, signal, uptimeMs, context, logTail } = crash;
  return [
    '## Last native backend exit',
    '',
    `Detected: ${isoTime(timestamp)}`,
    `Version: ${version}`,
    `Exit code: ${describeExitCode(exitCode, tr('common.unknown'), logTail)}`,
    `Signal: ${signal ?? '—'}`,
    ...nativeFault({ exitCode, signal }),
    `Uptime (seconds): ${Math.round(uptimeMs / 1000)}`,
    ...formatCrashContext(context),
    ...excerpt(facts, logTail),
  ];
}

/**
 * `detected_at` counts seconds and isoTime is given milliseconds: 1700000000 becomes
 * 1700000000000. Lines of the tail may carry their own line end, which is taken off because
 * `excerpt` joins them with another.
 */
function uncleanShutdown(facts: ReportFacts): string[] {
  const { lastRun } = facts;
  if (typeof lastRun?.detected_at !== 'number') return [];
  const { detected_at: detected, version, uptime_hint_s: uptime, log_tail: tail } = lastRun;
  return [
    '## Previous unclean shutdown',
    '',
    `Detected: ${isoTime(detected * 1000)}`,
    `Version: ${version ?? 'unknown'}`,
    `Uptime (seconds): ${uptime ?? 'unknown'}`,
    ...lastRunCrashFacts(lastRun),
    ...excerpt(
      facts,
      (tail ?? []).map((line) => line.replace(/\r?\n$/, '')),
    ),
  ];
}

/** Records of other versions and backends may hold anything: one that can't be read leaves only itself out. */
export const crashSection = (facts: ReportFacts): string[] =>
  [currentFailure, lastExit, uncleanShutdown].flatMap((section) => {
    // A section gives back its list only when it is whole, so a failure half way leaves no heading
    // without its text.
    try {
      return section(facts);
    } catch (error) {
      console.warn('A record is left out of the report:', error);
      return [];
    }
  });

/**
 * Trimmed before it is shortened, so that blank ends use up none of LOG_CHARS.
 */
export function logSection({ log, clean }: ReportFacts): string[] {
  const text = clampCrashTail(clean(log.join('\n')).trim(), LOG_CHARS);
  return text ? ['## Current backend log', '', ...verbatim(text)] : [];
}
