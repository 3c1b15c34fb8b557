/*
 * Describes the settings of dictation, its models and whether speech can be recognised at all.
 * Guests may read all of this but can't change it.
 */
import type { DictationModels, DictationPrefs, RecognitionReadiness } from '../dictation.ts';
import { flag, oneOf, optional, text } from '../fields.ts';
import { gives, route } from '../route.ts';

export const prefs = route('GET /dictation/prefs', {
  summary: 'How dictation works',
  guests: true,
  gives: gives<DictationPrefs>(),
});

/**
 * Each field may be left out, so a page can send just the one that changed.
 */
export const changePrefs = route('POST /dictation/prefs', {
  summary: 'Change how dictation works',
  json: {
    enabled: optional(flag),
    mode: optional(oneOf('toggle', 'hold')),
    model_id: optional(text),
    prompt: optional(text),
  },
  gives: gives<DictationPrefs>(),
});

export const models = route('GET /dictation/models', {
  summary: 'The models that recognise dictated speech',
  guests: true,
  gives: gives<DictationModels>(),
});

/**
 * 'transcribe' is the only purpose that is understood; another word counts as left out.
 */
export const readiness = route('GET /dictation/readiness', {
  summary: 'Whether speech can be recognised',
  guests: true,
  query: { purpose: optional(oneOf('transcribe')) },
  gives: gives<RecognitionReadiness>(),
});
