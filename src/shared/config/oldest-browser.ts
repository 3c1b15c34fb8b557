/** The oldest browser that what runs in a window is built for; all of it, since the window needs every part. */
export const OLDEST_BROWSER = 'chrome140';
