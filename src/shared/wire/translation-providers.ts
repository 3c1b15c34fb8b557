interface ProviderSetting {
  /** The backend keeps it under this name, and takes it from its environment. */
  env: string;
  /** It never comes back from the backend, and no agent's program gets it. */
  secret?: true;
  /** Without it the provider does not answer. */
  needed?: true;
}

interface TranslationProvider {
  id: string;
  /** The same in every language. */
  name: string;
  settings: readonly ProviderSetting[];
}

/** The online services that translate, each with what it has to know. */
const PROVIDERS = [
  {
    id: 'google',
    name: 'Google Cloud',
    settings: [{ env: 'GOOGLE_TRANSLATE_API_KEY', secret: true, needed: true }],
  },
  {
    id: 'deepl',
    name: 'DeepL',
    settings: [{ env: 'DEEPL_API_KEY', secret: true, needed: true }, { env: 'DEEPL_BASE_URL' }],
  },
  {
    id: 'microsoft',
    name: 'Microsoft Azure',
    settings: [
      { env: 'MICROSOFT_API_KEY', secret: true, needed: true },
      { env: 'MICROSOFT_REGION', needed: true },
      { env: 'MICROSOFT_BASE_URL' },
    ],
  },
  { id: 'aws', name: 'AWS', settings: [{ env: 'AWS_PROFILE' }, { env: 'AWS_REGION' }] },
] as const satisfies readonly TranslationProvider[];

type Known = (typeof PROVIDERS)[number];
export type ProviderId = Known['id'];
export type ProviderSettingName = Known['settings'][number]['env'];

export interface KnownProvider extends TranslationProvider {
  id: ProviderId;
  settings: readonly (ProviderSetting & { env: ProviderSettingName })[];
}
export const TRANSLATION_PROVIDERS: readonly KnownProvider[] = PROVIDERS;

const namesOf = (isSecret: boolean): readonly string[] =>
  TRANSLATION_PROVIDERS.flatMap(({ settings }) => settings)
    .filter(({ secret = false }) => secret === isSecret)
    .map(({ env }) => env);

export const PROVIDER_KEYS = namesOf(true);
export const PROVIDER_OPTIONS = namesOf(false);
