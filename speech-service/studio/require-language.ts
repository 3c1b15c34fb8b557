import type { Engine } from '../engines/catalogue.ts';
import { Refusal } from '../refusal.ts';
import { type Language, languageOf } from '../speech/languages.ts';

export const speaks = ({ supported_language_names: names }: Engine, { name }: Language): boolean =>
  names?.includes(name) ?? true;

/** The language of a text, or a refusal where the engine doesn't speak it. */
export function requireLanguage(engine: Engine, wished: string | undefined, text: string, usual?: string) {
  const found = languageOf(wished, text, usual);
  if (found && speaks(engine, found)) return found;
  const language = wished ?? found?.name ?? 'Auto';
  const message = `This voice engine does not speak the language "${language}"`;
  throw new Refusal(422, { code: 'profile_language_rejected', language, message });
}
