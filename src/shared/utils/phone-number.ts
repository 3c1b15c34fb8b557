/** A number as the telephone network knows it: with a + and its country code. */
export const isPhoneNumber = (text: string): boolean => /^\+[1-9]\d{6,14}$/.test(text);

/** One's own number may have 7 digits, one to call has 8 or more. */
export const canBeDialled = (text: string): boolean => isPhoneNumber(text) && text.length > 8;
