export default {
  aws_profile: 'Aws profile',
  base_url: 'Base url',
  deepl_key: 'Deepl key',
  deepl_key_placeholder: 'Deepl key placeholder',
  microsoft_key: 'Microsoft key',
  microsoft_key_placeholder: 'Microsoft key placeholder',
  region: 'Region',
  saved: 'Saved',
} as const;
