const SIGN = /^[\p{Extended_Pictographic}✓]\ufe0f?\s*/u;

/** A text without the emoji that it begins with: read aloud, that would be one more text. */
export const withoutSign = (text: string) => text.replace(SIGN, '');
