/*
 * Declares how phone calls through Twilio are set up, and lets the greeting be heard without a
 * call. Reading and changing answer with the same state.
 */
import { flag, optional, text } from '../fields.ts';
import { type Bytes, gives, route } from '../route.ts';
import type { TwilioState } from '../telephony.ts';

export const state = route('GET /api/integrations/twilio/state', {
  summary: 'How phone calls reach this computer',
  gives: gives<TwilioState>(),
});

/**
 * Everything is optional, so calls can be switched off with "enabled" alone, without sending the
 * account's credentials again.
 */
export const configure = route('PUT /api/integrations/twilio/config', {
  summary: 'Change what phone calls need, or turn them on or off',
  json: {
    account_sid: optional(text),
    auth_token: optional(text),
    public_base_url: optional(text),
    voice_id: optional(text),
    engine: optional(text),
    greeting: optional(text),
    enabled: optional(flag),
  },
  gives: gives<TwilioState>(),
});

/**
 * The text comes with the request, so a greeting can be tried before it is kept.
 */
export const test = route('POST /api/integrations/twilio/test', {
  summary: 'The greeting as somebody hears it who phones',
  json: { text, voice_id: optional(text), engine: optional(text) },
  gives: gives<Bytes>(),
});
