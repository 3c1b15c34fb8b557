/** The application's own page, as the host, the backend and stored records know it. */
export const APP_ORIGIN = 'app://ondrelle';

/** The same page inside the browser, which opens no scheme of ours. */
export const BROWSER_ORIGIN = 'https://ondrelle.localhost';
