/** Enough of a phone number to know it again. What isn't one, like a hidden caller's, shows nothing. */
export const maskNumber = (number: string) =>
  /^\+\d{7,15}$/.test(number) ? `${number.slice(0, 3)} ••• ${number.slice(-3)}` : '•••';
