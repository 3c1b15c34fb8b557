/*
 * Describes and changes the setup for phone calls, and plays a greeting as a caller would hear it.
 * The test route has the greeting spoken in pieces, sends each through the line's coding and back,
 * and joins them to one WAV file.
 */
import { requireEngine } from '../../engines/catalogue.ts';
import { flag, optional, text } from '../../http/fields.ts';
import { bytes } from '../../http/reply.ts';
import { jsonRoute, route } from '../../http/route.ts';
import { LINE_RATE } from '../../speech/rates.ts';
import { formatOf, wavFrame } from '../../speech/wav.ts';
import { speakForPhone } from '../../studio/phone-sound.ts';
import { fromMuLaw, toMuLaw } from '../../telephony/mu-law.ts';
import { checkLength, refuse } from '../../telephony/setup.ts';

const config = {
  account_sid: optional(text),
  auth_token: optional(text),
  public_base_url: optional(text),
  voice_id: optional(text),
  engine: optional(text),
  greeting: optional(text),
  enabled: optional(flag),
};

export const telephonySettings = [
  route('GET /api/integrations/twilio/state', 'How phone calls reach this computer', ({ service }) =>
    service.telephony.describe(),
  ),

  jsonRoute(
    'PUT /api/integrations/twilio/config',
    'Change what phone calls need, or turn them on or off',
    config,
    ({ service }, change) => {
      // An engine is checked before configure gets the change; an absent or empty one skips the
      // check.
      if (change.engine) requireEngine(change.engine);
      return service.telephony.configure(change);
    },
  ),

  jsonRoute(
    'POST /api/integrations/twilio/test',
    'The greeting as somebody hears it who phones',
    { text, voice_id: optional(text), engine: optional(text) },
    async ({ service, signal }, { text: greeting, voice_id = '', engine = '' }) => {
      if (!greeting.trim()) throw refuse({ code: 'missing_greeting' });
      checkLength(greeting);
      const pieces: Uint8Array[] = [];
      await speakForPhone(service, { text: greeting, voice_id, engine }, signal, (sound) => {
        // Coding to mu-law and back leaves the loss of the eight-bit line in the samples, so the
        // test sounds like a call.
        const { buffer } = fromMuLaw(toMuLaw(sound));
        pieces.push(new Uint8Array(buffer));
      });
      const sound = Buffer.concat(pieces);
      // The header states the length of the sound, so it can only be made once the pieces are
      // joined.
      const { header, tail } = wavFrame(formatOf(16, LINE_RATE), sound.length);
      return bytes(Buffer.concat([header, sound, tail]), 'audio/wav');
    },
  ),
];
