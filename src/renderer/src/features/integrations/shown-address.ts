/** A web address as people say it. */
export const shownAddress = (url: string) => url.replace(/^https?:\/\/(?:www\.)?/, '');
