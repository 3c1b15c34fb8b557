import { joinList } from '#page/i18n/joined.ts';
import * as v from 'valibot';
import type { TwilioField, TwilioRefusal } from '#shared/wire/telephony.ts';
import { soundList } from '#shared/utils/stored.ts';
import type { Translate } from '#page/i18n/index.ts';
import { describeError, refusalDetail } from '#page/lib/api/api-error.ts';
import type { SetupStep } from './setup-status.ts';

const keysOf = <Key extends string>(steps: Readonly<Record<Key, SetupStep>>) => Object.keys(steps) as Key[];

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

const refusal = v.variant('code', [
  v.object({ code: v.literal('incomplete'), missing: soundList(v.picklist(keysOf(FIELD_STEPS))) }),
  v.object({ code: v.picklist(keysOf(REFUSAL_STEPS)) }),
]);
const refusalOf = (error: unknown): TwilioRefusal | null => refusalDetail(error, refusal);

/** The step in which it can be mended, if it is one that the backend names. */
export function stepOfRefusal(error: unknown): SetupStep | undefined {
  const refusal = refusalOf(error);
  if (!refusal) return undefined;
  if (refusal.code !== 'incomplete') return REFUSAL_STEPS[refusal.code];
  return refusal.missing[0] && FIELD_STEPS[refusal.missing[0]];
}

export function explainRefusal(error: unknown, t: Translate): string {
  const refusal = refusalOf(error);
  if (!refusal) return describeError(error);
  if (refusal.code !== 'incomplete') return t(`twilioIntegration.error_${refusal.code}`);
  const fields = refusal.missing.map((field) => t(`twilioIntegration.field_${field}`));
  return t('twilioIntegration.incomplete', { fields: joinList(fields) });
}
