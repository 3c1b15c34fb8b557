import type { CallReadinessId } from '#shared/wire/calls.ts';
import type { PlainKey } from '#page/i18n/index.ts';
import type { PageAddress } from '#page/lib/pages/addresses.ts';

export const TELEPHONY_SETUP: PageAddress = '/integrations/twilio';

interface Check {
  label: PlainKey;
  /** Where what is lacking can be set up. */
  fix: PageAddress;
  /** Its part of that page. */
  part?: string;
}

const CHECKS: Record<CallReadinessId, Check> = {
  credentials: { label: 'calls.ready_credentials', fix: TELEPHONY_SETUP, part: 'account' },
  tunnel: { label: 'calls.ready_tunnel', fix: TELEPHONY_SETUP, part: 'tunnel' },
  number: { label: 'calls.ready_number', fix: TELEPHONY_SETUP, part: 'number' },
  llm: { label: 'calls.ready_llm', fix: '/settings/models/llm' },
  asr: { label: 'calls.ready_asr', fix: '/settings/models/asr' },
  voice: { label: 'calls.ready_voice', fix: '/personas' },
};

/** A newer backend may check more than this page knows of. */
export const readinessCheck = (id: string): Check | undefined => (CHECKS as Partial<Record<string, Check>>)[id];
