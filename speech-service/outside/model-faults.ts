/*
 * Gives each way in which a language model can fail one sentence for people; the Record type makes
 * the compiler refuse a fault without one.
 */
import { phrase } from '../texts.ts';
import type { Fault } from './server-answer.ts';

/**
 * LanguageModels.chat reports this one when its signal was aborted with a TimeoutError.
 */
export type ModelFault = Fault | 'timeout';

/** What people are told when a language model doesn't answer. */
export const MODEL_FAULTS: Readonly<Record<ModelFault, string>> = {
  config: phrase('The language model’s settings are refused, or not complete'),
  auth: phrase('The language model’s provider does not accept its key'),
  not_found: phrase('The language model is not known to its provider'),
  rate_limit: phrase('The language model’s provider takes no more requests for now'),
  busy: phrase('The agent program is busy with something else'),
  network: phrase('The language model cannot be reached'),
  error: phrase('The language model has failed'),
  timeout: phrase('The language model takes too long to answer'),
};
