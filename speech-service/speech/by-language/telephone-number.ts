/** Each of its digits is said. */
export const TELEPHONE = /(?<!\d)0\d{1,4}(?:-\d{2,4}){1,2}(?!\d)/g;
