import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { TrustFacts } from '#shared/wire/backend.ts';

export type SmartAppControl = NonNullable<TrustFacts['smartAppControl']>;

const POLICY_KEY = String.raw`HKLM\SYSTEM\CurrentControlSet\Control\CI\Policy`;
const STATES: Record<number, SmartAppControl> = { 0: 'off', 1: 'on', 2: 'evaluation' };

/** Whether Windows decides on its own which programs may run. Asked only once something was refused. */
export async function readSmartAppControl(platform = process.platform): Promise<SmartAppControl> {
  if (platform !== 'win32') return 'unknown';
  const query = ['query', POLICY_KEY, '/v', 'VerifiedAndReputablePolicyState'];
  const output = await promisify(execFile)('reg.exe', query, { timeout: 3000, windowsHide: true }).catch(() => null);
  return smartAppControlState(output?.stdout ?? '');
}

export function smartAppControlState(registry: string): SmartAppControl {
  const value = /VerifiedAndReputablePolicyState\s+REG_DWORD\s+0x([0-9a-f]+)/i.exec(registry)?.[1];
  return STATES[value === undefined ? -1 : Number.parseInt(value, 16)] ?? 'unknown';
}
