/** Whom an address reaches, and by what protocol. */
export function serverOf(address: string): string {
  const whole = address.trim();
  if (!URL.canParse(whole)) return whole;
  const { protocol, host } = new URL(whole);
  return `${protocol}//${host}`;
}

/** Whether what is secret to the first address must not reach the second. Without an address it was for none yet. */
export const isOtherServer = (before: string, now: string): boolean =>
  before.trim() !== '' && serverOf(before) !== serverOf(now);
