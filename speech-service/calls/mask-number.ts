import { isPhoneNumber } from '#shared/utils/phone-number.ts';

/** Enough of a phone number to know it again. What isn't one, like a hidden caller's, shows nothing. */
export const maskNumber = (number: string) =>
  isPhoneNumber(number) ? `${number.slice(0, 3)} ••• ${number.slice(-3)}` : '•••';
