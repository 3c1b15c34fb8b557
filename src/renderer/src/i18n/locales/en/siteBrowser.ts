/**
 * Labels a small browser for the project's website: moving between pages, a failed load and the
 * ways out to another browser.
 */
export default {
  address: 'Address',
  back: 'Back',
  default_browser: 'Default browser',
  failed: 'That did not work. Check the address and your connection, or open the page in a browser.',
  forward: 'Forward',
  open_in: 'Open in another browser',
  preview: 'Visit the Ondrelle website',
  reload: 'Reload',
  return_studio: 'Back to the studio',
  stop: 'Stop loading',
} as const;
