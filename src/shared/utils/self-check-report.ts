export interface SelfCheck {
  id: string;
  status: 'ok' | 'warn' | 'fail';
  label: string;
  detail: string;
  hint?: string;
}

/** How the backend judges itself and its machine. */
export interface SelfCheckReport {
  app_version: string;
  platform: string;
  checks: readonly SelfCheck[];
  summary: { passed: number; warnings: number; failures: number; ok: boolean };
}

const MARKERS = { ok: '[ OK ]', warn: '[WARN]', fail: '[FAIL]' };

/** For people who help, so in English. */
export const reportText = ({ app_version: version, platform, checks, summary }: SelfCheckReport): string =>
  [
    `Ondrelle diagnostics - v${version} on ${platform}`,
    '',
    ...checks.flatMap(({ status, label, detail, hint }) => [
      `${MARKERS[status]} ${label}: ${detail}`,
      ...(hint ? [`       hint: ${hint}`] : []),
    ]),
    '',
    `${summary.passed} ok, ${summary.warnings} warning(s), ${summary.failures} failure(s)`,
  ].join('\n');
