/** Set by the backend in what it answers to other devices. */
export const GUEST_HEADER = 'x-ondrelle-guest';

let rights: string | null = null;

/** Whether the studio belongs to another computer, which shares it with this device. Known before it opens. */
export const isGuest = (): boolean => rights !== null;
/** Whether phone calls can be made and followed from here: their owner decides that for other devices. */
export const mayCall = (): boolean => rights === null || rights === 'calls';
/** With the header's value. */
export const becomeGuest = (value: string): void => {
  rights = value;
};
