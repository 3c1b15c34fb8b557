/** Reads what the backend printed. Host and page both judge by these rules. */

const IMPORT_FAILURES = [
  'modulenotfounderror',
  'importerror',
  'dll load failed',
  'undefined symbol',
  'could not find module',
  'the specified module could not be found',
];
/** Without these the backend cannot run at all; a model's own missing module is another matter. */
const CORE_DEPENDENCIES = ['torch', 'torchaudio', 'torchvision', 'transformers', 'soundfile', 'numpy'];

export type WindowsLoadBlock = 'application_control' | 'group_policy' | 'antivirus';
const LOAD_BLOCKS: readonly (readonly [string, WindowsLoadBlock])[] = [
  ['an application control policy has blocked this file', 'application_control'],
  ['this program is blocked by group policy', 'group_policy'],
  ['contains a virus or potentially unwanted software', 'antivirus'],
];

export const STARTUP_TIMEOUT_ADVICE =
  'Slow disks and antivirus scanning of the runtime folder are the usual cause: click Retry, exclude the Ondrelle runtime folder from real-time scanning, or raise KESTRANE_STARTUP_BUDGET_S (for example 900).';
const LOG_EVIDENCE_LEAD = "The backend's own log (";

/** Older output belongs to what went well before. */
export const lastLines = (lines: readonly string[]): string => lines.slice(-20).join('\n');

/** The backend's own verdict on a failed start. Output of several attempts may hold several: the latest counts. */
export function backendStartupFailure(lines: readonly string[]): { step: string; reason: string } | null {
  for (const line of lines.toReversed()) {
    const match = /^FATAL: backend startup failed during '([^']+)':\s*(.+)$/.exec(line.trim());
    if (match) return { step: match[1]!, reason: match[2]!.trim() };
  }
  return null;
}

/** Windows refused to load one of the files: a decision of the system, not damage to the environment. */
export function windowsLoadBlock(lines: readonly string[]): WindowsLoadBlock | null {
  const text = lastLines(lines).toLowerCase();
  return LOAD_BLOCKS.find(([phrase]) => text.includes(phrase))?.[1] ?? null;
}

/** The backend died while it imported its own dependencies, so installing them again can help. */
export function isBrokenEnvironmentOutput(lines: readonly string[]): boolean {
  if (windowsLoadBlock(lines)) return false;
  const text = lastLines(lines.join('\n').trim().split('\n')).toLowerCase();
  return IMPORT_FAILURES.some((mark) => text.includes(mark)) && CORE_DEPENDENCIES.some((name) => text.includes(name));
}

/** What the log file says about a start that printed nothing. `stale`: the log has nothing of this launch. */
export function backendLogEvidence(path: string, tail: readonly string[], stale: boolean): string {
  const lead = `It printed no output. ${LOG_EVIDENCE_LEAD}${path})`;
  if (stale) return `${lead} has nothing new since this launch started.`;
  return tail.length > 0 ? `${lead} ends with:\n${tail.join('\n')}` : `${lead} is missing, empty, or unreadable.`;
}

/** The message without the quoted log, so that words in the log never decide what a failure is called. */
export function withoutBackendLogEvidence(message: string): string {
  const lead = message.indexOf(` ${LOG_EVIDENCE_LEAD}`);
  if (lead < 0) return message;
  const advice = message.indexOf(STARTUP_TIMEOUT_ADVICE, lead);
  return advice < 0 ? message.slice(0, lead) : `${message.slice(0, lead)} ${message.slice(advice)}`;
}
