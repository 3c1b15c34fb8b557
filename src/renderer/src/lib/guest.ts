let rights: string | null = null;

/** Whether the studio belongs to another computer, which shares it with this device. Known before it opens. */
export const isGuest = (): boolean => rights !== null;
/** Whether phone calls can be made and followed from here: their owner decides that for other devices. */
export const mayCall = (): boolean => rights === null || rights === 'calls';
/** With the value of `GUEST_HEADER`. */
export const becomeGuest = (value: string): void => {
  rights = value;
};
