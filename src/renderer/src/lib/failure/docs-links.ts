/** The page that explains an error class. None as long as the documentation has no public address. */
export const urlFor = (_errorClass: string | null | undefined): string | null => null;
