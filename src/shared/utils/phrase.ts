/** Marks an English text that is translated later, once it is known who reads it. */
/* @__NO_SIDE_EFFECTS__ */
export const phrase = (english: string): string => english;
