/**
 * Labels the fields for service keys, addresses and regions.
 */
export default {
  aws_profile: 'AWS profile',
  base_url: 'Address',
  deepl_key_placeholder: 'Paste your DeepL key',
  microsoft_key_placeholder: 'Paste your Microsoft key',
  region: 'Region',
  saved: '✓ Saved',
} as const;
