/** The files of a bundle. Any other name is refused, so none of them is ever a path. */
export const MANIFEST = 'project.json';
export const COVER = 'cover.jpg';
export const bookFile = (ending: string) => `book.${ending}`;
export const filmFile = (ending: string) => `film${ending}`;
export const clipFile = (clip: string) => `clips/${clip}.wav`;
export const voiceFile = (id: string) => `voices/${id}.json`;

export const CLIP = /^[0-9a-f]{20}$/;
export const VOICE_ID = /^[0-9a-z]{8}$/;
export const FILM_ENDING = /^(\.\w{1,5})?$/;

export const isKnown = (name: string): boolean =>
  name === MANIFEST ||
  name === COVER ||
  /^book\.(m4b|mp3)$/.test(name) ||
  /^film(\.\w{1,5})?$/.test(name) ||
  (name.startsWith('clips/') && name.endsWith('.wav') && CLIP.test(name.slice(6, -4))) ||
  (name.startsWith('voices/') && name.endsWith('.json') && VOICE_ID.test(name.slice(7, -5)));
