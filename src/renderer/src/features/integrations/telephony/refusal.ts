import type { TwilioField, TwilioRefusal } from '#shared/wire/telephony.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import type { Translate } from '#page/i18n/index.ts';
import { ApiError, describeError } from '#page/lib/api/api-error.ts';
import type { SetupStep } from './setup-status.ts';

/** Where each field is filled in. */
const FIELD_STEPS: Readonly<Record<TwilioField, SetupStep>> = {
  account_sid: 'account',
  auth_token: 'account',
  public_base_url: 'tunnel',
  greeting: 'voice',
};
/** Where each refusal can be mended. */
const REFUSAL_STEPS: Readonly<Record<Exclude<TwilioRefusal['code'], 'incomplete'>, SetupStep>> = {
  invalid_account_sid: 'account',
  invalid_public_url: 'tunnel',
  listener_failed: 'tunnel',
  greeting_too_long: 'voice',
  missing_greeting: 'voice',
};

const isField = (name: unknown): name is TwilioField => typeof name === 'string' && Object.hasOwn(FIELD_STEPS, name);

function refusalOf(error: unknown): TwilioRefusal | undefined {
  const detail = error instanceof ApiError ? error.payload?.['detail'] : undefined;
  if (!isRecord(detail) || typeof detail['code'] !== 'string') return undefined;
  const { code, missing } = detail;
  if (code === 'incomplete') return Array.isArray(missing) ? { code, missing: missing.filter(isField) } : undefined;
  return Object.hasOwn(REFUSAL_STEPS, code) ? (detail as TwilioRefusal) : undefined;
}

/** The step in which it can be mended, if it is one that the backend names. */
export function stepOfRefusal(error: unknown): SetupStep | undefined {
  const refusal = refusalOf(error);
  if (refusal?.code !== 'incomplete') return refusal && REFUSAL_STEPS[refusal.code];
  return refusal.missing[0] && FIELD_STEPS[refusal.missing[0]];
}

export function explainRefusal(error: unknown, t: Translate): string {
  const refusal = refusalOf(error);
  if (!refusal) return describeError(error);
  if (refusal.code !== 'incomplete') return t(`twilioIntegration.error_${refusal.code}`);
  const fields = refusal.missing.map((field) => t(`twilioIntegration.field_${field}`));
  return t('twilioIntegration.incomplete', { fields: fields.join(', ') });
}
