/*
 * Reads and changes the telephone settings, and lets a greeting be heard as it sounds on the line.
 * The first two requests go to service.telephony. The third speaks the text, puts each piece
 * through mu-law and back, and joins the pieces into one WAV file.
 */
import * as routes from '#shared/wire/routes/telephony.ts';
import { requireEngine } from '../../engines/catalogue.ts';
import { bytes } from '../../http/reply.ts';
import { serve } from '../../http/serve.ts';
import { LINE_RATE } from '../../sound/rates.ts';
import { formatOf, wavFrame } from '../../sound/wav.ts';
import { speakForPhone } from '../../studio/phone-sound.ts';
import { fromMuLaw, toMuLaw } from '../../telephony/mu-law.ts';
import { checkLength, refuse } from '../../telephony/setup.ts';

export const telephonySettings = serve(routes, {
  state: ({ service }) => service.telephony.describe(),

  configure: ({ service }, change) => {
    // Checked before the change, so a throw here leaves the settings as they were.
    if (change.engine) requireEngine(change.engine);
    return service.telephony.configure(change);
  },

  test: async ({ service, signal }, { text, voice_id = '', engine = '' }) => {
    if (!text.trim()) throw refuse({ code: 'missing_greeting' });
    checkLength(text);
    const pieces: Uint8Array[] = [];
    await speakForPhone(service, { text, voice_id, engine }, signal, (sound) => {
      const { buffer } = fromMuLaw(toMuLaw(sound));
      pieces.push(new Uint8Array(buffer));
    });
    // The WAV header states the length in bytes, so all pieces must be there first.
    const sound = Buffer.concat(pieces);
    const { header, tail } = wavFrame(formatOf(16, LINE_RATE), sound.length);
    return bytes(Buffer.concat([header, sound, tail]), 'audio/wav');
  },
});
