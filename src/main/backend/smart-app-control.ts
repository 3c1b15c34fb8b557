/*
 * Asks the Windows registry through reg.exe for the state of Smart App Control and turns the
 * printed text into a word; on other systems it answers unknown without starting a program.
 */
import { run } from '#node/programs/run.ts';
import type { TrustFacts } from '#shared/wire/backend.ts';

export type SmartAppControl = NonNullable<TrustFacts['smartAppControl']>;

const POLICY_KEY = String.raw`HKLM\SYSTEM\CurrentControlSet\Control\CI\Policy`;
const STATES: Record<number, SmartAppControl> = { 0: 'off', 1: 'on', 2: 'evaluation' };

/** Whether Windows decides on its own which programs may run. Asked only once something was refused. */
export async function readSmartAppControl(platform = process.platform): Promise<SmartAppControl> {
  if (platform !== 'win32') return 'unknown';
  const query = ['query', POLICY_KEY, '/v', 'VerifiedAndReputablePolicyState'];
  return smartAppControlState((await run('reg.exe', query, { timeoutMs: 3000 })).output);
}

export function smartAppControlState(registry: string): SmartAppControl {
  const value = /VerifiedAndReputablePolicyState\s+REG_DWORD\s+0x([0-9a-f]+)/i.exec(registry)?.[1];
  // The digits are hexadecimal: 0x2 gives evaluation. Without a match, -1 finds no entry, so that
  // and an unlisted number both end as unknown.
  return STATES[value === undefined ? -1 : Number.parseInt(value, 16)] ?? 'unknown';
}
