/*
 * Holds the requests that read, save and test the transcription server, and puts the outcome of a
 * test into words.
 */
import type { Translate } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { AsrOpenAiCompatConfig, AsrCompatTestResult } from '#shared/wire/outside.ts';
import * as serverRoutes from '#shared/wire/routes/transcription-server.ts';

export const EMPTY_CONFIG: AsrOpenAiCompatConfig = { base_url: '', model: '', has_key: false };

export const readServer = (signal: AbortSignal) => apiJson(serverRoutes.state, { signal });

/** Without a key the stored one stays. */
export const saveServer = (base_url: string, model: string, key: string) =>
  apiJson(serverRoutes.save, { json: { base_url, model, api_key: key || undefined } });

export const testServer = () => apiJson(serverRoutes.test);

const TROUBLES = {
  auth_failed: 'settings.llmp_err_auth',
  not_configured: 'settings.llmp_err_config',
  unreachable: 'settings.llmp_err_network',
  timeout: 'settings.llmp_err_network',
} as const;

/**
 * A test that passed still reports a missing model, but only on an explicit false; an unknown
 * model_found counts as found. For a failure the known statuses come first, then HTTP 404, then
 * the detail that came with the result, and a general text if that is empty.
 */
export function describeTest(t: Translate, result: AsrCompatTestResult, model: string): string {
  // Whole milliseconds: 812.6 is shown as 813, and a missing latency as 0.
  const values = { model, ms: Math.round(result.latency_ms ?? 0) };
  if (result.ok)
    return result.model_found === false
      ? t('settings.asr_compat_model_missing', values)
      : t('settings.llmp_test_ok', values);
  const trouble = Object.entries(TROUBLES).find(([status]) => status === result.status)?.[1];
  if (trouble) return t(trouble);
  if (result.http_status === 404) return t('settings.llmp_err_not_found');
  return result.detail || t('settings.llmp_err_error');
}
