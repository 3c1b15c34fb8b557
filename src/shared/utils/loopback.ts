/** Whether an address leads to the machine that it is used on. */
export const isLoopback = (address: string): boolean =>
  URL.canParse(address) && /^(localhost|127\.[\d.]+|\[::1\])$/.test(new URL(address).hostname);
