/** The day and time at this place, for the name of a file: 2027-01-31-09-30-00. */
export const localStamp = (): string =>
  // Sweden writes them in this order.
  new Date().toLocaleString('sv').replace(/\D+/g, '-');
