/**
 * Tells the speech backend which language the page is in. Of players, pictures and other programs a browser or nobody names
 * a language, which may be any other.
 */
export const PAGE_LANGUAGE_HEADER = 'x-ondrelle-language';

/** The same in an address, for sockets and players: the page can't give them headers. */
export const PAGE_LANGUAGE_QUERY = 'page_language';
