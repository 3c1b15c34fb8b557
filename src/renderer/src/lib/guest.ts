/** Set by the backend in what it answers to other devices. */
export const GUEST_HEADER = 'x-ondrelle-guest';

let guest = false;

/** Whether the studio belongs to another computer, which shares it with this device. Known before it opens. */
export const isGuest = (): boolean => guest;
export const becomeGuest = (): void => {
  guest = true;
};
