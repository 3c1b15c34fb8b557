/** The oldest browser that what runs in a window is built for; all of it, since the window needs every part. */
export const OLDEST_BROWSER = 'chrome140';

/** What other devices open a shared studio in: the page is built for these, too. What they lack, `app/guest` makes up for. */
export const OLDEST_GUEST_BROWSERS = ['safari17.5', 'firefox128'];
