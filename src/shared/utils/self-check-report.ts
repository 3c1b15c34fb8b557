import type { SelfCheck, SelfCheckReport } from '#shared/wire/system-info.ts';

type CheckStatus = SelfCheck['status'];

const MARKERS: Record<CheckStatus, string> = { ok: '[ OK ]', warn: '[WARN]', fail: '[FAIL]' };

/** Another backend may have more words for it: what is neither fine nor a warning has failed. */
export const checkStatus = ({ status }: Pick<SelfCheck, 'status'>): CheckStatus =>
  Object.hasOwn(MARKERS, status) ? status : 'fail';

export function summarizeChecks(checks: readonly Pick<SelfCheck, 'status'>[]): SelfCheckReport['summary'] {
  const count = (wanted: CheckStatus) => checks.filter((check) => checkStatus(check) === wanted).length;
  const failures = count('fail');
  return { passed: count('ok'), warnings: count('warn'), failures, ok: failures === 0 };
}

/** For people who help, so in English. */
export function reportText({ app_version: version, platform, checks }: SelfCheckReport): string {
  const { passed, warnings, failures } = summarizeChecks(checks);
  return [
    `Ondrelle diagnostics - v${version} on ${platform}`,
    '',
    ...checks.flatMap((check) => [
      `${MARKERS[checkStatus(check)]} ${check.label}: ${check.detail}`,
      ...(check.hint ? [`       hint: ${check.hint}`] : []),
    ]),
    '',
    `${passed} ok, ${warnings} warning(s), ${failures} failure(s)`,
  ].join('\n');
}
