/** In bytes. People read them as MB and GB. */
export const MIB = 2 ** 20;
export const GIB = 2 ** 30;
