/**
 * Tells the speech backend which language the page is in. Of players, pictures and other programs a browser or nobody names
 * a language, which may be any other.
 */
export const PAGE_LANGUAGE_HEADER = 'x-ondrelle-language';

/** The same in the address of a socket, which can't have headers. */
export const PAGE_LANGUAGE_QUERY = 'page_language';
