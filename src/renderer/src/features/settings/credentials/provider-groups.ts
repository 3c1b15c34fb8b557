/*
 * Plain data that lists the online translation services in a fixed order, each with the settings
 * it needs. A group carries an id and a display name, and its fields pair the backend's setting
 * name with translation keys for what the user reads. Nothing here is computed or changed at run
 * time.
 */
import type { PlainKey } from '#page/i18n/index.ts';

interface CredentialField {
  /** The backend's name for it. */
  env: string;
  /**
   * A translation key, so the same label can serve several services.
   */
  label: PlainKey;
  placeholderKey?: PlainKey;
  /**
   * Literal text, the same in every language; here it holds the example base addresses.
   */
  placeholder?: string;
  /**
   * Set on the API keys only. Left out, it is undefined and so counts as not secret, as with
   * regions, base addresses and the AWS profile.
   */
  secret?: boolean;
}

export interface ProviderGroup {
  id: string;
  /** The same in every language. */
  name: string;
  fields: readonly CredentialField[];
}

/** The online services that translate, each with what it has to know. */
export const PROVIDER_GROUPS: readonly ProviderGroup[] = [
  {
    id: 'google',
    name: 'Google Cloud',
    fields: [{ env: 'GOOGLE_TRANSLATE_API_KEY', label: 'settings.llmp_api_key', secret: true }],
  },
  {
    id: 'deepl',
    name: 'DeepL',
    fields: [
      {
        env: 'DEEPL_API_KEY',
        label: 'settings.llmp_api_key',
        placeholderKey: 'credentials.deepl_key_placeholder',
        secret: true,
      },
      { env: 'DEEPL_BASE_URL', label: 'credentials.base_url', placeholder: 'https://api-free.deepl.com' },
    ],
  },
  {
    id: 'microsoft',
    name: 'Microsoft Azure',
    fields: [
      {
        env: 'MICROSOFT_API_KEY',
        label: 'settings.llmp_api_key',
        placeholderKey: 'credentials.microsoft_key_placeholder',
        secret: true,
      },
      { env: 'MICROSOFT_REGION', label: 'credentials.region' },
      {
        env: 'MICROSOFT_BASE_URL',
        label: 'credentials.base_url',
        placeholder: 'https://api.cognitive.microsofttranslator.com',
      },
    ],
  },
  {
    id: 'aws',
    name: 'AWS',
    fields: [
      { env: 'AWS_PROFILE', label: 'credentials.aws_profile' },
      { env: 'AWS_REGION', label: 'credentials.region' },
    ],
  },
];
