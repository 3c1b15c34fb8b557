import { phrase } from '../texts.ts';
import type { Fault } from './server-answer.ts';

/** What people are told when a language model doesn't answer. */
export const MODEL_FAULTS: Readonly<Record<Fault | 'timeout', string>> = {
  config: phrase('The language model’s settings are refused, or not complete'),
  auth: phrase('The language model’s provider does not accept its key'),
  not_found: phrase('The language model is not known to its provider'),
  rate_limit: phrase('The language model’s provider takes no more requests for now'),
  network: phrase('The language model cannot be reached'),
  error: phrase('The language model has failed'),
  timeout: phrase('The language model takes too long to answer'),
};
