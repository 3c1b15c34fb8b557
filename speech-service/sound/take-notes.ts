/** The names under which a take carries its own text and voice. */
export const TEXT_NOTE = 'ICMT';
export const VOICE_NOTE = 'IKEY';
