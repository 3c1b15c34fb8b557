import type { Engine } from '../engines/catalogue.ts';
import { Refusal } from '../refusal.ts';
import { languageOf } from '../speech/languages.ts';

/** The language of a text, or a refusal where the engine doesn't speak it. */
export function requireLanguage(engine: Engine, wished: string | undefined, text: string, usual?: string) {
  const found = languageOf(wished, text, usual);
  if (found && (engine.supported_language_names ?? [found.name]).includes(found.name)) return found;
  const language = wished ?? found?.name ?? 'Auto';
  const message = `This voice engine does not speak the language "${language}"`;
  throw new Refusal(422, { code: 'profile_language_rejected', language, message });
}
