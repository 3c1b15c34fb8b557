/** The names under which a take carries its own text and voice. */
export const TEXT_NOTE = 'ICMT';
export const VOICE_NOTE = 'IKEY';
/** How many seconds it lasts. */
const LENGTH_NOTE = 'IDIM';

type Notes = Readonly<Record<string, string>>;

/** What an encoder may put around a sound. */
const PADDING_S = 0.25;

export const lengthNote = (seconds: number): Notes => ({ [LENGTH_NOTE]: seconds.toFixed(3) });

/** Notes of a take that is `seconds` shorter now, of which nothing said was cut off. */
export const shortened = (notes: Notes, seconds: number): Notes =>
  notes[LENGTH_NOTE] ? { ...notes, ...lengthNote(Number(notes[LENGTH_NOTE]) - seconds) } : notes;

/** Where other programs cut or join takes, the notes of the first stay, and tell too much or too little. Older ones have no length. */
export const isWhole = (notes: Notes, seconds: number): boolean =>
  !notes[LENGTH_NOTE] || Math.abs(Number(notes[LENGTH_NOTE]) - seconds) <= PADDING_S;
