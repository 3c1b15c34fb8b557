const ONLINE = ['google', 'deepl', 'mymemory', 'microsoft', 'openai'];
const OFFLINE = ['nllb', 'argos', 'libretranslate'];

/** Whether a translator sends what it translates to somebody else's server. */
export function translatorPrivacy(provider: string | null | undefined): 'online' | 'offline' | 'unknown' {
  if (!provider) return 'unknown';
  if (ONLINE.includes(provider)) return 'online';
  return OFFLINE.includes(provider) ? 'offline' : 'unknown';
}
