/*
 * Lists engines, tries them and chooses among them. The families `tts`, `asr` and `llm` share one
 * selection route, while the engines that tell speakers apart have a list and a selection of their
 * own. Both selections answer with the same type.
 */
import { oneOf, optional, text } from '../fields.ts';
import type {
  DiarisationStatus,
  EngineFamilies,
  EngineFamilyState,
  EngineHealthResult,
  EngineSelectionResult,
} from '../engines.ts';
import { gives, route } from '../route.ts';

export const list = route('GET /engines', {
  summary: 'The engines of every family',
  guests: true,
  gives: gives<EngineFamilies>(),
});

/**
 * Answers with the state of one family, where `list` gives all families together.
 */
export const speakers = route('GET /engines/tts', {
  summary: 'The engines that speak',
  guests: true,
  gives: gives<EngineFamilyState>(),
});

export const select = route('POST /engines/select', {
  summary: 'Choose the engine of a family',
  json: { family: oneOf('tts', 'asr', 'llm'), backend_id: text, model_id: optional(text) },
  gives: gives<EngineSelectionResult>(),
});

export const health = route('GET /engines/{id}/health', {
  summary: 'Whether an engine works, found out by trying',
  gives: gives<EngineHealthResult>(),
});

export const diarisers = route('GET /engines/diarisation', {
  summary: 'The engines that tell speakers apart',
  guests: true,
  gives: gives<DiarisationStatus>(),
});

/**
 * Separate from `select`, whose `family` does not admit diarisation; the field is `engine_id`
 * here, not `backend_id`.
 */
export const selectDiariser = route('POST /engines/diarisation/select', {
  summary: 'Choose the engine that tells speakers apart',
  json: { engine_id: text },
  gives: gives<EngineSelectionResult>(),
});
