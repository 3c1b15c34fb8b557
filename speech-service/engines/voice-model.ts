import type { Weights } from '../native/program.ts';
import { findModel } from '../models/catalogue.ts';
import { readAbout } from '../models/shelf.ts';
import { Refusal } from '../refusal.ts';
import type { Speaking } from '../pronunciation/dictionary.ts';
import { findLanguage } from '../speech/languages.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';
import { type Engine, findSpeaker, speaks } from './catalogue.ts';

export const localModelOf = ({ preferences }: Service, engine: string): string | undefined =>
  preferences.choices.local_models?.[engine];

/** Names the model, so that whoever is refused can be offered its download. */
export const notDownloaded = (
  repo_id: string | undefined,
  message = say('The model of this engine is not downloaded yet'),
): Refusal => new Refusal(409, { error: 'model_not_downloaded', repo_id, message });

/** Nothing is spoken with a model that is missing, or whose terms nobody has accepted. */
export function requireVoiceModel(service: Service): void {
  const { activeEngine: engine, shelf, terms } = service;
  const local = localModelOf(service, engine.id);
  if (local) {
    if (readAbout(local)) return;
    throw new Refusal(409, say('The folder with the local model of this engine cannot be read'));
  }
  const model = engine.model === undefined ? undefined : findModel(engine.model);
  if (model) terms.require(model);
  if (model && shelf.has(model)) return;
  throw notDownloaded(engine.model);
}

/** How a model changes the voices that speak with it. */
export interface Sound {
  /** In the steps of a voice's own pitch. */
  pitch: number;
  pace: number;
  /** From -5, dark, to 5, bright. */
  brightness: number;
}

const PLAIN: Sound = { pitch: 0, pace: 1, brightness: 0 };

/** What a model from a folder of the user's adds to a voice, as its own files say. */
export function soundOf(service: Service, engine: Engine): Sound {
  const local = localModelOf(service, engine.id);
  const { pitch, pace, brightness } = { ...PLAIN, ...(local && readAbout(local)?.sound) };
  return { pitch, pace, brightness };
}

const knows = (engine: Engine, language: string | undefined) => {
  const known = findLanguage(language);
  return known !== undefined && speaks(engine, known);
};

/** The model that speaks a language for an engine; without one the built-in voice does. */
export const speakerFor = ({ shelf }: Service, engine: Engine, language: string | undefined): Weights | undefined =>
  knows(engine, language) ? findSpeaker(shelf, engine) : undefined;

/** A text with the taught words as whoever speaks reads them: a model knows no spelling of sounds. */
export const sayFor = ({ dictionary }: Service, engine: Engine, text: string, speaking: Speaking): string =>
  findModel(engine.model ?? '')?.speaker && knows(engine, speaking.language)
    ? dictionary.spell(text, speaking)
    : dictionary.say(text, speaking);
