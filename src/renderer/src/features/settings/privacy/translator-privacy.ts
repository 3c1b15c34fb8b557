import { isLoopback } from '#shared/utils/loopback.ts';
import type { LlmProviderCatalogue } from '#shared/wire/language-models.ts';

const ONLINE = ['google', 'deepl', 'mymemory', 'microsoft'];
const OFFLINE = ['apertium', 'nllb', 'argos', 'libretranslate'];
/** Whatever language model is connected. */
const LANGUAGE_MODEL = 'openai';

interface TranslatorPrivacy {
  /** Whether what it translates goes to somebody else's server. */
  kind: 'online' | 'offline' | 'unknown';
  provider: string;
}

export function translatorPrivacy(provider: string, models?: LlmProviderCatalogue): TranslatorPrivacy {
  if (provider === LANGUAGE_MODEL) {
    const model = models?.providers.find(({ id }) => id === models.active);
    if (!model) return { kind: 'unknown', provider };
    // A program on this computer asks its maker's server.
    const staysHere = model.transport === 'http' && isLoopback(model.base_url);
    return { kind: staysHere ? 'offline' : 'online', provider: model.display_name };
  }
  if (ONLINE.includes(provider)) return { kind: 'online', provider };
  return { kind: OFFLINE.includes(provider) ? 'offline' : 'unknown', provider };
}
