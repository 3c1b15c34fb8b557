/* global chrome */
// Runs in the browser for the host: opens clean windows and reports what the user does with them. The host calls
// `chrome.windows` here itself and adds the function `report`.
const tell = (event) => globalThis.report?.(JSON.stringify(event));
chrome.windows.onBoundsChanged.addListener(({ id, state, width, height }) => tell({ id, state, width, height }));
chrome.windows.onRemoved.addListener((id) => tell({ id, state: 'removed' }));

// The application is no place for the browser's own offers.
const { services } = chrome.privacy;
const offers = [
  'passwordSavingEnabled',
  'translationServiceEnabled',
  'autofillAddressEnabled',
  'autofillCreditCardEnabled',
];
for (const offer of offers) void services[offer]?.set({ value: false });
