/**
 * Labels for the address and the key of two translation services. Only the addresses have a help
 * text, since they can normally stay as they are.
 */
export default {
  deepl_base_url: 'DeepL address',
  deepl_base_url_help: 'Where DeepL is reached. Change it only for a proxy or a server of your own.',
  deepl_key: 'DeepL key',
  microsoft_base_url: 'Microsoft Translator address',
  microsoft_base_url_help: 'Where Azure Translator is reached. Change it only if yours has an address of its own.',
  microsoft_key: 'Microsoft Translator key',
} as const;
