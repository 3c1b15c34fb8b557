/*
 * Maps each provider setting to the label and placeholder its input shows. The form looks an entry
 * up by env name, and the Record type makes a setting without an entry a type error.
 */
import type { PlainKey } from '#page/i18n/index.ts';
import type { ProviderSettingName } from '#shared/wire/translation-providers.ts';

interface ProviderField {
  label: PlainKey;
  /**
   * A translation key, which the form uses for secret fields; the literal text below is what it
   * shows for the others.
   */
  placeholderKey?: PlainKey;
  placeholder?: string;
}

/**
 * Shared bases: an entry either uses one as it is or spreads it into a new object with its own
 * placeholder, leaving the base unchanged.
 */
const KEY: ProviderField = { label: 'settings.llmp_api_key' };
const REGION: ProviderField = { label: 'credentials.region' };
const ADDRESS: ProviderField = { label: 'credentials.base_url' };

export const PROVIDER_FIELDS: Readonly<Record<ProviderSettingName, ProviderField>> = {
  GOOGLE_TRANSLATE_API_KEY: KEY,
  DEEPL_API_KEY: { ...KEY, placeholderKey: 'credentials.deepl_key_placeholder' },
  DEEPL_BASE_URL: { ...ADDRESS, placeholder: 'https://api-free.deepl.com' },
  MICROSOFT_API_KEY: { ...KEY, placeholderKey: 'credentials.microsoft_key_placeholder' },
  MICROSOFT_REGION: REGION,
  MICROSOFT_BASE_URL: { ...ADDRESS, placeholder: 'https://api.cognitive.microsofttranslator.com' },
  AWS_PROFILE: { label: 'credentials.aws_profile' },
  AWS_REGION: REGION,
};
